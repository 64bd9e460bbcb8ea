import { type EngineErrorRecord, isPositionRejection } from '../output/engineErrors'
import type { MessageFromWorker } from '../worker/messages'
import { raiseSafely } from './engineEvents'
import type { EngineParts } from './engineParts'
import type { RestartReason } from './engineReports'
import { EngineWatchdog } from './engineWatchdog'
import { CANCELLED, SearchJob, type SearchRequest, type SearchResult, goCommand } from './searchJob'

/** What the engine is searching for: a job of the queue, or whoever gave a "go" of their own. */
type RunningSearch =
  | { kind: 'job'; job: SearchJob; stopSent: boolean }
  | { kind: 'raw'; stopSent: boolean }

/**
 * One search runs and at most one waits; a newer one takes the place of both. A multi-threaded engine is
 * told to stop and answers with its move. A single-threaded one hears nothing while it searches, so its
 * last line is the result and a new worker takes over.
 */
export class SearchQueue {
  /** The position that the engine was given last. */
  analyzingFen: string | null = null
  /** The moves of the last line that it named. */
  lastPV: string[] | null = null
  readonly watchdog: EngineWatchdog

  private running: RunningSearch | null = null
  private waiting: SearchJob | null = null
  private lastId = 0
  /** A search for a move to play that a failure of the engine ended. */
  private lostJob: SearchJob | null = null
  private readonly rejectedFens = new Set<string>()

  constructor(private readonly parts: EngineParts) {
    this.watchdog = new EngineWatchdog(parts, {
      describeSearch: () => this.describe(),
      onStuck: (reason) => this.restartEngine(reason),
    })
  }

  get isSearching(): boolean {
    return this.running !== null
  }

  get runningJob(): SearchJob | null {
    return this.running?.kind === 'job' ? this.running.job : null
  }

  get currentJob(): SearchJob | null {
    if (this.waiting) return this.waiting
    return this.runningJob?.cancelled ? null : this.runningJob
  }

  refuses(fen: string): boolean {
    return this.rejectedFens.has(fen)
  }

  search(request: SearchRequest): SearchJob {
    this.lastId += 1
    const job = new SearchJob(this.lastId, request)
    const isRejected = this.refuses(request.fen)
    this.linkRetry(job, isRejected)
    if (isRejected) {
      job.settle(CANCELLED)
      return job
    }
    this.dropWaiting()
    this.waiting = job
    if (this.running) this.cancelRunning(this.running)
    else this.dispatch()
    return job
  }

  /** Searching for the same move once more is a retry. Anything else ends the story of the lost search. */
  private linkRetry(job: SearchJob, isRejected: boolean): void {
    const { lostJob: lost } = this
    this.lostJob = null
    if (!lost) return
    const { fen, epoch, apply } = job.request
    const isRetry = apply && fen === lost.request.fen && epoch === lost.request.epoch
    if (isRetry && !isRejected) job.retryOf = lost
    else this.parts.diagnostics.cancelRetry(lost)
  }

  /** Sends the waiting search once nothing runs and the worker takes commands. */
  dispatch(): void {
    const { supervisor, commands, diagnostics } = this.parts
    const { session } = supervisor
    const job = this.waiting
    if (this.running || !session?.isRunning) return
    if (session.holdsSpareMemory) {
      this.restartEngine('options_changed')
      return
    }
    if (!job) return
    this.waiting = null
    session.noteSearch()
    this.running = { kind: 'job', job, stopSent: false }
    this.analyzingFen = job.request.fen
    this.lastPV = null
    diagnostics.dispatch(job, session.id, supervisor.configuration())
    if (job.retryOf) diagnostics.bindRetry(job.retryOf, job)
    job.retryOf = null
    commands.setStrength(job.request.apply === true)
    commands.jobId = job.id
    commands.send(`position fen ${job.request.fen}`)
    commands.send(goCommand(job.request))
    job.dispatchedAt = diagnostics.now()
    this.watchdog.watchForOutput(job)
  }

  /** Notes a "go" outside the queue; false while another search runs. */
  startRaw(): boolean {
    const { session } = this.parts.supervisor
    if (this.running || !session) return false
    session.noteSearch()
    this.running = { kind: 'raw', stopSent: false }
    return true
  }

  cancelCurrent(): Promise<SearchResult> | null {
    this.dropWaiting()
    const job = this.runningJob
    if (job && this.running) this.cancelRunning(this.running)
    return job && job.promise
  }

