import type { EngineDiagnostics } from '../diagnostics/engineDiagnostics'
import type { EngineParts } from './engineParts'
import type { RestartReason } from './engineReports'
import type { SearchJob } from './searchJob'

const NO_INFO_WAIT_MS = 2000
/** On top of the time that the search was given. */
const NO_BESTMOVE_WAIT_MS = 2000
const POKE_TIMEOUT_MS = 2000
const STOP_WAIT_MS = 3000
/** A slow device may need so long to set up threads and memory, and hears nothing meanwhile. */
const SET_UP_WAIT_MS = 25_000
/** A timer that is so late tells of a busy page or machine, not of the engine. */
const LATE_MS = 500
const MAX_REPORTS = 6
const MAX_COMMAND_LENGTH = 40

type Stall = 'no_info' | 'no_bestmove'

interface ArmedWatch {
  kind: 'armed'
  job: SearchJob
  stall: Stall
  waitMs: number
  armedAt: number
  wallAt: number
}

/** The engine was asked whether it is there. */
interface PokedWatch {
  kind: 'poked'
  job: SearchJob
  stall: Stall
  sentAt: number
  /** First word of the first line since then, answers to the question itself apart. */
  firstLine: string | null
  firstOutputAt: number | null
  readyokAt: number | null
}

/** The engine was told to end its search and owes its move at once. */
interface StoppedWatch {
  kind: 'stopped'
  stoppedAt: number
  /** It was asked whether it is there. */
  isAsked: boolean
}

type Watch = { kind: 'idle' } | StoppedWatch | ArmedWatch | PokedWatch

const IDLE: Watch = { kind: 'idle' }

export interface WatchedSearches {
  describeSearch(): Record<string, unknown>
  /** The engine is there no more: it must be replaced. */
  onStuck(reason: RestartReason): void
}

/**
 * Keeps searches from hanging: when the engine says nothing for too long it is asked whether it is
 * there, and replaced when it stays silent. An analysis is watched at its beginning and its end: in
 * between, silence may be deep thought.
 */
export class EngineWatchdog {
  private watch: Watch = IDLE
  private timer: ReturnType<typeof setTimeout> | undefined
  private dueAt = 0
  private reportsLeft = MAX_REPORTS

  constructor(
    private readonly parts: EngineParts,
    private readonly searches: WatchedSearches,
  ) {}

  private get diagnostics(): EngineDiagnostics {
    return this.parts.diagnostics
  }

  watchForOutput(job: SearchJob): void {
    this.arm(job, 'no_info', job.request.apply ? NO_INFO_WAIT_MS : SET_UP_WAIT_MS)
  }

  /** The worker has done all that came before the search. */
  noteStart(job: SearchJob): void {
    job.hasStarted = true
    const { watch } = this
    if (watch.kind === 'armed' && !job.request.apply) this.arm(job, 'no_info', NO_INFO_WAIT_MS)
  }

  private watchForBestmove(job: SearchJob): void {
    this.clear()
    const { movetime = 0 } = job.request
    if (movetime > 0) this.arm(job, 'no_bestmove', movetime + NO_BESTMOVE_WAIT_MS)
  }

  /** The engine was told to stop. */
  watchForEnd(): void {
    this.watch = { kind: 'stopped', stoppedAt: this.diagnostics.now(), isAsked: false }
    this.schedule(STOP_WAIT_MS)
  }

  private arm(job: SearchJob, stall: Stall, waitMs: number): void {
    const armedAt = this.diagnostics.now()
    const wallAt = this.diagnostics.wall()
    this.watch = { kind: 'armed', job, stall, waitMs, armedAt, wallAt }
    this.schedule(waitMs)
  }

  private schedule(waitMs: number): void {
    clearTimeout(this.timer)
    this.dueAt = this.diagnostics.now() + waitMs
    this.timer = setTimeout(() => this.fire(), waitMs)
  }

