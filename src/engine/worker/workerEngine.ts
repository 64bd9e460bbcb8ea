/*
 * Boots an engine from its loader script, passes commands to it and posts its output, while noting
 * just enough to explain a failure. An init message leads to memory, then the factory, then
 * "ready", and only then to the commands that came too early. The engine's callbacks and each
 * command update the same few fields, and the snapshot in every error, exit or diagnose answer is
 * read from them. The record is therefore updated before a command is sent and before a failure is
 * posted.
 */
import { cutToUtf8Size } from '@/services/utf8'
import { type MemoryOption, parseMemclamp } from '../output/memoryClamp'
import { type AllocatedMemory, allocateEngineMemory } from './allocateEngineMemory'
import { summarizeCommand, truncateCommand } from './commandText'
import { describeWorkerError } from './describeWorkerError'
import type { EngineFactory, EngineModule, EngineModuleOptions } from './engineModule'
import {
  type EngineReason,
  NO_REASON,
  classifyEngineReason,
  redactEngineText,
} from './engineReason'
import type {
  DiagnoseRequest,
  EngineInit,
  EngineSnapshot,
  FailureTrace,
  MessageFromWorker,
  MessageToWorker,
  SearchTrace,
  WorkerStage,
} from './messages'
import { traceInfoLine } from './searchTrace'

const DEFAULT_FACTORY = 'Pikafish'
const MEMORY_COMMAND = /^setoption name (Hash|Threads) value (\d+)/

const MAX_INFO_STRINGS = 6
const MAX_ERROR_LINES = 8
const MAX_ERROR_LENGTH = 200
const SNAPSHOT_ERROR_LINES = 4
const SNAPSHOT_LINE_BYTES = 160
const SNAPSHOT_COMMAND_BYTES = 96

export interface WorkerScope {
  post(message: MessageFromWorker): void
  /** Runs a script of the site in the worker, at once. */
  loadScript(url: string): void
  /** A global function that a script defined. */
  findFactory(name: string): EngineFactory | null
}

interface Command {
  text: string
  jobId: number | null
}

/** Runs one engine build in a worker and keeps a short record of it for reports of failures. */
export class WorkerEngine {
  /**
   * Null until the factory has delivered, and again after an exit or a terminate. Whether a
   * command is run or held depends on this field alone.
   */
  private engine: EngineModule | null = null
  private readonly pending: Command[] = []
  private heap: AllocatedMemory = { memory: null, candidate: null, errors: [] }
  private workerId = 0
  private nnueBytes: number | null = null

  private lastCommand: string | null = null
  private commandSeq = 0
  private outputSeq = 0
  /**
   * The job of the latest "go". It outlives the "bestmove", so later lines still bear it.
   */
  private jobId: number | null = null
  private uciok = false
  private reason: EngineReason = NO_REASON
  /** What the engine really uses, as far as it told. */
  private readonly actual: Record<MemoryOption, number | null> = { Hash: null, Threads: null }
  private trace: SearchTrace = {}
  private infoStrings: { text: string; important: boolean }[] = []
  private errorLines: string[] = []

  constructor(private readonly scope: WorkerScope) {}

  receive(message: MessageToWorker): void {
    switch (message.type) {
      case 'init':
        // Not awaited: the boot reports its own failures, and commands that arrive meanwhile are
        // held.
        void this.bootEngineWorker(message.payload)
        break
      case 'command':
        this.runOrHold({ text: message.command, jobId: message.jobId ?? null })
        break
      case 'diagnose':
        this.diagnose(message)
        break
      case 'terminate':
        this.terminate()
        break
    }
  }

  private async bootEngineWorker(init: EngineInit): Promise<void> {
    this.workerId = init.workerId
    // Read before the factory gets the weights, so the reported size doesn't depend on what the
    // engine does with the buffer.
    this.nnueBytes = init.nnue.byteLength
    try {
      this.scope.loadScript(init.glueUrl)
      const name = init.factoryName ?? DEFAULT_FACTORY
      const factory = this.scope.findFactory(name)
      if (!factory) throw new Error(`Engine glue did not define the ${name} factory`)

      // Must come before moduleOptions, which reads the heap to decide whether to pass a memory.
      if (init.memory) {
        this.heap = allocateEngineMemory(init.memory, (message) =>
          this.scope.post({ type: 'log', message }),
        )
      }
      // From here to runPending nothing is awaited, so no later message can overtake the held
      // commands, and the page hears "ready" before any search starts.
      this.engine = await factory(this.moduleOptions(init))
      this.announceReady(init)
    } catch (error) {
      this.reportWorkerError('init', error)
      return
    }
    this.runPending()
  }

