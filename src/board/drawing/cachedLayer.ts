import { type Pen, startLayer } from './boardStage'

/** A canvas that is painted anew only when something about it has changed. */
export class CachedLayer {
  private key: readonly unknown[] = []
  private isPainted = false

  constructor(private readonly pen: Pen) {}

  /** The canvas has lost what it held. */
  invalidate(): void {
    this.key = []
  }

  /**
   * `key` lists all that `paint` draws by; a canvas that changes its size is empty again. Without
   * `paint` nothing is on it. The first touch of a canvas takes longer than most drawing, so one that
   * has never shown anything is left alone.
   */
  draw(key: readonly unknown[], paint: ((pen: Pen) => void) | null): void {
    const next = [...key, this.pen.canvas.height]
    if (next.every((value, i) => value === this.key[i])) return
    if (paint || this.isPainted) startLayer(this.pen)
    paint?.(this.pen)
    this.isPainted = paint !== null
    this.key = next
  }
}
