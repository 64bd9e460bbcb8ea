import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { type DeviceTier, deviceTier } from './builds/deviceTier'
import type { EngineLimits } from './builds/engineLimits'
import type { SearchOutcome } from './diagnostics/counters'
import type { EngineDiagnostics } from './diagnostics/engineDiagnostics'
import { EngineCommands } from './host/engineCommands'
import { EngineEvents, raiseSafely, tellStatus } from './host/engineEvents'
import { EngineOutput } from './host/engineOutput'
import { EngineReports, type RestartReason } from './host/engineReports'
import { EngineSupervisor } from './host/engineSupervisor'
import {
  type SearchJob,
  type SearchRequest,
  type SearchResult,
  searchMovesWords,
} from './host/searchJob'
import { SearchQueue } from './host/searchQueue'
import type { EngineOptions } from './host/workerSession'
import type { ReadyMessage } from './worker/messages'
import type { OptionValue, UciOptionDecl } from './output/uciOptions'

/**
 * Runs the engine for the page: one worker that is replaced when it fails, one search at a time, and the
 * engine's words as events. Keep it out of reactive state.
 */
export class EngineHelper extends EngineEvents {
  /** Where the builds and the data lie on the site. */
  readonly EnginePath = ENGINE_BASE_PATH
  readonly DeviceTier: DeviceTier = deviceTier()
  private readonly supervisor: EngineSupervisor
  private readonly commands: EngineCommands
  private readonly searches: SearchQueue
  private readonly output: EngineOutput

  /** `EngineOptions` is the live object of settings: every start reads it. */
  constructor(
    readonly EngineOptions: EngineOptions,
    private readonly diagnostics: EngineDiagnostics,
  ) {
    super()
    const reports = new EngineReports(diagnostics)
    this.supervisor = this.createSupervisor(reports)
    this.commands = new EngineCommands(this.supervisor)
    const { supervisor, commands } = this
    const parts = { supervisor, commands, reports, diagnostics, events: this }
    this.searches = new SearchQueue(parts)
    this.output = new EngineOutput(parts, this.searches)
    void this.supervisor.launch()
  }

  private createSupervisor(reports: EngineReports): EngineSupervisor {
    return new EngineSupervisor(this.EngineOptions, reports, {
      runningJob: () => this.searches.runningJob,
      errorOutput: () => this.StderrTail.join('\n'),
      onStart: () => this.commands.introduce(this.EngineOptions, this.DeclaredOptions),
      onRunning: () => {
        this.commands.sendHeldBack()
        this.searches.dispatch()
      },
      onMessage: (message) => this.output.readMessage(message),
      onStatus: (status) => tellStatus(this, status),
      onRefusal: (record) => this.searches.rememberRejection(record),
      onExit: (code) => raiseSafely(() => this.ExitEvent?.(code)),
      onLost: () => this.searches.loseAll('engine_terminated'),
      onGiveUp: (reason) => this.GiveUpEvent?.(reason),
    })
  }

  get Engine(): Worker | null {
    return this.supervisor.session?.worker ?? null
  }

  /** The worker takes commands. */
  get WorkerReady(): boolean {
    return this.supervisor.session?.isRunning ?? false
  }

  /** The engine has introduced itself. */
  get Ready(): boolean {
    return this.supervisor.session?.state === 'ready'
  }

  get Analyzing(): boolean {
    return this.searches.isSearching
  }

  /** The position that the engine was given last. */
  get AnalyzingFen(): string | null {
    return this.searches.analyzingFen
  }

  /** The moves of the last line that the engine named. */
  get LastPV(): string[] | null {
    return this.searches.lastPV
  }

  get Mode(): EngineLimits['mode'] {
    return this.supervisor.mode
  }

  /** The build; empty before the first start. */
  get WasmType(): string {
    return this.supervisor.wasmType ?? ''
  }

  /** The build that the next start takes; null until one is chosen. */
  get BaseWasmType(): string | null {
    return this.supervisor.baseWasmType
  }

  get Simd(): boolean {
    return this.WasmType.includes('simd')
  }

  /** Threads took too much memory, so the engine runs without them. */
  get FallbackTriggered(): boolean {
    return this.supervisor.hasRunOutOfMemory
  }

  /** null while the worker starts, and when the engine took memory of its own. */
  get MemoryInfo(): ReadyMessage['memory'] {
    return this.supervisor.session?.memory ?? null
  }

  /** None of the planned memory was to be had: the engine took some of its own. */
  get HeapFallback(): boolean {
    return this.WorkerReady && this.MemoryInfo === null
  }

  /** What the engine will be told once its worker takes commands. */
  get PendingCommands(): readonly string[] {
    return this.supervisor.session?.heldBack ?? []
  }

  get Limits(): EngineLimits | null {
    return this.supervisor.limits
  }

  /** What the engine declared at its last start. */
  get DeclaredOptions(): UciOptionDecl[] {
    return this.output.declaredOptions
  }

  /** The last lines that the engine wrote as errors. */
  get StderrTail(): string[] {
    return this.output.errorLines
  }

  /** Whether every line of a search goes to the console. */
  set LogInfoLines(logs: boolean) {
    this.output.logsInfoLines = logs
  }

  /** The last "info" lines, oldest first. */
  recentInfo(): string[] {
    return [...this.output.infoLines]
  }

  /** The search that the engine is on or will be on next. */
  get currentJob(): SearchJob | null {
    return this.searches.currentJob
  }

  search(request: SearchRequest): SearchJob {
    return this.searches.search(request)
  }

  /** Whether the engine has refused the position: then a search of it ends at once. */
  refuses(fen: string): boolean {
    return this.searches.refuses(fen)
  }

  /** Stops the running search and drops the waiting one. Answers the end of the running one. */
  cancelCurrent(): Promise<SearchResult> | null {
    return this.searches.cancelCurrent()
  }

  /** Ends the running search now, its move to be played. */
  harvestCurrent(): Promise<SearchResult> | null {
    return this.searches.harvestCurrent()
  }

  /** What became of the move that a search gave. */
  recordMoveOutcome(job: SearchJob, outcome: SearchOutcome): void {
    this.diagnostics.finish(job, outcome, job.resultSource)
  }

  setFen(fen: string): void {
    this.searches.analyzingFen = fen
    this.commands.send(`position fen ${fen}`)
  }

  /**
   * Starts a search outside the queue, in the position of `setFen`; a `BestmoveEvent` tells its end.
   * Answers false while another search runs.
   */
  go(movetime = -1, depth = -1, nodes = -1, searchMoves: readonly string[] | null = null): boolean {
    if (!this.searches.startRaw()) return false
    this.commands.setStrength(false)
    const limits = Object.entries({ movetime, depth, nodes }).filter(([, limit]) => limit > 0)
    this.commands.send(['go', ...limits.flat(), ...searchMovesWords(searchMoves)].join(' '))
    return true
  }

  /** Ends whatever search runs. */
  stop(): void {
    this.searches.stop()
  }

  sendCommand(command: string): void {
    this.commands.send(command)
  }

  setOption(name: string, value: OptionValue): void {
    this.commands.setOption(name, value)
    this.searches.dispatch()
  }

  setOptionList(options: EngineOptions): void {
    this.commands.setOptions(options, this.DeclaredOptions)
    this.searches.dispatch()
  }

  restartWorker(reason: RestartReason = 'manual'): void {
    this.searches.restartEngine(reason)
  }

  /** Ends everything for good. */
  dispose(): void {
    this.searches.loseAll('cancelled')
    this.supervisor.dispose()
  }
}
