import { type Pen, startLayer } from './boardStage'

/** A canvas that is painted anew only when something about it has changed. */
export class CachedLayer {
  private key: readonly unknown[] = []

  constructor(private readonly pen: Pen) {}

  /** The canvas has lost what it held. */
  invalidate(): void {
    this.key = []
  }

  /** `key` lists all that `paint` draws by; a canvas that changes its size is empty again. */
  draw(key: readonly unknown[], paint: (pen: Pen) => void): void {
    const next = [...key, this.pen.canvas.height]
    if (next.every((value, i) => value === this.key[i])) return
    startLayer(this.pen)
    paint(this.pen)
    this.key = next
  }
}
