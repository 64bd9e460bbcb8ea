/*
 * Takes each message of the engine's worker and turns it into state, events and reports. Lines of
 * output first pass the check for refusals, then the log and the search queue, and are only then
 * read for their meaning. Searches end, clamps are noted and ready answers are matched through the
 * other parts of the host; this class itself keeps the recent lines and the options last declared.
 * The order within a line matters, because a bestmove finishes the job that the earlier steps
 * still look at.
 */
import { Telemetry } from '@/services/telemetry'
import { parseCriticalErrorLine, parseEngineErrorLine } from '../output/engineErrors'
import { type MemoryClamp, parseMemclamp } from '../output/memoryClamp'
import { type UciInfo, movesOfPv, parseUciInfo } from '../output/uciInfo'
import { type UciOptionDecl, parseUciOption } from '../output/uciOptions'
import type { MessageFromWorker } from '../worker/messages'
import { raiseSafely, tellStatus } from './engineEvents'
import type { EngineParts } from './engineParts'
import type { SearchQueue } from './searchQueue'

const MAX_RECENT_INFO = 200
const MAX_ERROR_LINES = 20
const MAX_REASON_LENGTH = 200
/** Before that, the speed of a search says little. */
const SPEED_AFTER_MS = 3000

type OutputMessage = Extract<MessageFromWorker, { type: 'stdout' }>

/** Reads what the engine says and passes it to those whom it concerns. */
export class EngineOutput {
  /** Whether every line of a search goes to the console. */
  logsInfoLines = true
  /** What the engine declared at its last start. */
  declaredOptions: UciOptionDecl[] = []
  errorLines: string[] = []
  infoLines: string[] = []
  /**
   * Set once and not reset here, so one speed report is sent in the life of this object, across
   * restarts too.
   */
  private hasReportedSpeed = false

  constructor(
    private readonly parts: EngineParts,
    private readonly searches: SearchQueue,
  ) {}

  readMessage(message: MessageFromWorker): void {
    const { diagnostics, events } = this.parts
    switch (message.type) {
      case 'search_started': {
        const job = this.searches.runningJob
        // The message may arrive when its search is over or another one runs. Its start must not
        // be credited to the wrong job.
        if (!job || job.id !== message.jobId) break
        diagnostics.actualConfig(job, message)
        this.searches.watchdog.noteStart(job)
        break
      }
      case 'stdout':
        this.readOutput(message)
        break
      case 'stderr':
        this.noteErrorLine(message.line)
        break
      case 'status':
        tellStatus(events, message.status)
        break
      case 'log':
        console.log(`[engine] ${message.message}`)
        break
    }
  }

  private noteErrorLine(line: string): void {
    if (!line) return
    console.log(` > ${line}`)
    // Makes a new array each time, so whoever holds the former one sees no change in it. With 20
    // lines kept, the 21st pushes out the first.
    this.errorLines = [...this.errorLines, line].slice(-MAX_ERROR_LINES)
  }

  private readOutput(message: OutputMessage): void {
    const { line } = message
    // Comes before readLine, so that a job is already marked as rejected when a bestmove finishes
    // it.
    this.readRefusal(line)
    this.logLine(line)
    this.searches.noteOutput(message)
    // The events for info and clamps are raised unguarded further down, so a listener's error is
    // caught here and the next line is still read.
    raiseSafely(() => this.readLine(line))
  }

  private logLine(line: string): void {
    const isInfo = line.startsWith('info ')
    if (isInfo) {
      this.infoLines.push(line)
      if (this.infoLines.length > MAX_RECENT_INFO) this.infoLines.shift()
    }
    // Turning off the info lines silences only those of the search: an "info string" still goes to
    // the console, as does every other line.
    if (!isInfo || this.logsInfoLines || line.startsWith('info string ')) console.log(` > ${line}`)
  }

