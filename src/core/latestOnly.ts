/**
 * Of several runs only the latest counts. Each gets a ticket and asks it after every wait: "am I still
 * current?" Once it isn't, it changes nothing more.
 */
export function latestOnly() {
  let latest = 0

  /** A ticket for what is under way, without a new run. */
  function ticket(): () => boolean {
    const own = latest
    return () => own === latest
  }

  /** Nothing that is under way counts any more. */
  function cancel(): void {
    latest += 1
  }

  /** A new run takes the place of the one before. */
  function begin(): () => boolean {
    cancel()
    return ticket()
  }

  return { begin, ticket, cancel }
}
