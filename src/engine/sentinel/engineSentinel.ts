import { isFiniteNumber, readWhole } from '@/core/numbers'
import { webglRendererName } from './graphicsRenderer'
import { SentinelStorage } from './sentinelStorage'
import { MIN_HASH_MB, type StepDown, hashCeilingFor, sentinelStepDown } from './stepDown'

const HEARTBEAT_MS = 5000
const SETTLE_MS = 5000
/** A page that lived longer after the setting didn't die of it. */
const STALE_AFTER_MS = 30_000

const PENDING = 'pending'
const INTERRUPTIONS = 'interruptions'
const KILL_MIN = 'kill_min'
const OK_MAX = 'ok_max'
const STRIKES = 'strikes'

export interface MemorySettings {
  hash: number
  threads: number
}

/** The settings that the engine was about to take, and how long the page has lived since. */
export interface ArmedRecord extends MemorySettings {
  wasmType: string | null
  tier: string | null
  armedAt: number
  heartbeatAt: number
  strikes: number
}

interface Vanished {
  survivedMs: number
  pending: ArmedRecord
}

/** What became of the page before this one. */
export type StartupVerdict =
  | { status: 'clean' }
  | ({ status: 'stale' | 'interrupted' } & Vanished)
  | ({
      status: 'kill'
      strikes: number
      prevHash: number
      prevThreads: number
    } & Vanished &
      StepDown)

/**
 * A browser may end the whole page when the engine takes too much memory, and no code hears of it. So a
 * record stands in the tab's storage while the engine applies such a setting. A page that finds it
 * twice in a row was killed.
 */
export class EngineSentinel {
  private record: ArmedRecord | null = null
  private heartbeatTimer: ReturnType<typeof setInterval> | undefined
  private settleTimer: ReturnType<typeof setTimeout> | undefined
  private checked = false
  private attached = false

  constructor(
    /** Outlives the tab: what is known of this device. */
    private readonly device = new SentinelStorage(() => localStorage),
    private readonly tab = new SentinelStorage(() => sessionStorage),
    private readonly navigationType = readNavigationType,
  ) {}

  get armed(): boolean {
    return this.record !== null
  }

  get okMax(): number | null {
    return this.device.readNumber(OK_MAX)
  }

  get killMin(): number | null {
    return this.device.readNumber(KILL_MIN)
  }

  get strikes(): number {
    return this.device.readNumber(STRIKES) ?? 0
  }

  arm(settings: MemorySettings & { wasmType: string | null; tier: string | null }): ArmedRecord {
    const now = Date.now()
    this.record = {
      ...settings,
      armedAt: this.record?.armedAt ?? now,
      heartbeatAt: now,
      strikes: this.strikes,
    }
    this.tab.write(PENDING, JSON.stringify(this.record))
    clearTimeout(this.settleTimer)
    this.heartbeatTimer ??= setInterval(() => this.heartbeat(), HEARTBEAT_MS)
    return this.record
  }

  heartbeat(): void {
    if (!this.record) return
    this.record.heartbeatAt = Date.now()
    this.tab.write(PENDING, JSON.stringify(this.record))
  }

  /** The engine answered after it took the settings; a page that is killed for them dies soon after. */
  onReadyOk(): void {
    if (!this.record) return
    clearTimeout(this.settleTimer)
    this.settleTimer = setTimeout(() => this.confirmSurvived(), SETTLE_MS)
  }

  confirmSurvived(): number | null {
    if (!this.record) return null
    const { hash } = this.record
    if (hash > (this.okMax ?? 0)) this.device.write(OK_MAX, hash)
    this.disarm('survived')
    return hash
  }

  /** Answers the reason when there was something to disarm. */
  disarm(reason: string): string | null {
    this.tab.remove(INTERRUPTIONS)
    this.clearTimers()
    if (!this.record) return null
    this.record = null
    this.tab.remove(PENDING)
    return reason
  }

