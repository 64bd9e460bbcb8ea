/*
 * Runs one engine worker at a time and decides what follows when it fails or exits. Each start
 * goes through `initEngine`: it ends the old worker, spawns a new one, wraps it in a session and
 * loads the files, after which the session is told to start. Messages come back through that
 * session; a failure or an exit is recorded first, then a recovery is planned, the worker is
 * dropped and the plan carried out. The plan may change the build, the way the module is loaded,
 * or only the time of the next start. The count of failed starts is shared by all these paths and
 * decides when to give up.
 */
import { errorMessage } from '@/core/errorMessage'
import { Telemetry } from '@/services/telemetry'
import { createEngineWorker } from '../builds/createEngineWorker'
import { type EngineLimits, engineLimits } from '../builds/engineLimits'
import {
  type EngineVariant,
  getEngineVariant,
  getSingleWasmType,
  isMultiThreaded,
  setSessionEngineVariant,
} from '../builds/engineVariant'
import { memoryCandidates } from '../builds/memoryPlan'
import { probeBulkMemory } from '../builds/platformProbes'
import { readCompatibilityIssue } from '../compatibilityGuard'
import type { EngineConfiguration } from '../diagnostics/jobRecord'
import { RUNNING_STATUS, loadEngineAssets } from '../files/engineAssets'
import { EngineFileError } from '../files/fetchWithProgress'
import type { EngineErrorRecord } from '../output/engineErrors'
import { engineSentinel } from '../sentinel/engineSentinel'
import type { ExitMessage, FailureTrace, MessageFromWorker, ReadyMessage } from '../worker/messages'
import type { EngineFailure } from './engineFailure'
import type { EngineReports, RestartReason } from './engineReports'
import { RESTART_DELAY_MS, type Recovery, planRecovery, planRecoveryFromExit } from './recovery'
import type { SearchJob } from './searchJob'
import { type EngineOptions, WorkerSession, failureOfMessage } from './workerSession'

const MAX_FAILED_STARTS = 5

export const BROWSER_UNSUPPORTED = 'browser_unsupported'
/** There is no network, and the engine's files aren't on the device. */
export const FILES_OUT_OF_REACH = 'files_out_of_reach'

/** The one whom the engine serves: what the supervisor asks and tells. */
export interface EngineClient {
  /**
   * Asked while a failure is being recorded, before `onExit` or `onLost`, so the client must still
   * know its job then.
   */
  runningJob(): SearchJob | null
  /** The last lines that the engine wrote as errors. */
  errorOutput(): string
  /** A worker was created. What it is told now waits until it takes commands. */
  onStart(): void
  /** The worker takes commands. */
  onRunning(): void
  onMessage(message: MessageFromWorker): void
  onStatus(status: string): void
  /** The engine ended over a command that it refused. */
  onRefusal(record: EngineErrorRecord): void
  onExit(code: number): void
  /** The worker is gone, and with it all that ran in it. */
  onLost(): void
  /**
   * Called with `BROWSER_UNSUPPORTED`, with `FILES_OUT_OF_REACH`, or with no reason when too many
   * starts failed while the network seemed to be there. No restart is pending afterwards.
   */
  onGiveUp(reason?: string): void
}

/** Keeps one engine worker running: after a failure it starts another in the way that helps. */
export class EngineSupervisor {
  session: WorkerSession | null = null
  /** The build of the last start. */
  wasmType: EngineVariant | null = null
  limits: EngineLimits | null = null
  /** The build that the next start takes; null until one is chosen. */
  baseWasmType: EngineVariant | null = null
  /** Threads took more memory than there was. */
  hasRunOutOfMemory = false

  private starts = 0
  /** In a row: workers that never came to take commands. */
  private failedStarts = 0
  private restartTimer: ReturnType<typeof setTimeout> | undefined
  /**
   * Turned off by the 'own_module' recovery and not turned on again. `planRecovery` gets it as
   * `hadModule`, so that recovery can't be chosen a second time.
   */
  private threadsGetModule = true
  private isIncompatible = false
  /**
   * Set anew by each failure, so it tells of the latest one and not of the whole row.
   */
  private areFilesOutOfReach = false
  private isDisposed = false

  /** When the stages of the first start were reached, in ms since the beginning. */
  private readonly marks: Record<string, number> = {}
  private readonly createdAt = performance.now()
  /**
   * Kept from the last load that succeeded, also across restarts. While it is null, spreading it
   * into a record adds nothing.
   */
  private weights: { nnueBytes: number; nnueMs: number; nnueFromCache: boolean | null } | null =
    null

