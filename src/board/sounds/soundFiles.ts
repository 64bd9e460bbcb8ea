import type { BoardSound, OnSoundError } from './boardSound'

/** Fetches each sound once, and again when it is asked for after a failure. */
export class SoundFiles {
  private readonly files = new Map<BoardSound, Promise<ArrayBuffer | null>>()
  private readonly attempts = new Map<BoardSound, number>()
  private readonly controller = new AbortController()

  constructor(
    private readonly urlOf: (name: BoardSound) => string,
    private readonly onError: OnSoundError,
  ) {}

  /** Null when the file can't be had now. */
  read(name: BoardSound): Promise<ArrayBuffer | null> {
    const known = this.files.get(name)
    if (known) return known
    const file = this.load(name)
    this.files.set(name, file)
    return file
  }

  dispose(): void {
    this.controller.abort()
  }

  private async load(name: BoardSound): Promise<ArrayBuffer | null> {
    const attempt = (this.attempts.get(name) ?? 0) + 1
    this.attempts.set(name, attempt)
    const { signal } = this.controller
    try {
      const response = await fetch(this.urlOf(name), { signal, priority: 'low' })
      // A shell that serves files without HTTP answers with status 0.
      if (!response.ok && response.status !== 0) throw new Error(`HTTP ${response.status}`)
      return await response.arrayBuffer()
    } catch (error) {
      this.files.delete(name)
      // A page that is just opening or lies in the background loses a request now and then.
      const isWorthTelling = attempt > 1 && !document.hidden && !signal.aborted
      if (isWorthTelling) this.onError('load', [name], error)
      return null
    }
  }
}
