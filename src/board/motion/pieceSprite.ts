import type { Point } from '@/core/types'
import type { Spot } from '../squares'
import { easeOutQuadratic } from './easing'

const FLIP_MS = 220
const FRAME_MS = 1000 / 60

/** One piece as it is shown. Changes of the position only give it a target; `update` takes it there. */
export class PieceSprite {
  /** The square it belongs to: its target, from the moment it has one. */
  logicPos: Point
  /** Where it stands, or where its movement began. */
  position: Point
  target: Point | null = null
  /** Share of the time that a movement takes. */
  animationProgress = 1
  captured = false
  /** On its way to the tray. */
  removing = false
  /** Ends of a flight between tray and board. */
  trayFrom: Spot | null = null
  trayTo: Spot | null = null
  /** The code shown before the piece turned over. */
  flipFrom: number | null = null
  /** Null before the first frame of a movement. */
  private lastFrameTime: number | null = null
  /** Null while the turn waits for the movement to end. */
  private flipAt: number | null = null

  constructor(
    square: Point,
    public piece: number,
  ) {
    this.logicPos = square
    this.position = square
  }

  get isInAnimation(): boolean {
    return this.target !== null
  }

  /** Share of the way, which a movement covers fast at first and then ever slower. */
  get travelled(): number {
    return easeOutQuadratic(this.animationProgress)
  }

  /** Sets out from wherever the piece is now. */
  setTarget(square: Point): void {
    this.position = this.getPiecePos()
    this.trayFrom = null
    this.trayTo = null
    this.logicPos = square
    this.target = square
    this.animationProgress = 0
    this.lastFrameTime = null
  }

  /** Turns the piece over once it stands. */
  setFlip(piece: number): void {
    this.flipFrom = this.piece
    this.piece = piece
    this.flipAt = null
  }

  getPiecePos(): Point {
    if (!this.target) return this.position
    const [x, y] = this.position
    const [targetX, targetY] = this.target
    return [x + (targetX - x) * this.travelled, y + (targetY - y) * this.travelled]
  }

  /** Null for a piece that never turned over. */
  flipProgress(time: number): number | null {
    if (this.flipFrom === null) return null
    return this.flipAt === null ? 0 : Math.min(1, Math.max(0, time - this.flipAt) / FLIP_MS)
  }

  isFlipping(time: number): boolean {
    const progress = this.flipProgress(time)
    return progress !== null && progress < 1
  }

  /** `duration` is the time of a whole movement in seconds; at 0 pieces jump. */
  update(duration: number, time: number): void {
    if (this.target) this.travel(this.target, duration, time)
    if (this.flipFrom !== null && this.flipAt === null && !this.target) this.flipAt = time
  }

  /** The page may have been busy since the piece set out: the first frame still shows the start of its way. */
  private travel(target: Point, duration: number, time: number): void {
    const elapsed = this.lastFrameTime === null ? FRAME_MS : Math.max(0, time - this.lastFrameTime)
    // A frame from the past takes nothing back, else the next one would count its time again.
    this.lastFrameTime = Math.max(time, this.lastFrameTime ?? time)
    this.animationProgress = duration > 0 ? this.animationProgress + elapsed / 1000 / duration : 1
    if (this.animationProgress < 1) return

    this.animationProgress = 1
    this.position = target
    this.target = null
    this.trayFrom = null
    this.trayTo = null
  }
}