  /** Any refused command spoils the search that runs; only a refused position is remembered. */
  private readRefusal(line: string): void {
    const { supervisor, reports } = this.parts
    const refusal = parseEngineErrorLine(line)
    if (!refusal) {
      const critical = parseCriticalErrorLine(line)
      // Kept with the session, where the reason is at hand should this worker end. A later
      // critical line replaces it.
      if (critical && supervisor.session) supervisor.session.criticalError = critical
      return
    }
    const { command, code, fields, reason } = refusal
    if (this.searches.runningJob) this.searches.runningJob.rejected = true
    reports.fail('rejected', `${command}:${code}`, {
      command,
      code,
      fields,
      reason: reason.slice(0, MAX_REASON_LENGTH),
      wasmType: supervisor.wasmType,
    })
    if (command === 'position') this.searches.rememberRejection(refusal)
  }

  private readLine(line: string): void {
    const clamp = parseMemclamp(line)
    // A clamp line is used up here and doesn't reach the listeners as ordinary info.
    if (clamp) {
      this.readClamp(clamp)
      return
    }
    const words = line.split(' ')
    switch (words[0]) {
      case 'info':
        this.readInfo(parseUciInfo(line))
        break
      case 'bestmove': {
        const [, bestmove, word, ponder] = words
        // "bestmove h2e2 ponder h9g7" has four words and gives h9g7; "bestmove h2e2" has two and
        // gives null.
        const hasPonder = words.length === 4 && word === 'ponder'
        this.searches.finish(bestmove, hasPonder ? ponder : null)
        break
      }
      case 'option': {
        const option = parseUciOption(line)
        // Collected with the session until "uciok" closes the list.
        if (option) this.parts.supervisor.session?.declared.push(option)
        break
      }
      case 'readyok':
        // Must be called for every "readyok", whoever asked: it takes the oldest owner off the
        // queue, and a skipped one would shift all later answers to the wrong owner.
        if (this.parts.commands.takeReadyOk() === 'poke') this.searches.watchdog.notePokeAnswer()
        break
      case 'uciok':
        this.readIntroduction()
        break
    }
  }

  private readInfo(info: UciInfo): void {
    const { diagnostics, events } = this.parts
    const job = this.searches.runningJob
    this.reportSpeed(info)
    if (job) diagnostics.progress(job, info)
    if (info.pv !== undefined) this.searches.notePV(movesOfPv(info.pv))
    // A cancelled job still feeds the diagnostics above, but its info is kept from the listener.
    if (!job) events.InfoEvent?.('info', info)
    else if (!job.cancelled) events.InfoEvent?.('info', info, job)
  }

  private reportSpeed({ time = 0, nps, depth, hashfull }: UciInfo): void {
    // A line without a time counts as 0 and is passed over. At 2999 ms nothing is sent yet, at
    // 3000 ms the report goes out.
    if (this.hasReportedSpeed || time < SPEED_AFTER_MS) return
    this.hasReportedSpeed = true
    const past = this.parts.reports.past()
    Telemetry.report('engine_perf', null, null, { nps, depth, hashfull, ...past })
  }

  private readIntroduction(): void {
    const { supervisor, events } = this.parts
    const { session } = supervisor
    if (!session) return
    // An introduction that declares nothing leaves the list of the former start in place.
    if (session.declared.length > 0) this.declaredOptions = session.declared
    // Listeners may use the engine at once.
    supervisor.noteReady(session)
    // Guarded separately, so a fault in the first listener doesn't keep the second from hearing
    // that the engine is ready.
    raiseSafely(() => events.OptionEvent?.(this.declaredOptions))
    raiseSafely(() => events.UCIOKEvent?.())
  }

  private readClamp(clamp: MemoryClamp): void {
    const { commands, supervisor, reports, events } = this.parts
    const { option, requested, actual } = clamp
    // Noted before the report and the event are put together, as both ask the supervisor about the
    // run.
    commands.noteClamp(clamp)
    const change = `${option} ${requested} -> ${actual}`
    console.warn(`Engine clamped ${change} (not enough memory)`)
    const trigger = commands.optionTrigger
    const memory = supervisor.session?.memory
    reports.fail('memclamp', change, {
      ...supervisor.describeRun(),
      ...clamp,
      trigger,
      heapInitMB: memory?.initialMB,
      heapMaxMB: memory?.maximumMB,
    })
    const { actualHash: hash, actualThreads: threads } = supervisor.configuration()
    events.MemClampEvent?.({ ...clamp, trigger, hash, threads })
  }
}
