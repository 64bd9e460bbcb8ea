import type { BoardSound, OnSoundError } from './boardSound'

declare global {
  interface Window {
    /** Safari before 14.1. */
    webkitAudioContext?: typeof AudioContext
  }
}

/**
 * From a gesture to the output that it allows, which keeps the page busy for a moment: whatever the gesture asked for
 * is on the screen by then. Safari forgets the gesture after a second.
 */
const OPENING_MS = 800
/** From a gesture to the output where a sound is wanted at once. Only a timer carries the gesture on that far. */
const ANSWER_MS = 50
/** From the last sound to the rest. An output that runs takes its share of the processor, also while it is silent. */
const REST_MS = 15_000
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
  private openingTimer: ReturnType<typeof setTimeout> | undefined
  private restTimer: ReturnType<typeof setTimeout> | undefined
  /** Null while the output is wanted. */
  private rest: { since: number; hadStalled: boolean } | null = null
  private isDisposed = false
  private readonly decoded = new Map<BoardSound, Promise<AudioBuffer | null>>()

  constructor(private readonly onError: OnSoundError) {}

  /** Only a gesture may open the output in every browser. One that rests well is left to its next sound. */
  noteGesture(): void {
    clearTimeout(this.openingTimer)
    if (!this.isOpen()) {
      this.openingTimer = setTimeout(() => void this.resume(true, true), OPENING_MS)
    } else if (!this.rest || this.rest.hadStalled) {
      void this.resume(true)
    }
  }

  /** Answers whether the output runs. `isAnswered`: the page already shows what the gesture asked for. */
  resume(isGesture = false, isAnswered = false): Promise<boolean> {
    if (this.resuming && !isGesture) return this.resuming
    const task = this.wake(isGesture, isAnswered)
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

  dispose(): void {
    this.isDisposed = true
    clearTimeout(this.openingTimer)
    clearTimeout(this.restTimer)
    this.close()
  }

  private close(): void {
    // One that is closed already needs nothing more.
    this.context?.close().catch(() => {})
    this.context = null
    this.clock = null
    this.rest = null
    this.decoded.clear()
  }

  private async wake(isGesture: boolean, isAnswered: boolean): Promise<boolean> {
    if (isGesture && (this.rest?.hadStalled ?? this.hasStalled())) {
      this.close()
      this.stallRebuilds++
    }
    const isNew = !this.isOpen()
    if (isNew) {
      // A timer set by a timer carries no gesture on.
      if (!isAnswered) await new Promise((resolve) => setTimeout(resolve, ANSWER_MS))
      if (!this.isOpen()) this.context = this.isDisposed ? null : createContext()
    }
    if (!this.context) return false
    const isResting = this.endRest()
    if (isResting || this.context.state !== 'running') await this.context.resume()
    if (!isGesture || isNew || isResting) this.restLater()
    return true
  }

  private isOpen(): boolean {
    return this.context !== null && this.context.state !== 'closed'
  }

  private restLater(): void {
    clearTimeout(this.restTimer)
    if (this.isDisposed) return
    this.restTimer = setTimeout(() => {
      this.rest = { since: performance.now(), hadStalled: this.hasStalled() }
      // One that was closed meanwhile rests anyway.
      this.context?.suspend().catch(() => {})
    }, REST_MS)
  }

  /** Answers whether there was one. */
  private endRest(): boolean {
    const { rest, clock } = this
    this.rest = null
    if (rest && clock) clock.at += performance.now() - rest.since
    return rest !== null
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
