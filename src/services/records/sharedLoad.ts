/** A load that several callers may ask for and that runs once at a time. */
export function createSharedLoad(load: () => Promise<void>) {
  let running: Promise<void> | null = null

  /** Joins the load that is running. */
  function refresh(): Promise<void> {
    running ??= load().finally(() => {
      running = null
    })
    return running
  }

  /** After a change: a load that began before it may bring what was there before. */
  async function reload(): Promise<void> {
    await running?.catch(() => {})
    return refresh()
  }

  return { refresh, reload }
}
