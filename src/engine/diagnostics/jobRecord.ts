import type { SearchJob } from '../host/searchJob'
import type { UciInfo } from '../output/uciInfo'
import type { CounterName, SearchOutcome } from './counters'
import type { Incident } from './incident'
import type { Facts, StatsGroup, StatsPeriod } from './statsPeriod'

/** The engine's build and the settings that a search runs with. */
export interface EngineConfiguration {
  wasmType: string
  /** What was asked for; null without a worker. */
  hash: number | null
  threads: number | null
  /** What the engine applied; null until it was told. */
  actualHash: number | null
  actualThreads: number | null
}

/** Milliseconds since the search was sent, but for the worker's and the engine's own times. */
interface JobProgress {
  firstAnyMs?: number
  outputSeq?: number
  workerAt?: number
  bestmoveMs?: number
  firstProgressMs?: number
  lastInfoMs?: number
  lastProgressMs?: number
  lastDepth?: number
  lastNodes?: number
  engineTime?: number
}

/** How well the timer kept its time that suspected a stall. */
export interface TimerFacts {
  armedAt: number
  expectedAt: number
  firedAt: number
  timerLateMs: number
  wallLateMs: number
}

/** What is known of one search. */
export class JobRecord {
  /** Only searches whose result is to be played are counted. */
  group: StatsGroup | null = null
  outcome: SearchOutcome | null = null
  searchResult = 'pending'
  resumedWithoutProbe = false
  incident: Incident | null = null
  timer: TimerFacts | null = null
  readonly flags = new Set<CounterName>()
  readonly progress: JobProgress = {}

  constructor(
    readonly period: StatsPeriod,
    readonly workerId: number,
    readonly job: SearchJob,
    public config: Facts,
    readonly startedAt: number,
    readonly hiddenMsBefore: number,
    readonly timesHiddenBefore: number,
  ) {}

  noteOutput(line: string, outputSeq: number, workerAt: number, now: number): void {
    const elapsed = Math.round(now - this.startedAt)
    this.progress.firstAnyMs ??= elapsed
    this.progress.outputSeq = outputSeq
    this.progress.workerAt = workerAt
    if (!line.startsWith('bestmove ')) return
    this.progress.bestmoveMs = elapsed
    this.searchResult = 'bestmove'
  }

  noteInfo({ depth, nodes, time }: UciInfo, now: number): void {
    const { progress } = this
    const elapsed = Math.round(now - this.startedAt)
    const hasGrown =
      (depth ?? 0) > (progress.lastDepth ?? 0) || (nodes ?? 0) > (progress.lastNodes ?? 0)
    progress.firstProgressMs ??= elapsed
    progress.lastInfoMs = elapsed
    if (hasGrown) progress.lastProgressMs = elapsed
    progress.lastDepth = depth ?? progress.lastDepth
    progress.lastNodes = nodes ?? progress.lastNodes
    progress.engineTime = time ?? progress.engineTime
  }

  describeTiming(now: number): Facts {
    const { movetime = 0, depth = 0 } = this.job.request
    return {
      sinceDispatchMs: Math.round(now - this.startedAt),
      ...this.progress,
      ...this.timer,
      ...(movetime > 0 && { movetime }),
      ...(depth > 0 && { requestedDepth: depth }),
    }
  }
}