  constructor(
    private readonly options: EngineOptions,
    private readonly reports: EngineReports,
    private readonly client: EngineClient,
  ) {}

  /**
   * Follows the build of the last start, not the one chosen for the next, so a failure is still
   * judged by the build that failed.
   */
  get mode(): EngineLimits['mode'] {
    return isMultiThreaded(this.wasmType ?? '') ? 'multi' : 'single'
  }

  /** Chooses the build that suits the platform and starts it. */
  async launch(): Promise<void> {
    try {
      // The probe is skipped when an issue is already known, since `initEngine` asks for that
      // issue itself and gives up.
      const [variant, hasBulkMemory] = await Promise.all([
        getEngineVariant(),
        readCompatibilityIssue() ? true : probeBulkMemory(),
      ])
      this.baseWasmType = variant
      if (!hasBulkMemory) {
        this.isIncompatible = true
        this.reports.fail(BROWSER_UNSUPPORTED, 'wasm_bulk_memory', { wasReady: false })
      }
    } catch (error) {
      // Detection that fails doesn't keep the engine from starting: `baseWasmType` stays null and
      // `initEngine` falls back to 'single'.
      console.error('Failed to detect engine type', error)
      this.reports.fail('detect', errorMessage(error))
    }
    this.mark('tDetect')
    this.initEngine()
  }

  initEngine(): void {
    if (this.isDisposed) return
    if (this.isIncompatible || readCompatibilityIssue()) {
      this.isIncompatible = true
      this.client.onGiveUp(BROWSER_UNSUPPORTED)
      return
    }
    // Also cancels a restart that is still waiting, which would otherwise replace the worker about
    // to be made.
    this.killWorker()
    // Counts attempts, failed spawns included. The number serves as the worker's id, and less one
    // as the number of restarts.
    this.starts += 1
    this.reports.incident = null
    const wasmType = this.baseWasmType ?? 'single'
    this.baseWasmType = wasmType
    this.wasmType = wasmType
    this.limits = engineLimits(wasmType)
    if (this.starts === 1) {
      const { tDetect } = this.marks
      Telemetry.report('engine_start', null, null, { wasmType, mode: this.mode, tDetect })
    }
    const worker = this.spawn()
    if (!worker) return

    // The callbacks close over `session`, so each event is handled with the session it came from.
    // They must not run inside the constructor, where the constant can't be read yet.
    const session = new WorkerSession(this.starts, worker, this.options, {
      onMessage: (message) => this.handleMessage(session, message),
      onFailure: (failure) => this.handleFailure(session, failure),
    })
    // Set before the files are asked for, because a failure there is recorded with the id and
    // options of the current session.
    this.session = session
    // Not awaited: the client hears of the start while the files still load, and `supply` turns
    // its own errors into failures of the session.
    void this.supply(session, wasmType, this.limits)
    this.client.onStart()
  }

  private spawn(): Worker | null {
    try {
      return createEngineWorker()
    } catch (error) {
      const text = errorMessage(error)
      // There is no session to go through `loseWorker`, so the failed start is counted here. It
      // must happen before `scheduleRestart`, which compares the count with the limit.
      this.failedStarts += 1
      this.record('spawn', text)
      console.error('Failed to spawn engine worker', error)
      this.reports.fail('spawn', text, { wasReady: false, restartCount: this.failedStarts })
      this.reports.noteRestart('spawn_failed')
      this.scheduleRestart()
      return null
    }
  }

  /** Brings the worker what it needs to start the engine. */
  private async supply(
    session: WorkerSession,
    wasmType: EngineVariant,
    limits: EngineLimits,
  ): Promise<void> {
    try {
      const assets = await loadEngineAssets(
        wasmType,
        (status) => {
          if (!session.hasEnded) this.client.onStatus(status)
        },
        { wantsCompiledModule: !limits.isMulti || this.threadsGetModule },
      )
      // The worker may have been replaced during the load. Going on would overwrite the weights'
      // figures and start a session that has ended.
      if (session.hasEnded) return
      const { nnue, nnueMs, nnueFromCache, glueUrl, variantBase, wasmModule } = assets
      this.weights = { nnueBytes: nnue.length, nnueMs, nnueFromCache }
      this.mark('tAssets')
      this.client.onStatus(RUNNING_STATUS)
      const { Hash: hash, Threads: threads } = session.effective
      Telemetry.setContext({ wasmType, mode: limits.mode, threads, hash })
      session.start({
        workerId: session.id,
        wasmType,
        isMulti: limits.isMulti,
        glueUrl,
        variantBase,
        nnue,
        wasmModule,
        memory: memoryCandidates(limits),
      })
    } catch (error) {
      if (session.hasEnded) return
      console.error('Failed to prepare engine assets', error)
      // A failed load takes the same path as a failing worker. `fetch` rejects with a TypeError
      // when it gets no response at all; only then is the file taken as lost, which makes
      // `planRecovery` keep the build and try again.
      this.handleFailure(session, {
        text: `asset load failed: ${errorMessage(error)}`,
        ...(error instanceof EngineFileError && {
          url: error.url,
          errName: error.errName,
          isFileLost: error.errName === 'TypeError',
        }),
      })
    }
  }

