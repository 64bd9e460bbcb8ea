import { readWhole } from '@/core/numbers'
import type { EngineErrorRecord } from '../output/engineErrors'
import type { MemoryOption } from '../output/memoryClamp'
import type { OptionValue, UciOptionDecl } from '../output/uciOptions'
import type {
  EngineInit,
  ErrorMessage,
  MessageFromWorker,
  MessageToWorker,
  ReadyMessage,
} from '../worker/messages'
import type { EngineFailure } from './engineFailure'

const READY_TIMEOUT_MS = 25_000
const MAX_HELD_COMMANDS = 256
const DEFAULT_HASH_MB = 128
const DEFAULT_THREADS = 1
/** What browsers say where a worker misses a script or another file. */
const LOST_FILE = /^NetworkError|^TypeError: (Failed to fetch|Load failed|NetworkError)/

export type EngineOptions = Readonly<Record<string, OptionValue>>

/** Who asked the engine whether it is there. */
export type ReadyOkOwner = 'sentinel' | 'poke'

export interface SessionListener {
  onMessage: (message: MessageFromWorker) => void
  onFailure: (failure: EngineFailure) => void
}

/** One engine worker, from its creation to its end. Whatever it says after that reaches nobody. */
export class WorkerSession {
  /** "starting": commands wait. "running": they are sent. "ready": the engine has introduced itself. */
  state: 'starting' | 'running' | 'ready' | 'ended' = 'starting'
  /** Milliseconds since the page began. */
  runningSince = 0
  canDiagnose = false
  memory: ReadyMessage['memory'] = null
  /** The last command that the engine gave up over, should it exit now. */
  criticalError: EngineErrorRecord | null = null
  /** Options that the engine has declared since its start. */
  readonly declared: UciOptionDecl[] = []
  readonly heldBack: string[] = []
  /** Who gets the next answers to "isready", in their order. */
  readonly readyOkOwners: ReadyOkOwner[] = []
  readonly requested: Record<MemoryOption, number>
  /** What was sent, or what the engine had to do with; null until then. */
  readonly effective: Record<MemoryOption, number | null> = { Hash: null, Threads: null }

  /** The most that a search has had: an engine's memory never shrinks. */
  private usedHash = 0
  private readyTimer: ReturnType<typeof setTimeout> | undefined

  constructor(
    readonly id: number,
    readonly worker: Worker,
    options: EngineOptions,
    private readonly listener: SessionListener,
  ) {
    this.requested = {
      Hash: readWhole(options.Hash) || DEFAULT_HASH_MB,
      Threads: readWhole(options.Threads) || DEFAULT_THREADS,
    }
    worker.addEventListener('message', ({ data }: MessageEvent<MessageFromWorker>) => {
      if (!this.hasEnded && data) listener.onMessage(data)
    })
    worker.addEventListener('error', (event) => {
      event.preventDefault()
      this.fail(describeScriptError(event))
    })
    worker.addEventListener('messageerror', () => {
      this.fail({ text: 'engine worker message could not be deserialized' })
    })
  }

  get hasEnded(): boolean {
    return this.state === 'ended'
  }

  get isRunning(): boolean {
    return this.state === 'running' || this.state === 'ready'
  }

  /** The engine was given less since it searched last. Only a new worker gives the rest back. */
  get holdsSpareMemory(): boolean {
    return this.usedHash > (this.effective.Hash ?? Infinity)
  }

  noteSearch(): void {
    this.usedHash = Math.max(this.usedHash, this.effective.Hash ?? 0)
  }

  /** The engine had to do with less than it was told. */
  noteClamp(option: MemoryOption, actual: number): void {
    this.effective[option] = actual
    if (option === 'Hash') this.usedHash = Math.min(this.usedHash, actual)
  }

  start(payload: EngineInit): void {
    this.post({ type: 'init', payload }, [payload.nnue.buffer])
    const text = `engine did not become ready within ${READY_TIMEOUT_MS}ms`
    this.readyTimer = setTimeout(() => this.fail({ text, isTimeout: true }), READY_TIMEOUT_MS)
  }

  /** The worker takes commands from now on. */
  noteRunning({ capabilities, memory }: ReadyMessage): void {
    this.state = 'running'
    this.runningSince = performance.now()
    this.canDiagnose = capabilities.diagnose
    this.memory = memory
  }

  /** The engine has introduced itself. */
  noteReady(): void {
    clearTimeout(this.readyTimer)
    this.state = 'ready'
  }

  /** Keeps a command until the worker takes it. */
  hold(command: string): void {
    if (this.heldBack.length < MAX_HELD_COMMANDS) this.heldBack.push(command)
    else console.warn(`Engine command queue is full, dropping: ${command}`)
  }

  command(command: string, jobId?: number): void {
    this.post({ type: 'command', command, ...(jobId !== undefined && { jobId }) })
  }

  end(): void {
    if (this.hasEnded) return
    this.state = 'ended'
    clearTimeout(this.readyTimer)
    try {
      this.worker.terminate()
    } catch (error) {
      console.warn('Engine worker terminate failed.', error)
    }
  }

  private post(message: MessageToWorker, moved: Transferable[] = []): void {
    try {
      this.worker.postMessage(message, moved)
    } catch (error) {
      console.error('Failed to post command to engine worker', error)
    }
  }

  private fail(failure: EngineFailure): void {
    if (!this.hasEnded) this.listener.onFailure(failure)
  }
}

function describeScriptError({
  message,
  filename,
  lineno,
  colno,
  error,
}: ErrorEvent): EngineFailure {
  const place = filename && `engine worker error in ${filename}`
  return {
    text: message || place || 'engine worker script failed to load',
    isFileLost: !message && !place,
    ...(error instanceof Error && { errName: error.name, stack: error.stack }),
    ...(lineno && { line: `${lineno}:${colno}` }),
  }
}

/** What the worker said of its own failure. */
export function failureOfMessage(message: ErrorMessage): EngineFailure {
  const { stage, message: text, stack, errName } = message
  const isFileLost = LOST_FILE.test(`${errName}: ${text}`)
  return { text, stage, stack, errName, isFileLost, trace: message }
}
