/** Any number of listeners to one event. */
export class ListenerSet<Args extends unknown[]> {
  private readonly listeners = new Set<(...args: Args) => void>()

  /** Answers a function that takes the listener away again. */
  readonly add = (listener: (...args: Args) => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  tell(...args: Args): void {
    for (const listener of this.listeners) listener(...args)
  }
}
