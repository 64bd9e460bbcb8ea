import { type Pen, startLayer } from './boardStage'

/** A canvas that is painted anew only when something about it has changed. */
export class CachedLayer {
  private key: readonly unknown[] = []
  private height = 0
  private isPainted = false

  constructor(private readonly pen: Pen) {}

  /** The canvas has lost what it held. */
  invalidate(): void {
    this.key = []
  }

  /**
   * `key` lists all that `paint` draws by. Without `paint` nothing is on it. The first touch of a canvas takes longer
   * than most drawing, so one that shows nothing is left alone. Answers whether it was touched.
   */
  draw(key: readonly unknown[], paint: ((pen: Pen) => void) | null): boolean {
    const { height } = this.pen.canvas
    if (height !== this.height) {
      // With its size it has lost what it held.
      this.isPainted = false
      this.invalidate()
    }
    this.height = height
    if (key.length === this.key.length && key.every((value, i) => value === this.key[i])) {
      return false
    }
    const isTouched = paint !== null || this.isPainted
    if (isTouched) startLayer(this.pen)
    paint?.(this.pen)
    this.isPainted = paint !== null
    this.key = key
    return isTouched
  }
}
