import type { Size } from '../imagePixels'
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
   * `content` lists all that `paint` draws by. Without `paint` nothing is on it. The first touch of a canvas takes longer
   * than most drawing, so one that shows nothing is left alone. Answers whether it was touched.
   */
  draw(
    { width, height }: Size,
    content: readonly unknown[],
    paint: ((pen: Pen) => void) | null,
    top = 0,
  ): boolean {
    const key = [width, height, ...content]
    if (key.length === this.key.length && key.every((value, i) => value === this.key[i])) {
      return false
    }
    this.key = key
    const isTouched = paint !== null || this.isPainted
    this.isPainted = paint !== null
    if (isTouched) {
      const { canvas } = this.pen
      // With its size it would lose what it holds, so it gets another one only when it is painted.
      if (canvas.width !== width || canvas.height !== height)
        Object.assign(canvas, { width, height })
      startLayer(this.pen, top)
    }
    paint?.(this.pen)
    return isTouched
  }
}
