/** Draws only while something moves: each frame says whether another one is needed. */
export class FrameLoop {
  private pending: number | null = null
  private disposed = false
  private readonly waiting: (() => void)[] = []

  constructor(private readonly drawFrame: (time: number) => boolean) {}

  get isPending(): boolean {
    return this.pending !== null
  }

  /** Resolves once the last frame is on the screen. */
  ended(): Promise<void> {
    return new Promise((resolve) => {
      if (this.isPending) this.waiting.push(resolve)
      else resolve()
    })
  }

  request(): void {
    if (this.disposed || this.pending !== null) return
    this.pending = requestAnimationFrame((time) => {
      this.pending = null
      if (this.drawFrame(time)) this.request()
      else if (this.waiting.length > 0) setTimeout(() => this.tellEnd())
    })
  }

  dispose(): void {
    this.disposed = true
    if (this.pending !== null) cancelAnimationFrame(this.pending)
    this.pending = null
    this.tellEnd()
  }

  private tellEnd(): void {
    for (const resolve of this.waiting.splice(0)) resolve()
  }
}
