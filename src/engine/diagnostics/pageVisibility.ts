const HISTORY_LENGTH = 6
const HIDING = new Set(['hidden', 'pagehide', 'freeze'])
const SHOWING = new Set(['visible', 'pageshow', 'resume'])

interface PageEvent {
  seq: number
  event: string
  /** Milliseconds since the page began. */
  at: number
  persisted?: true
}

/** When the page was out of sight: browsers slow hidden pages down or stop them. */
export class PageVisibility {
  state: 'unknown' | 'visible' | 'hidden' = 'unknown'
  visibleSince: number | null = null
  timesHidden = 0
  history: PageEvent[] = []

  private hiddenSince = 0
  private hiddenBefore = 0
  private events = 0

  /** Answers what the event means. One that shows a page which stays hidden means nothing. */
  note(
    event: string,
    persisted: boolean,
    visibilityState: string,
    now: number,
  ): 'hides' | 'shows' | null {
    this.events += 1
    const entry = { seq: this.events, event, at: Math.round(now) }
    this.history = [
      ...this.history.slice(1 - HISTORY_LENGTH),
      persisted ? { ...entry, persisted } : entry,
    ]
    if (HIDING.has(event)) {
      this.hide(now)
      return 'hides'
    }
    if (!SHOWING.has(event) || visibilityState === 'hidden') return null
    this.show(now)
    return 'shows'
  }

  /** Milliseconds out of sight since the page began. */
  hiddenMs(now: number): number {
    return this.hiddenBefore + (this.state === 'hidden' ? now - this.hiddenSince : 0)
  }

  private hide(now: number): void {
    if (this.state === 'hidden') return
    this.state = 'hidden'
    this.hiddenSince = now
    this.timesHidden += 1
  }

  private show(now: number): void {
    if (this.state === 'visible') return
    this.hiddenBefore = this.hiddenMs(now)
    this.state = 'visible'
    this.visibleSince = now
  }
}
