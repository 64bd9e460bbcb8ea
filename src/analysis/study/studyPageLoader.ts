/** One load of the queue, with the pages that are on their way. */
export type LoadContext<Request> = Request & { pending: Map<number, Promise<void>> }

/** Asks for each page of a list only once at a time. Whatever belongs to an earlier list is void. */
export class StudyPageLoader<Request extends object> {
  private latest: LoadContext<Request> | null = null

  begin(request: Request): LoadContext<Request> {
    this.latest = { ...request, pending: new Map() }
    return this.latest
  }

  invalidate(): void {
    this.latest = null
  }

  current(context: LoadContext<Request>): boolean {
    return context === this.latest
  }

  busy(context: LoadContext<Request>): boolean {
    return this.current(context) && context.pending.size > 0
  }

  async page(
    context: LoadContext<Request>,
    start: number,
    load: () => Promise<void>,
    settled: () => void,
  ): Promise<void> {
    if (!this.current(context)) return
    const asked =
      context.pending.get(start) ??
      load().finally(() => {
        context.pending.delete(start)
        settled()
      })
    context.pending.set(start, asked)
    await asked
  }
}