  clear(): void {
    clearTimeout(this.timer)
    this.watch = IDLE
  }

  /** Takes every line that the engine says while the search runs. */
  noteOutput(job: SearchJob, line: string): void {
    const { watch } = this
    const [word] = line.split(' ', 1)
    if (watch.kind === 'poked' && word && word !== 'readyok') {
      watch.firstLine ??= word
      watch.firstOutputAt ??= this.diagnostics.now()
    }
    // Until then, the engine answers what it was told before.
    if (job.firstOutputAt !== null || !(job.hasStarted || job.request.apply)) return
    job.firstOutputAt = this.diagnostics.now()
    if (watch.kind !== 'armed') return
    if (job.request.apply) this.watchForBestmove(job)
    else this.clear()
  }

  /** The engine answered the question, which alone is no sign that it searches. */
  notePokeAnswer(): void {
    if (this.watch.kind === 'poked') this.watch.readyokAt ??= this.diagnostics.now()
  }

  /** The search has its move. */
  settled(job: SearchJob): void {
    const { watch } = this
    this.clear()
    if (watch.kind !== 'poked') return
    const resolution = watch.firstLine === 'bestmove' ? 'bestmove_first' : 'output_then_bestmove'
    console.warn(`Engine stall recovered: ${resolution}`)
    this.diagnostics.action(job, 'isready', 'bestmove_received')
    const pokeToBestmoveMs = Math.round(this.diagnostics.now() - watch.sentAt)
    const context = { ...this.describePoke(watch), pokeToBestmoveMs, resolvedBy: 'bestmove' }
    this.report('stall_recovered', resolution, context)
  }

  private fire(): void {
    const { watch } = this
    if (watch.kind === 'armed') this.suspect(watch)
    if (watch.kind === 'poked') this.judge(watch)
    if (watch.kind === 'stopped') this.judgeStop(watch)
  }

  private judgeStop(watch: StoppedWatch): void {
    const now = this.diagnostics.now()
    if (document.visibilityState === 'hidden' || now - this.dueAt > LATE_MS) {
      this.schedule(STOP_WAIT_MS)
      return
    }
    if (!watch.isAsked) {
      watch.isAsked = true
      this.parts.commands.askReady('poke')
      this.schedule(POKE_TIMEOUT_MS)
      return
    }
    // Answers come in order: who still owes an earlier one hasn't come to the stop yet.
    const owed = this.parts.supervisor.session?.readyOkOwners.length ?? 0
    if (owed > 1 && now - watch.stoppedAt < SET_UP_WAIT_MS) {
      this.schedule(POKE_TIMEOUT_MS)
      return
    }
    console.warn('Engine does not stop, restarting the worker')
    this.report('stall_restart', 'no end after stop', this.describeEngine())
    this.searches.onStuck('stuck_search')
  }

  private suspect(watch: ArmedWatch): void {
    const { job, stall, waitMs } = watch
    this.noteTimer(watch)
    // Browsers slow hidden pages down, the engine's worker too.
    if (document.visibilityState === 'hidden') {
      this.arm(job, stall, waitMs)
      return
    }
    const probeSupported = this.parts.supervisor.session?.canDiagnose
    const incident = this.diagnostics.incident(job, `stall_${stall}`, { probeSupported })
    this.diagnostics.flag(job, 'probedJobs')
    this.diagnostics.action(job, 'isready')
    const text = this.describeStall(watch)
    console.warn(`Engine stall suspected: ${text}, poking with isready`)
    this.report(`stall_${stall}`, text, {
      ...this.describeEngine(),
      ...this.describeJob(job),
      ...(incident && { incidentId: incident.id }),
      watchdogPolicy: this.diagnostics.policy,
    })
    this.watch = {
      kind: 'poked',
      job,
      stall,
      sentAt: this.diagnostics.now(),
      firstLine: null,
      firstOutputAt: null,
      readyokAt: null,
    }
    this.parts.commands.askReady('poke')
    this.schedule(POKE_TIMEOUT_MS)
  }