  /** Takes the running search's result now, as a move to play. */
  harvestCurrent(): Promise<SearchResult> | null {
    const job = this.runningJob
    if (!job || !this.running || job.cancelled) return null
    job.request.apply = true
    this.parts.diagnostics.promote(job)
    this.endEarly(this.running)
    return job.promise
  }

  stop(): void {
    if (this.runningJob || this.waiting) void this.cancelCurrent()
    else if (this.running) this.endEarly(this.running)
  }

  private cancelRunning(search: RunningSearch): void {
    if (search.kind === 'job') {
      this.parts.diagnostics.finish(search.job, 'cancelled')
      search.job.cancelled = true
    }
    this.endEarly(search)
  }

  private endEarly(search: RunningSearch): void {
    if (this.parts.supervisor.mode === 'multi') {
      if (search.stopSent) return
      search.stopSent = true
      this.parts.commands.send('stop')
      this.watchdog.watchForEnd()
      return
    }
    this.endRunning()
    if (search.kind === 'job') {
      search.job.settleFromLastPV()
      this.restartEngine('stuck_search')
      return
    }
    const pv = this.lastPV
    this.restartEngine('options_changed')
    // Listeners may start the next search at once: it must find the new worker.
    if (pv) this.tellBestmove(pv[0], pv.length === 2 ? pv[1] : null)
  }

  /** The engine has ended its search. */
  finish(bestmove: string, ponder: string | null): void {
    const job = this.runningJob
    if (job) this.watchdog.settled(job)
    this.endRunning()
    if (job) this.settle(job, bestmove, ponder)
    else this.tellBestmove(bestmove, ponder)
    this.dispatch()
  }

  private tellBestmove(bestmove: string, ponder: string | null): void {
    raiseSafely(() => this.parts.events.BestmoveEvent?.(bestmove, ponder))
  }

  private settle(job: SearchJob, bestmove: string, ponder: string | null): void {
    // What became of a move to play, its player will say.
    if (!job.request.apply) this.parts.diagnostics.finish(job, 'no_result')
    job.settle(job.rejected ? CANCELLED : { bestmove, ponder, cancelled: job.cancelled })
  }

  /** Ends the worker, and with it the search that runs in it. The waiting search goes to the next one. */
  restartEngine(reason: RestartReason): void {
    this.loseRunning('engine_terminated')
    this.parts.supervisor.restartWorker(reason)
  }

  /** The engine is gone or will be. */
  loseAll(outcome: 'engine_terminated' | 'cancelled'): void {
    this.loseRunning(outcome)
    this.dropWaiting()
  }

  private loseRunning(outcome: 'engine_terminated' | 'cancelled'): void {
    const job = this.runningJob
    this.endRunning()
    if (!job) return
    if (outcome === 'engine_terminated' && job.request.apply && !job.cancelled) this.lostJob = job
    this.parts.diagnostics.finish(job, outcome)
    job.cancelled = true
    job.settle(CANCELLED)
  }

  private endRunning(): void {
    this.running = null
    this.parts.commands.jobId = undefined
    this.watchdog.clear()
  }

  private dropWaiting(): void {
    const job = this.waiting
    this.waiting = null
    if (!job) return
    if (job.retryOf) this.parts.diagnostics.cancelRetry(job.retryOf)
    job.settle(CANCELLED)
  }

  noteOutput(message: Extract<MessageFromWorker, { type: 'stdout' }>): void {
    const job = this.runningJob
    if (!job) return
    this.parts.diagnostics.output(job, message.line, message)
    this.watchdog.noteOutput(job, message.line)
  }

  notePV(moves: string[]): void {
    this.lastPV = moves
    if (this.runningJob) this.runningJob.lastPV = moves
  }

  /** Keeps a position that the engine refused from being sent again. */
  rememberRejection(record: EngineErrorRecord): void {
    const fen = this.runningJob?.request.fen
    if (!fen || !isPositionRejection(record) || this.rejectedFens.has(fen)) return
    this.rejectedFens.add(fen)
    raiseSafely(() => this.parts.events.PositionRejectedEvent?.(record, fen))
  }

  private describe(): Record<string, unknown> {
    return {
      analyzing: this.isSearching,
      stopSent: this.running?.stopSent ?? false,
      hasNext: this.waiting !== null,
      lastPV: this.lastPV?.slice(0, 2).join(' ') ?? null,
    }
  }
}