  private moduleOptions(init: EngineInit): EngineModuleOptions {
    const { wasmModule } = init
    return {
      nnueBuffer: init.nnue,
      onReceiveStdout: (line) => this.onEngineStdout(line),
      onReceiveStderr: (line) => this.onEngineStderr(line),
      onExit: (code) => this.onEngineExit(code),
      onAbort: (what) => this.reportWorkerError('abort', what),
      setStatus: (status) => {
        if (status) this.scope.post({ type: 'status', status })
      },
      locateFile: (file) => init.variantBase + file,
      ...(this.heap.memory && { wasmMemory: this.heap.memory }),
      ...(init.isMulti && { mainScriptUrlOrBlob: init.glueUrl }),
      ...(wasmModule && {
        // The empty object only answers the call; the instance follows through receive. A failure
        // of this detached promise can't reach the catch of bootEngineWorker, so it is reported
        // here under a stage of its own.
        instantiateWasm: (imports, receive) => {
          WebAssembly.instantiate(wasmModule, imports)
            .then((instance) => receive(instance, wasmModule))
            .catch((error: unknown) => this.reportWorkerError('instantiateWasm', error))
          return {}
        },
      }),
    }
  }

  private announceReady({ wasmType, wasmModule, memory }: EngineInit): void {
    const { candidate, errors } = this.heap
    this.scope.post({
      type: 'ready',
      capabilities: { diagnose: true },
      wasmType,
      usedCompiledModule: Boolean(wasmModule),
      memory: candidate && {
        initialMB: candidate.initialMB,
        maximumMB: candidate.maximumMB,
        shared: Boolean(memory?.shared),
      },
      memoryErrors: errors,
    })
  }

  private runOrHold(command: Command): void {
    // An empty command is dropped at once: it is neither counted nor held, and doesn't clear the
    // reason.
    if (!command.text) return
    if (this.engine) this.tryCommand(command)
    else this.pending.push(command)
  }

  /** One that fails ends the run: those behind it may rest on it. */
  private runPending(): void {
    // A command leaves the queue before it runs, so one that throws isn't tried twice.
    for (let next = this.pending.shift(); next; next = this.pending.shift()) {
      if (!this.tryCommand(next)) return
    }
  }

  private tryCommand(command: Command): boolean {
    try {
      this.executeEngineCommand(command)
      return true
    } catch (error) {
      this.reportWorkerError('sendCommand', error)
      return false
    }
  }

  private executeEngineCommand({ text, jobId }: Command): void {
    // All notes are made before the command is sent. If sendCommand throws, the report then names
    // this command and carries no reason from an earlier one.
    this.commandSeq += 1
    this.reason = NO_REASON
    this.lastCommand = text
    const option = MEMORY_COMMAND.exec(text)
    // Holds the requested value for now: "setoption name Hash value 512" notes 512, and a later
    // clamp line from the engine may replace it with 256.
    if (option) this.actual[option[1] === 'Hash' ? 'Hash' : 'Threads'] = Number(option[2])
    if (text === 'go' || text.startsWith('go ')) {
      this.jobId = jobId
      // A new object rather than cleared fields, so no time or depth of the search before can show
      // up in this one.
      this.trace = {}
      // Posted ahead of the command, so the page knows of the search before its first line, even
      // if the engine answers within the call.
      this.scope.post({
        type: 'search_started',
        jobId,
        actualHash: this.actual.Hash,
        actualThreads: this.actual.Threads,
      })
    }
    this.engine?.sendCommand(text)
  }

  private onEngineStdout(line = ''): void {
    this.outputSeq += 1
    const at = Math.round(performance.now())
    if (line === 'uciok') this.uciok = true
    // The longer prefix has to be tested first, because "info string " also starts with "info ".
    if (line.startsWith('info string ')) this.noteInfoString(line)
    else if (line.startsWith('info ')) traceInfoLine(this.trace, line, at)
    else if (line.startsWith('bestmove ')) this.trace.bestmoveAt = at
    this.scope.post({ type: 'stdout', line, outputSeq: this.outputSeq, at, jobId: this.jobId })
  }

