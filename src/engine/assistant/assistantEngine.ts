import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { hasSharedMemory, hasSimd } from '../builds/platformProbes'
import type { MessageFromWorker, MessageToWorker } from '../worker/messages'
import { type AssistantSettings, readAssistantSettings } from './assistantSettings'

const START_TIMEOUT_MS = 25_000
const RESTART_DELAY_MS = 1000
/** The engine ends by its own move time first: a single-threaded one doesn't hear "stop". */
const GRACE_MS = 1500
const STOP_TIMEOUT_MS = 3000
const MAX_INFO_LENGTH = 2048
/** Commands outside a search belong to no request of the assistant. */
const NO_JOB = 0

const RESTARTING = '本地引擎正在自动重新启动'
const RECONNECTING = '本地引擎正在自动重新连接'
const NO_WEIGHTS = '内置引擎资源读取失败'

/** What the assistant app puts on the page's global object. Older versions lack some of it. */
interface AssistantHost {
  ready?(build: string): void
  info?(token: number, line: string): void
  move?(token: number, bestmove: string): void
  state?(message: string): void
}

/** Any token names a search, 0 included. */
interface Search {
  fen: string
  token: number
}

type Timer = ReturnType<typeof setTimeout>

/**
 * Answers the assistant's requests with one engine, which it keeps alive by itself. There is at most
 * one search whose move is still to come. A newer one waits for it; only the newest is answered.
 */
export class AssistantEngine {
  private worker: Worker | null = null
  private build = ''
  private isReady = false
  /** For good after the first failure: threads are what fails most. */
  private isSingleThreaded = false
  private readonly sentOptions = new Map<string, string>()
  /** The search that the assistant waits for. */
  private current: Search | null = null
  /** The search for which the engine still owes a move, wanted or not. */
  private owed: Search | null = null
  private queued: Search | null = null
  private startTimer?: Timer
  private restartTimer?: Timer
  private overtimeTimer?: Timer
  private stopTimer?: Timer

  constructor(private readonly createWorker: () => Worker) {}

  start(): void {
    const isMulti = !this.isSingleThreaded && self.crossOriginIsolated && hasSharedMemory()
    this.isSingleThreaded = !isMulti
    this.build = `${isMulti ? 'multi' : 'single'}${hasSimd() ? '_simd' : ''}`
    this.sentOptions.clear()

    const worker = this.createWorker()
    this.worker = worker
    worker.addEventListener('message', ({ data }: MessageEvent<MessageFromWorker>) => {
      if (worker === this.worker) this.receive(data)
    })
    worker.addEventListener('error', () => {
      if (worker === this.worker) this.fail(RESTARTING)
    })
    this.startTimer = setTimeout(() => this.fail(RESTARTING), START_TIMEOUT_MS)
    void this.loadEngine(worker, isMulti)
  }

  private async loadEngine(worker: Worker, isMulti: boolean): Promise<void> {
    const folder = window.location.origin + ENGINE_BASE_PATH
    const nnue = await fetchBytes(`${folder}/data/pikafish.data`)
    if (worker !== this.worker) return
    if (!nnue) {
      this.fail(NO_WEIGHTS)
      return
    }
    const variantBase = `${folder}/${this.build}/`
    const message: MessageToWorker = {
      type: 'init',
      payload: {
        workerId: 1,
        wasmType: this.build,
        isMulti,
        glueUrl: `${variantBase}pikafish.js`,
        variantBase,
        nnue,
      },
    }
    worker.postMessage(message, [nnue.buffer])
  }

  search(fen: string, token: number): void {
    if (!this.isReady) return
    clearTimeout(this.overtimeTimer)
    this.current = null
    if (this.owed) {
      this.queued = { fen, token }
      this.stopSearch()
    } else {
      this.begin({ fen, token })
    }
  }

  stop(): void {
    clearTimeout(this.overtimeTimer)
    this.current = null
    this.queued = null
    if (this.owed) this.stopSearch()
    else this.send('stop')
  }

  private begin(search: Search): void {
    const { movetimeMs, depth } = this.sendOptions()
    this.current = search
    this.owed = search
    this.send(`position fen ${search.fen}`, search.token)
    this.send(`go movetime ${movetimeMs} depth ${depth}`, search.token)
    this.overtimeTimer = setTimeout(() => this.stopSearch(), movetimeMs + GRACE_MS)
  }

  /** An engine that doesn't answer in time is replaced. */
  private stopSearch(): void {
    this.send('stop')
    this.stopTimer ??= setTimeout(() => this.fail(RECONNECTING), STOP_TIMEOUT_MS)
  }

  private receive(message: MessageFromWorker): void {
    if (message.type === 'ready') this.send('uci')
    else if (message.type === 'stdout') this.readLine(message.line, message.jobId)
    else if (message.type === 'error' || message.type === 'exit') this.fail(RESTARTING)
  }

  private readLine(line: string, job: number | null): void {
    if (line === 'uciok') {
      this.sendOptions()
      this.send('isready')
    } else if (line === 'readyok') {
      clearTimeout(this.startTimer)
      this.isReady = true
      host()?.ready?.(this.build)
    } else if (line.startsWith('bestmove ') && job === this.owed?.token) {
      this.endSearch(line.split(' ')[1] ?? '')
    } else if (line.startsWith('info ') && this.current && job === this.current.token) {
      host()?.info?.(this.current.token, line.slice(0, MAX_INFO_LENGTH))
    }
  }

  private endSearch(bestmove: string): void {
    const { owed, current, queued } = this
    this.forgetSearches()
    if (queued) this.begin(queued)
    else if (current && current === owed) host()?.move?.(current.token, bestmove)
  }

  private forgetSearches(): void {
    clearTimeout(this.overtimeTimer)
    clearTimeout(this.stopTimer)
    this.stopTimer = undefined
    this.current = null
    this.owed = null
    this.queued = null
  }

  private fail(message: string): void {
    clearTimeout(this.startTimer)
    clearTimeout(this.restartTimer)
    this.forgetSearches()
    this.isReady = false
    this.isSingleThreaded = true
    this.worker?.terminate()
    this.worker = null
    host()?.state?.(message)
    this.restartTimer = setTimeout(() => this.start(), RESTART_DELAY_MS)
  }

  private sendOptions(): AssistantSettings {
    const settings = readAssistantSettings(this.isSingleThreaded)
    for (const [name, value] of settings.options) {
      if (this.sentOptions.get(name) === value) continue
      this.sentOptions.set(name, value)
      this.send(`setoption name ${name} value ${value}`)
    }
    return settings
  }

  private send(command: string, jobId = NO_JOB): void {
    const message: MessageToWorker = { type: 'command', command, jobId }
    this.worker?.postMessage(message)
  }
}

function host(): AssistantHost | undefined {
  return Reflect.get(window, 'ChessLocal')
}

/** null when they can't be had. */
async function fetchBytes(url: string): Promise<Uint8Array<ArrayBuffer> | null> {
  try {
    const reply = await fetch(url)
    return reply.ok ? new Uint8Array(await reply.arrayBuffer()) : null
  } catch {
    return null
  }
}