  private handleMessage(session: WorkerSession, message: MessageFromWorker): void {
    if (message.type === 'ready') this.handleRunning(session, message)
    else if (message.type === 'error') this.handleFailure(session, failureOfMessage(message))
    else if (message.type === 'exit') this.handleExit(session, message)
    else this.client.onMessage(message)
  }

  private handleRunning(session: WorkerSession, message: ReadyMessage): void {
    session.noteRunning(message)
    this.mark('tWorkerReady')
    // A worker that takes commands ends the row of failures, so the limit concerns only starts
    // that don't get this far.
    this.failedStarts = 0
    this.reports.readyCount += 1
    const { memory, usedCompiledModule: compiledModule } = message
    const heap = memory
      ? `heap ${memory.initialMB}MB/${memory.maximumMB}MB${memory.shared ? ' shared' : ''}`
      : '(glue default heap)'
    const module = compiledModule ? '[pre-compiled module]' : '[glue-fetched wasm]'
    console.log(`Engine worker ready: ${this.wasmType} ${heap} ${module}`)
    Telemetry.setContext({
      wasmType: this.wasmType,
      mode: this.mode,
      heapInitMB: memory?.initialMB,
      heapMaxMB: memory?.maximumMB,
      sharedHeap: memory?.shared,
      compiledModule,
    })
    if (!memory) this.reports.defaultHeapTaken(message.memoryErrors, this.describeRun())
    this.client.onRunning()
  }

  /** The engine has introduced itself. */
  noteReady(session: WorkerSession): void {
    session.noteReady()
    this.failedStarts = 0
    // Reported once per supervisor, not per worker. If the first worker failed and the second gets
    // here, `starts` is 2 and `restarts` is 1.
    if ('tUciok' in this.marks) return
    this.mark('tUciok')
    const { nnueMs, nnueFromCache: nnueCache } = this.weights ?? {}
    Telemetry.markReady({ ...this.marks, restarts: this.starts - 1, nnueMs, nnueCache })
  }

  private handleFailure(session: WorkerSession, failure: EngineFailure): void {
    const { text, stage, trace, isFileLost = false } = failure
    this.areFilesOutOfReach = isFileLost
    if (trace) this.client.onRefusal(trace.diagnostic)
    this.record(stage ?? (failure.isTimeout ? 'init_timeout' : 'worker_error'), text, trace)
    this.reports.workerFailed(failure, this.describeRun())
    // Planned before the worker is dropped, as it needs the session's state and the client's error
    // output from this run.
    const recovery = planRecovery(failure, {
      wasRunning: session.isRunning,
      isMulti: this.mode === 'multi',
      hadModule: this.threadsGetModule,
      errorOutput: this.client.errorOutput(),
    })
    this.loseWorker(session)
    // Must come after `loseWorker`: its `killWorker` would cancel the timer set here, or end the
    // worker that a fallback has just started.
    this.recover(recovery, text)
  }

  private handleExit(session: WorkerSession, exit: ExitMessage): void {
    const { code, diagnostic } = exit
    const { criticalError } = session
    const text = `engine exited with code ${code}`
    // An exit without a reason of its own is explained by the critical error that the session
    // noted earlier, if there was one.
    this.client.onRefusal(diagnostic.reason ? diagnostic : (criticalError ?? diagnostic))
    this.record('exit', text, exit)
    this.reports.engineExited(exit, criticalError?.reason, this.describeRun())
    this.client.onExit(code)
    const recovery = planRecoveryFromExit(exit, this.mode === 'multi')
    this.loseWorker(session)
    this.recover(recovery, text)
  }

  private loseWorker(session: WorkerSession): void {
    if (!session.isRunning) this.failedStarts += 1
    this.killWorker()
    this.client.onLost()
  }