  /** Judges the page before this one, once. */
  checkStartup(current: MemorySettings): StartupVerdict {
    if (this.checked) return { status: 'clean' }
    this.checked = true
    if (['reload', 'back_forward'].includes(this.navigationType())) {
      this.tab.remove(PENDING)
      this.tab.remove(INTERRUPTIONS)
      return { status: 'clean' }
    }
    const pending = this.readPending()
    if (!pending) return { status: 'clean' }

    this.tab.remove(PENDING)
    this.record = null
    const survivedMs = Math.max(0, (pending.heartbeatAt || pending.armedAt) - pending.armedAt)
    if (survivedMs > STALE_AFTER_MS) {
      this.tab.remove(INTERRUPTIONS)
      return { status: 'stale', survivedMs, pending }
    }
    const interruptions = this.tab.readNumber(INTERRUPTIONS) ?? 0
    this.tab.write(INTERRUPTIONS, interruptions + 1)
    if (interruptions === 0) return { status: 'interrupted', survivedMs, pending }
    return this.judgeKill({ survivedMs, pending }, current)
  }

  private judgeKill(vanished: Vanished, current: MemorySettings): StartupVerdict {
    const { pending } = vanished
    const prevHash = pending.hash || readWhole(current.hash) || MIN_HASH_MB
    const prevThreads = pending.threads || readWhole(current.threads) || 1
    const strikes = this.strikes + 1
    this.tab.remove(INTERRUPTIONS)
    this.device.write(STRIKES, strikes)
    if (prevHash < (this.killMin ?? Infinity)) this.device.write(KILL_MIN, prevHash)
    return {
      status: 'kill',
      ...vanished,
      strikes,
      prevHash,
      prevThreads,
      ...sentinelStepDown(prevHash, prevThreads),
    }
  }

  /** Megabytes; Infinity while no page was killed. */
  hashCeiling(): number {
    return hashCeilingFor(this.killMin)
  }

  readPending(): ArmedRecord | null {
    const text = this.tab.read(PENDING)
    if (text === null) return null
    try {
      return toArmedRecord(JSON.parse(text))
    } catch {
      this.tab.remove(PENDING)
      return null
    }
  }

  /** What a report of a killed page says about the device. */
  environmentContext() {
    return {
      screenW: screen.width,
      screenH: screen.height,
      dpr: window.devicePixelRatio || 1,
      gpu: webglRendererName(),
    }
  }

  /** A page that is hidden or left may be ended for other reasons. */
  attachLifecycle(): void {
    if (this.attached) return
    this.attached = true
    window.addEventListener('beforeunload', this.onPageLeft)
    window.addEventListener('pagehide', this.onPageLeft)
    document.addEventListener('visibilitychange', this.onVisibilityChange)
  }

  detachLifecycle(): void {
    this.attached = false
    window.removeEventListener('beforeunload', this.onPageLeft)
    window.removeEventListener('pagehide', this.onPageLeft)
    document.removeEventListener('visibilitychange', this.onVisibilityChange)
  }

  dispose(): void {
    this.clearTimers()
    this.detachLifecycle()
  }

  private readonly onPageLeft = ({ type }: Event) => this.disarm(type)

  private readonly onVisibilityChange = () => {
    if (document.visibilityState === 'hidden') this.disarm('hidden')
    else this.heartbeat()
  }

  private clearTimers(): void {
    clearTimeout(this.settleTimer)
    clearInterval(this.heartbeatTimer)
    this.heartbeatTimer = undefined
  }
}

function readNavigationType(): string {
  const [entry] = performance.getEntriesByType('navigation')
  // Older browsers have neither entry nor class.
  return entry && 'type' in entry ? String(entry.type) : 'navigate'
}

function toArmedRecord(stored: unknown): ArmedRecord | null {
  if (typeof stored !== 'object' || stored === null) return null
  const field = (name: string): unknown => Reflect.get(stored, name)
  const text = (name: string) => {
    const value = field(name)
    return typeof value === 'string' ? value : null
  }
  const armedAt = field('armedAt')
  if (!isFiniteNumber(armedAt)) return null
  return {
    hash: readWhole(field('hash')),
    threads: readWhole(field('threads')),
    wasmType: text('wasmType'),
    tier: text('tier'),
    armedAt,
    heartbeatAt: readWhole(field('heartbeatAt')),
    strikes: readWhole(field('strikes')),
  }
}

export const engineSentinel = new EngineSentinel()
