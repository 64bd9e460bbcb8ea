/*
 * Decides whether, when and through which player a request for board sounds is heard. A call to
 * `play` waits out the gap since the last start and then offers the files to the native player;
 * names it doesn't take go to the page's output, which is woken, decodes them and starts them
 * together. Both ways draw on the same `SoundFiles` and set the shared `lastStartAt`. Gestures
 * reach the output apart from any request, since they are what may open it. After `dispose` the
 * object stays silent for good.
 */
import { latestOnly } from '@/core/latestOnly'
import type { NativeAudio } from '@/services/platform/adapter'
import { BOARD_SOUNDS, type BoardSound, type OnSoundError, type SoundFailure } from './boardSound'
import { SoundFiles } from './soundFiles'
import { SoundOutput } from './soundOutput'

/** Closer together, sounds blur into noise. */
const MIN_GAP_MS = 100
/** A move that sounds later than this seems to be another one. */
const MAX_DELAY_MS = 1000
/** The ends of presses: what they ask for is on its way then. */
const GESTURES = ['pointerup', 'touchend', 'keydown']

/** Plays a board's sounds, through the shell's player where there is one. The newest request wins. */
export class BoardAudio {
  private readonly files: SoundFiles
  private readonly output: SoundOutput
  /**
   * Holds promises, so that later calls share one `load`. A refusal stays for good, while a file
   * that couldn't be fetched leaves no entry and is offered again later.
   */
  private readonly nativeLoaded = new Map<BoardSound, Promise<boolean>>()
  private readonly reported = new Set<string>()
  private readonly requests = latestOnly()
  private lastStartAt = -Infinity
  private disposed = false

  /** Each kind of failure of a sound reaches `onError` once. */
  constructor(
    urlOf: (name: BoardSound) => string,
    private readonly onError: OnSoundError,
    private readonly native: NativeAudio | null = null,
    private readonly isOn: () => boolean = () => true,
  ) {
    this.files = new SoundFiles(urlOf, this.report)
    this.output = new SoundOutput(this.report)
    // The capture phase still hears a gesture whose event a handler further down stops.
    for (const gesture of GESTURES) document.addEventListener(gesture, this.onGesture, true)
  }

  /** Fetches all sounds, so that the first move sounds at once. */
  load(): void {
    for (const name of BOARD_SOUNDS) {
      void this.files.read(name)
      void this.offerToNative(name)
    }
  }

  /** Several sounds start together. Answers whether anything started. */
  async play(sounds: BoardSound | readonly BoardSound[], volume = 1): Promise<boolean> {
    const names = [sounds].flat()
    if (names.length === 0 || this.disposed || document.hidden) return false
    const isLatest = this.requests.begin()
    // After a start at 5000 ms, a request at 5040 ms waits 60 ms. Before the first start the
    // result is -Infinity, so there is no wait.
    await delay(this.lastStartAt + MIN_GAP_MS - performance.now())
    // Counted from the end of the gap, so that the wait above doesn't use up the time for loading
    // and waking.
    const latest = performance.now() + MAX_DELAY_MS
    const isWanted = () =>
      !this.disposed && !document.hidden && isLatest() && performance.now() <= latest
    if (!isWanted()) return false

    const accepted = await Promise.all(names.map((name) => this.offerToNative(name)))
    const nativeNames = names.filter((_, index) => accepted[index])
    const pageNames = names.filter((_, index) => !accepted[index])
    const playedNatively =
      nativeNames.length > 0 && isWanted() && (await this.playNatively(nativeNames, volume))
    const playedOnPage =
      pageNames.length > 0 && (await this.playOnPage(pageNames, volume, isWanted))
    return playedNatively || playedOnPage
  }

  async resume(isGesture = false): Promise<boolean> {
    return !this.disposed && this.output.resume(isGesture)
  }

  dispose(): void {
    // Set first, so that `report` stays quiet about whatever the steps below break off.
    this.disposed = true
    this.files.dispose()
    for (const gesture of GESTURES) document.removeEventListener(gesture, this.onGesture, true)
    this.output.dispose()
  }

  private async offerToNative(name: BoardSound): Promise<boolean> {
    const { native } = this
    if (!native) return false
    const known = this.nativeLoaded.get(name)
    if (known) return known
    const file = await this.files.read(name)
    if (!file || this.disposed) return false
    // Another call may have stored its answer while this one waited for the file; looking again
    // keeps `load` from running twice.
    const answer = this.nativeLoaded.get(name) ?? native.load(name, file).catch(() => false)
    this.nativeLoaded.set(name, answer)
    return answer
  }

  private async playNatively(names: readonly BoardSound[], volume: number): Promise<boolean> {
    const { native } = this
    if (!native) return false
    // Noted before the player answers, so that a request that comes in meanwhile keeps its
    // distance too.
    this.lastStartAt = performance.now()
    const played = await Promise.all(
      names.map((name) => native.play(name, volume).catch(() => false)),
    )
    return played.includes(true)
  }

  private async playOnPage(
    names: readonly BoardSound[],
    volume: number,
    isWanted: () => boolean,
  ): Promise<boolean> {
    try {
      if (!(await this.resume())) return false
      const decoded = await Promise.all(
        names.map((name) => this.output.decode(name, () => this.files.read(name))),
      )
      const buffers = decoded.filter((buffer) => buffer !== null)
      if (buffers.length === 0 || !isWanted()) return false
      this.output.start(buffers, volume)
      this.lastStartAt = performance.now()
      return true
    } catch (error) {
      // A decoding that was rejected would otherwise stay stored and fail the next request as
      // well.
      this.output.forget(names)
      this.report('play', names, error)
      return false
    }
  }

  private readonly onGesture = () => {
    if (this.isOn()) this.output.noteGesture()
  }

  private readonly report = (
    stage: SoundFailure,
    sounds: readonly BoardSound[],
    error: unknown,
  ) => {
    // Two sounds give a key such as `play move,check`, which counts apart from `play move`.
    const key = `${stage} ${sounds}`
    if (this.disposed || this.reported.has(key)) return
    this.reported.add(key)
    this.onError(stage, sounds, error)
  }
}

function delay(ms: number): Promise<void> | undefined {
  return ms > 0 ? new Promise((resolve) => setTimeout(resolve, ms)) : undefined
}