  private recover(recovery: Recovery, text: string): void {
    switch (recovery.kind) {
      case 'unsupported':
        this.isIncompatible = true
        this.reports.fail(BROWSER_UNSUPPORTED, text, { wasmType: this.wasmType })
        this.client.onGiveUp(BROWSER_UNSUPPORTED)
        break
      case 'no_threads': {
        const build = getSingleWasmType(this.wasmType)
        setSessionEngineVariant(build)
        console.warn(`Nested Worker is unavailable here, switching the engine to ${build}.`)
        this.fallBack('nested_worker_fallback', text, build)
        break
      }
      case 'own_module':
        // The build stays the same and only the loading changes. If the next start fails too,
        // `hadModule` is false and the later rules decide: less memory or a plain restart.
        this.threadsGetModule = false
        console.warn(
          'Falling back to glue-fetched pikafish.wasm for the multi-threaded build (compiled-module injection did not work here).',
        )
        this.fallBack('compiled_module_fallback', text, this.wasmType)
        break
      case 'less_memory': {
        this.hasRunOutOfMemory = true
        const build = getSingleWasmType(this.wasmType)
        console.warn(
          `Engine ${recovery.how} out of memory, switching to ${build} for this session.`,
        )
        this.fallBack('oom_single_fallback', recovery.evidence, build)
        break
      }
      case 'restart':
        this.reports.noteRestart('crash')
        this.scheduleRestart(recovery.delayMs)
        break
    }
  }

  private fallBack(reason: RestartReason, text: string, build: EngineVariant | null): void {
    // Reported first, because the restart sets `failedStarts` to 0 and `wasmType` to the new
    // build.
    this.reports.fail(reason, text, {
      restartCount: this.failedStarts,
      wasmType: this.wasmType,
      fallbackTo: build,
    })
    this.baseWasmType = build
    this.restartNow(reason)
  }

  private restartNow(reason: RestartReason): void {
    this.reports.noteRestart(reason)
    // A new way of running gets the full number of tries, whatever the old one used up.
    this.failedStarts = 0
    this.initEngine()
  }

  /** Ends the worker and starts another at once. */
  restartWorker(reason: RestartReason): void {
    console.warn('Terminating engine')
    this.restartNow(reason)
  }

  scheduleRestart(delayMs = RESTART_DELAY_MS): void {
    if (this.isDisposed) return
    // With a limit of 5, the first four failed starts in a row each lead to another try, and the
    // fifth gives up.
    if (this.failedStarts < MAX_FAILED_STARTS) {
      clearTimeout(this.restartTimer)
      this.restartTimer = setTimeout(() => this.initEngine(), delayMs)
      return
    }
    console.error('Engine restarted too many times in a row, giving up.')
    this.reports.fail('give_up', 'engine restarted too many times in a row', {
      wasReady: false,
      restartCount: this.failedStarts,
      wasmType: this.wasmType,
    })
    this.reports.noteGiveUp()
    const isNetworkMissing = this.areFilesOutOfReach || !navigator.onLine
    this.client.onGiveUp(isNetworkMissing ? FILES_OUT_OF_REACH : undefined)
  }

  killWorker(): void {
    // Done before the check for a session, since a restart usually waits just when there is none.
    clearTimeout(this.restartTimer)
    if (!this.session) return
    this.session.end()
    this.session = null
    engineSentinel.disarm('worker_replaced')
  }

  dispose(): void {
    // Set for good: `initEngine` and `scheduleRestart` return at once from now on.
    this.isDisposed = true
    this.killWorker()
  }

  configuration(): EngineConfiguration {
    const { requested, effective } = this.session ?? {}
    return {
      wasmType: this.wasmType ?? 'unknown',
      hash: requested?.Hash ?? null,
      threads: requested?.Threads ?? null,
      actualHash: effective?.Hash ?? null,
      actualThreads: effective?.Threads ?? null,
    }
  }

  /** What a report says about the worker and its past. */
  describeRun(): Record<string, unknown> {
    const { session } = this
    // `restartCount` is the current row of failed starts, not all restarts. `sinceReadyMs` is left
    // out unless the worker is running.
    return {
      wasReady: session?.isRunning ?? false,
      restartCount: this.failedStarts,
      wasmType: this.wasmType,
      ...(session?.isRunning && {
        sinceReadyMs: Math.round(performance.now() - session.runningSince),
      }),
    }
  }

  private record(kind: string, text: string, trace?: FailureTrace): void {
    const { session } = this
    this.reports.record(
      {
        kind,
        text,
        workerId: session?.id ?? this.starts,
        snapshot: trace?.diagnostic,
        wasReady: session?.isRunning ?? false,
        uciok: session?.state === 'ready',
        ...this.weights,
      },
      this.client.runningJob(),
      this.configuration(),
    )
  }

  private mark(stage: string): void {
    // The first time counts and later starts don't change it. A stage that the first worker missed
    // gets its time from a later one.
    this.marks[stage] ??= Math.round(performance.now() - this.createdAt)
  }
}
