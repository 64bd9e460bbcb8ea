import type { EngineSnapshot } from '../worker/messages'
import type { Facts, StatsGroup, StatsPeriod } from './statsPeriod'

const DEADLINE_MS = 30_000

/** One time that the engine stalled or failed, from its first sign to its end. */
export class Incident {
  action = 'none'
  resolution = 'pending'
  searchResult = 'pending'
  moveResult: string | null = null
  worker: EngineSnapshot | null = null
  isOpen = true
  /** The search will be done again, and its end is the incident's. */
  awaitsRetry = false
  retry: { retryOf: number; retryJobId: number; retryWorkerId: number } | null = null

  private seq = 0
  private remainingMs = DEADLINE_MS
  private armedAt = 0
  private timer: ReturnType<typeof setTimeout> | undefined

  constructor(
    readonly id: string,
    readonly period: StatsPeriod,
    readonly group: StatsGroup,
    readonly startedAt: number,
    readonly workerId: number | null,
    readonly jobId: number | null,
    private readonly base: Facts,
  ) {}

  /** The deadline runs only while the page can be seen. */
  resumeDeadline(now: number, onDeadline: () => void): void {
    if (this.timer !== undefined || this.remainingMs <= 0) return
    this.armedAt = now
    this.timer = setTimeout(() => {
      this.timer = undefined
      this.remainingMs = 0
      onDeadline()
    }, this.remainingMs)
  }

  pauseDeadline(now: number): void {
    if (this.timer === undefined) return
    clearTimeout(this.timer)
    this.timer = undefined
    this.remainingMs = Math.max(0, this.remainingMs - (now - this.armedAt))
  }

  /** What the next report says about it. */
  describe(now: number): Facts {
    this.seq += 1
    return {
      ...this.base,
      schema: 2,
      seq: this.seq,
      periodId: this.period.id,
      incidentId: this.id,
      workerId: this.workerId,
      ...(this.jobId !== null && { jobId: this.jobId }),
      action: this.action,
      resolution: this.resolution,
      searchResult: this.searchResult,
      ...(this.moveResult && { moveResult: this.moveResult }),
      elapsedMs: Math.round(now - this.startedAt),
      ...(this.worker && { probe: this.worker }),
      ...this.retry,
    }
  }
}