  private noteInfoString(line: string): void {
    this.reason = classifyEngineReason(line, this.reason)
    const clamp = parseMemclamp(line)
    if (clamp) {
      this.actual[clamp.option] = clamp.actual
      // A clamp tells of a smaller setting, not of a failure, so it also drops a reason that was
      // known before.
      this.reason = NO_REASON
    }
    this.infoStrings.push({
      text: cutToUtf8Size(redactEngineText(line), SNAPSHOT_LINE_BYTES),
      important: /error|critical/i.test(line),
    })
    if (this.infoStrings.length <= MAX_INFO_STRINGS) return
    // The oldest unimportant line goes first. When all are important findIndex gives -1, which
    // becomes 0, and the oldest of them goes.
    const unimportant = this.infoStrings.findIndex(({ important }) => !important)
    this.infoStrings.splice(Math.max(0, unimportant), 1)
  }

  private onEngineStderr(line: string): void {
    this.reason = classifyEngineReason(line, this.reason)
    // Only the record is shortened, to the last eight lines of 200 characters; the page gets the
    // line whole.
    this.errorLines = [...this.errorLines, line.slice(0, MAX_ERROR_LENGTH)].slice(-MAX_ERROR_LINES)
    this.scope.post({ type: 'stderr', line })
  }

  private onEngineExit(code: number): void {
    // Cleared before the trace is taken, so the snapshot in the exit message says that the engine
    // isn't ready.
    this.engine = null
    this.scope.post({ type: 'exit', code, ...this.failureTrace() })
  }

  private diagnose({ workerId, jobId, incidentId }: DiagnoseRequest): void {
    // A request for another worker gets no answer at all. Before init the number is 0.
    if (workerId !== this.workerId) return
    const snapshot = this.engineSnapshot()
    this.scope.post({ type: 'diagnostic', workerId, jobId, incidentId, snapshot })
  }

  private terminate(): void {
    const { engine } = this
    // Let go before the call: a second terminate finds nothing to end, and a report of a failed
    // one shows the engine as not ready.
    this.engine = null
    try {
      engine?.terminate?.()
    } catch (error) {
      this.reportWorkerError('terminate', error)
    }
  }

  reportWorkerError(stage: WorkerStage, error: unknown): void {
    const message = describeWorkerError(error)
    // The reason has to be settled before failureTrace copies it. A message that tells none leaves
    // the known one in place.
    this.reason = classifyEngineReason(message, this.reason)
    // Anything can be thrown, so name and stack are read only from a real Error and are undefined
    // otherwise.
    const { name, stack } = error instanceof Error ? error : {}
    this.scope.post({
      type: 'error',
      stage,
      message,
      stack: stack ?? null,
      ...(name && { errName: name }),
      ...this.failureTrace(),
    })
  }

  private failureTrace(): FailureTrace {
    const { lastCommand } = this
    // Stays null when no command has run. The flag below is set only if truncateCommand changed
    // the text.
    const full = lastCommand && truncateCommand(lastCommand)
    return {
      diagnostic: this.engineSnapshot(),
      stderrTail: this.errorLines.join('\n') || null,
      lastCommand: lastCommand && summarizeCommand(lastCommand),
      lastCommandFull: full,
      ...(full !== lastCommand && { lastCommandFullTruncated: true }),
    }
  }

  private engineSnapshot(): EngineSnapshot {
    // The engine's own memory comes first, then the one allocated for it. The size is read anew
    // for each snapshot, since a memory can grow.
    const memory = this.engine?.wasmMemory ?? this.heap.memory
    // For a position even the number of moves is taken out here: "position (450 moves)" becomes
    // "position [redacted] ". Moves behind "searchmoves" are hidden further down.
    const command = redactEngineText(summarizeCommand(this.lastCommand ?? ''))
    return {
      commandSeq: this.commandSeq,
      outputSeq: this.outputSeq,
      at: Math.round(performance.now()),
      ...(this.jobId !== null && { jobId: this.jobId }),
      ready: this.engine !== null,
      uciok: this.uciok,
      ...(memory && { memoryBytes: memory.buffer.byteLength }),
      ...(this.nnueBytes !== null && { nnueBytes: this.nnueBytes }),
      command: cutToUtf8Size(
        command.replace(/searchmoves .*/, 'searchmoves [redacted]'),
        SNAPSHOT_COMMAND_BYTES,
      ),
      stdout: this.infoStrings.map(({ text }) => text),
      stderr: this.errorLines
        .slice(-SNAPSHOT_ERROR_LINES)
        .map((line) => cutToUtf8Size(redactEngineText(line), SNAPSHOT_LINE_BYTES)),
      ...this.reason,
      ...this.trace,
    }
  }
}
