/** Draws only while something moves: each frame says whether another one is needed. */
export class FrameLoop {
  private pending: number | null = null
  private disposed = false

  constructor(private readonly drawFrame: (time: number) => boolean) {}

  get isPending(): boolean {
    return this.pending !== null
  }

  request(): void {
    if (this.disposed || this.pending !== null) return
    this.pending = requestAnimationFrame((time) => {
      this.pending = null
      if (this.drawFrame(time)) this.request()
    })
  }

  dispose(): void {
    this.disposed = true
    if (this.pending !== null) cancelAnimationFrame(this.pending)
    this.pending = null
  }
}
