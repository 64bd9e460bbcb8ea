/*
 * Turns failures of the engine into telemetry, console messages and incidents, and adds the
 * history of restarts to each report. The host notes restarts and ready engines here, and the
 * reporting methods send their facts through `fail`, which joins them with that history. `record`
 * instead opens an incident with the diagnostics and keeps it, so that reports made afterwards
 * carry its id. Long texts are cut before they are sent.
 */
import { Telemetry } from '@/services/telemetry'
import type { EngineDiagnostics } from '../diagnostics/engineDiagnostics'
import type { Incident } from '../diagnostics/incident'
import type { EngineConfiguration } from '../diagnostics/jobRecord'
import type { EngineSnapshot, ExitMessage, FailureTrace } from '../worker/messages'
import type { EngineFailure } from './engineFailure'
import type { SearchJob } from './searchJob'

/**
 * Texts beyond these limits lose their end: the full command, then stack and error output, then
 * the critical reason.
 */
const MAX_COMMAND_LENGTH = 2100
const MAX_TAIL_LENGTH = 600
const MAX_REASON_LENGTH = 200

export type RestartReason =
  | 'manual'
  | 'options_changed'
  | 'stuck_search'
  | 'stall_no_info'
  | 'stall_no_bestmove'
  | 'spawn_failed'
  | 'nested_worker_fallback'
  | 'compiled_module_fallback'
  | 'oom_single_fallback'
  | 'crash'
  | 'give_up'

/**
 * `record` takes out kind, text and snapshot and passes the rest on as it is, so a field added
 * here turns up in the incident's context.
 */
export interface FailureFacts {
  /** What kind of failure it is: a stage of the worker, or a name of the host's own. */
  kind: string
  text: string
  workerId: number
  snapshot?: EngineSnapshot
  wasReady: boolean
  uciok: boolean
  nnueBytes?: number
  nnueFromCache?: boolean | null
}

/** Remembers how often and why the engine had to start again, and tells it with every report. */
export class EngineReports {
  /**
   * Counted from outside: this class only reads it.
   */
  readyCount = 0
  /** Of the failure that ended the last worker. */
  incident: Incident | null = null
  private restarts = 0
  private lastRestartReason: RestartReason | null = null

  constructor(private readonly diagnostics: EngineDiagnostics) {}

  noteRestart(reason: RestartReason): void {
    this.restarts += 1
    this.lastRestartReason = reason
  }

  /**
   * Changes the reason but not the count, since giving up starts no engine.
   */
  noteGiveUp(): void {
    this.lastRestartReason = 'give_up'
  }

  /**
   * The id is left out altogether while there is no incident, whereas a missing restart reason is
   * sent as null.
   */
  past(): Record<string, unknown> {
    return {
      lastRestartReason: this.lastRestartReason,
      totalRestarts: this.restarts,
      readyCount: this.readyCount,
      searchFailureStreak: this.diagnostics.searchFailureStreak,
      ...(this.incident && { incidentId: this.incident.id }),
    }
  }

  /** Reports a failure of the engine. */
  fail(stage: string, message: string, context: Record<string, unknown> = {}): void {
    // The history is spread last, so it wins over a field of the same name in the context.
    Telemetry.report('engine_fail', stage, message, { ...context, ...this.past() })
  }

  /** The engine runs on memory of its loader's choice. */
  defaultHeapTaken(memoryErrors: string[], run: Record<string, unknown>): void {
    // With the errors "a" and "b" the console shows "a; b", the report is headed by "a", and its
    // context holds the whole list. An empty list falls back to the fixed texts.
    const details = memoryErrors.join('; ') || 'no details'
    console.warn(
      `Engine heap fallback: no injected memory could be allocated (${details}), the glue default heap is used`,
    )
    Telemetry.setContext({ heapFallback: true })
    const [first = 'all heap candidates failed'] = memoryErrors
    this.fail('heap_fallback', first, { ...run, memoryErrors })
  }

  workerFailed(failure: EngineFailure, run: Record<string, unknown>): void {
    const { text, stage, trace, stack, url, errName, line } = failure
    console.error(`Engine worker failure${stage ? ` (${stage})` : ''}: ${text}`, stack ?? '')
    // The trace comes after the run's facts and replaces those of the same name, even by undefined
    // when the trace lacks them.
    this.fail(stageOf(failure), text, {
      ...run,
      ...describeTrace(trace),
      stack: stack?.slice(0, MAX_TAIL_LENGTH),
      url,
      errName,
      line,
    })
  }

  engineExited(
    exit: ExitMessage,
    criticalReason: string | undefined,
    run: Record<string, unknown>,
  ): void {
    const text = `engine exited with code ${exit.code}`
    const tail = exit.stderrTail?.slice(0, MAX_TAIL_LENGTH)
    console.error(`Engine exited with code ${exit.code}${tail ? `\n${tail}` : ''}`)
    this.fail('exit', text, {
      ...run,
      ...describeTrace(exit),
      code: exit.code,
      criticalReason: criticalReason?.slice(0, MAX_REASON_LENGTH),
    })
  }

  /** Opens an incident for the search that the failure ends, or for none. */
  record(failure: FailureFacts, job: SearchJob | null, configuration: EngineConfiguration): void {
    // The text steps in as the reason when the worker left no snapshot, or one with an empty
    // reason.
    const { kind, text, snapshot, ...facts } = failure
    const context = {
      ...facts,
      ...(snapshot ? { worker: snapshot } : { workerSnapshotMissing: true }),
      reason: snapshot?.reason || text,
      reasonClass: snapshot?.reasonClass ?? 'unknown',
    }
    const { diagnostics } = this
    // Overwritten even when no incident was opened, so that later reports don't name the one of an
    // earlier failure.
    this.incident = diagnostics.incident(job, kind, context, { ...configuration }) ?? null
    if (job) {
      diagnostics.action(job, 'restart', 'engine_exit')
      diagnostics.flag(job, 'restartedJobs')
    }
    const moveResult = diagnostics.outcomeOf(job)
    // A failure outside any search gets its outcome right away. With a job, that happens only if
    // its move result is already known; otherwise the incident is left without an outcome here.
    if (!this.incident || (job && !moveResult)) return
    const ending = { action: 'restart', resolution: 'engine_exit', searchResult: 'terminated' }
    diagnostics.outcome(this.incident, { ...ending, moveResult }, true)
  }
}

/**
 * The first match wins: a failure with the stage "init" becomes "worker:init" even if it was a
 * timeout as well.
 */
function stageOf({ stage, isTimeout, text }: EngineFailure): string {
  if (stage) return `worker:${stage}`
  if (isTimeout) return 'init_timeout'
  // Rests on the wording of the failure's text: if that opening changes, lost assets are reported
  // as "onerror".
  return text.startsWith('asset load failed') ? 'assets' : 'onerror'
}

/**
 * Without a trace it adds no fields, so the values of the run stay as they are.
 */
function describeTrace(trace: FailureTrace | undefined): Record<string, unknown> {
  if (!trace) return {}
  const { stderrTail, lastCommand, lastCommandFull, lastCommandFullTruncated } = trace
  return {
    stderrTail: stderrTail?.slice(0, MAX_TAIL_LENGTH),
    lastCommand,
    lastCommandFull: lastCommandFull?.slice(0, MAX_COMMAND_LENGTH),
    lastCommandFullTruncated,
  }
}