  private judge(watch: PokedWatch): void {
    const { job, stall } = watch
    if (watch.firstOutputAt !== null) {
      console.warn('Engine stall recovered: output resumed')
      this.diagnostics.action(job, 'isready', 'output_resumed')
      const context = { ...this.describePoke(watch), resolvedBy: 'timeout' }
      this.report('stall_recovered', 'output_resumed', context)
      this.watchForBestmove(job)
      return
    }
    const verdict = watch.readyokAt === null ? 'silent' : 'readyok_only'
    console.warn(`Engine stall not recovered (${verdict}), restarting the worker`)
    this.diagnostics.action(job, 'restart', verdict)
    this.diagnostics.flag(job, 'restartedJobs')
    this.report('stall_restart', verdict, this.describePoke(watch))
    this.searches.onStuck(`stall_${stall}`)
  }

  private noteTimer({ job, waitMs, armedAt, wallAt }: ArmedWatch): void {
    const firedAt = this.diagnostics.now()
    const expectedAt = armedAt + waitMs
    this.diagnostics.timerFired(job, {
      armedAt: Math.round(armedAt),
      expectedAt: Math.round(expectedAt),
      firedAt: Math.round(firedAt),
      timerLateMs: Math.round(Math.max(0, firedAt - expectedAt)),
      wallLateMs: Math.round(this.diagnostics.wall() - wallAt - waitMs),
    })
  }

  private describeStall({ job, stall }: ArmedWatch): string {
    const secondsSince = (start: number | null) =>
      Math.floor((this.diagnostics.now() - (start ?? 0)) / 1000)
    if (stall === 'no_info') return `no info ${secondsSince(job.dispatchedAt)}s after go`
    const { movetime } = job.request
    return `no bestmove ${secondsSince(job.firstOutputAt)}s after first info (movetime ${movetime}ms)`
  }

  private describeEngine(): Record<string, unknown> {
    const { supervisor, commands } = this.parts
    return {
      ...supervisor.describeRun(),
      ...this.searches.describeSearch(),
      mode: supervisor.mode,
      ready: supervisor.session?.state === 'ready',
      pendingCommands: supervisor.session?.heldBack.length,
      lastCommand: commands.lastCommand?.slice(0, MAX_COMMAND_LENGTH),
    }
  }

  private describeJob(job: SearchJob): Record<string, unknown> {
    const { request, dispatchedAt, firstOutputAt, cancelled } = job
    const dispatched = dispatchedAt ?? 0
    return {
      sinceDispatchMs: Math.round(this.diagnostics.now() - dispatched),
      firstOutputMs: firstOutputAt && Math.round(firstOutputAt - dispatched),
      movetime: request.movetime,
      depth: request.depth,
      searchMoves: request.searchMoves?.length ?? 0,
      cancelled,
    }
  }

  private describePoke(watch: PokedWatch): Record<string, unknown> {
    const { stall, firstLine, sentAt, firstOutputAt, readyokAt } = watch
    const sincePoke = (time: number | null) => (time === null ? null : Math.round(time - sentAt))
    return {
      kind: stall,
      wasmType: this.parts.supervisor.wasmType,
      mode: this.parts.supervisor.mode,
      firstLine,
      pokeToFirstOutputMs: sincePoke(firstOutputAt),
      pokeToReadyokMs: sincePoke(readyokAt),
      pokeToBestmoveMs: null,
      readyokFirst: readyokAt !== null && readyokAt <= (firstOutputAt ?? Infinity),
    }
  }

  /** A device on which it happens all the time has told enough. */
  private report(stage: string, message: string, context: Record<string, unknown>): void {
    if (this.reportsLeft === 0) return
    this.reportsLeft -= 1
    this.parts.reports.fail(stage, message, context)
  }
}
