import type { BoardSound, OnSoundError } from './boardSound'

declare global {
  interface Window {
    /** Safari before 14.1. */
    webkitAudioContext?: typeof AudioContext
  }
}

const STALL_MS = 12_000
const MAX_STALL_MS = 60_000

/** When an output's playback time was last seen to move. */
interface OutputClock {
  context: AudioContext
  time: number
  at: number
}

/**
 * The page's sound output. Browsers keep it silent until the user's first gesture, and some let it stop for good while
 * it claims to run; then the next gesture replaces it.
 */
export class SoundOutput {
  private context: AudioContext | null = null
  private resuming: Promise<boolean> | null = null
  private clock: OutputClock | null = null
  private stallRebuilds = 0
  private readonly decoded = new Map<BoardSound, Promise<AudioBuffer | null>>()

  constructor(private readonly onError: OnSoundError) {}

  /** Answers whether the output runs. Only a gesture may wake it in every browser. */
  resume(isGesture = false): Promise<boolean> {
    if (this.resuming && !isGesture) return this.resuming
    const task = this.wake(isGesture)
      .catch((error: unknown) => {
        this.onError('resume', [], error)
        return false
      })
      .finally(() => {
        if (this.resuming === task) this.resuming = null
      })
    this.resuming = task
    return task
  }

  /** Decodes once; `readFile` is asked only when that is still to be done. */
  decode(
    name: BoardSound,
    readFile: () => Promise<ArrayBuffer | null>,
  ): Promise<AudioBuffer | null> {
    const known = this.decoded.get(name)
    if (known) return known
    const buffer = this.decodeFile(readFile).then((result) => {
      if (!result) this.forget([name])
      return result
    })
    this.decoded.set(name, buffer)
    return buffer
  }

  forget(names: readonly BoardSound[]): void {
    for (const name of names) this.decoded.delete(name)
  }

  /** Starts all sounds in the same moment. */
  start(buffers: readonly AudioBuffer[], volume: number): void {
    const { context } = this
    if (!context) return
    const when = context.currentTime
    for (const buffer of buffers) {
      const source = context.createBufferSource()
      source.buffer = buffer
      const gain = context.createGain()
      gain.gain.value = volume
      source.connect(gain)
      gain.connect(context.destination)
      source.addEventListener('ended', () => {
        source.disconnect()
        gain.disconnect()
      })
      source.start(when)
    }
  }

  close(): void {
    // One that is closed already needs nothing more.
    this.context?.close().catch(() => {})
    this.context = null
    this.clock = null
    this.decoded.clear()
  }

  private async wake(isGesture: boolean): Promise<boolean> {
    if (isGesture && this.hasStalled()) {
      this.close()
      this.stallRebuilds++
    }
    if (!this.context || this.context.state === 'closed') this.context = createContext()
    if (!this.context) return false
    if (this.context.state !== 'running') await this.context.resume()
    return true
  }

  private hasStalled(): boolean {
    const { context, clock } = this
    if (context?.state !== 'running') return false
    const time = context.currentTime
    const now = performance.now()
    if (clock?.context !== context) {
      this.clock = { context, time, at: now }
      return false
    }
    if (clock.time !== time) {
      this.clock = { context, time, at: now }
      this.stallRebuilds = 0
      return false
    }
    return now - clock.at >= Math.min(STALL_MS * 2 ** this.stallRebuilds, MAX_STALL_MS)
  }

  private async decodeFile(
    readFile: () => Promise<ArrayBuffer | null>,
  ): Promise<AudioBuffer | null> {
    const file = await readFile()
    const { context } = this
    if (!file || !context) return null
    return new Promise((resolve, reject) => {
      // Decoding empties its input. Older Safari answers through the callbacks only.
      context.decodeAudioData(file.slice(0), resolve, reject)?.catch(reject)
    })
  }
}

function createContext(): AudioContext | null {
  const Context = window.AudioContext ?? window.webkitAudioContext
  return Context ? new Context() : null
}
