import type { Point } from '@/core/types'
import type { TraySlot } from '../editing/trayLayout'
import type { CanvasSpot } from './canvasSpot'

export type DragSource =
  | { kind: 'board'; from: Point; piece: number }
  | { kind: 'tray'; slot: TraySlot; piece: number }

/** A piece under the pointer. */
export interface PieceDrag {
  source: DragSource
  spot: CanvasSpot
}

type PointerPlace = Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY'>

const MIN_MOVE = 6

/** Tells a drag from a tap: it begins once the pointer has left the place where it went down. */
export class DragGesture {
  drag: PieceDrag | null = null
  private down: (PointerPlace & { source: DragSource | null }) | null = null

  /** A further finger changes nothing about a piece that is already under one. */
  start({ pointerId, clientX, clientY }: PointerPlace, source: DragSource | null): void {
    if (this.drag) return
    this.down = { pointerId, clientX, clientY, source }
  }

  /** Answers the drag that the pointer carries on or begins. */
  move(pointer: PointerPlace, spot: CanvasSpot): PieceDrag | null {
    const { down } = this
    if (down?.pointerId !== pointer.pointerId || !down.source) return null
    const isFar =
      Math.abs(pointer.clientX - down.clientX) >= MIN_MOVE ||
      Math.abs(pointer.clientY - down.clientY) >= MIN_MOVE
    if (!this.drag && !isFar) return null
    this.drag = { source: down.source, spot }
    return this.drag
  }

  /** Answers the drag that ends with this pointer. */
  end({ pointerId }: Pick<PointerEvent, 'pointerId'>): PieceDrag | null {
    if (this.down?.pointerId !== pointerId) return null
    const { drag } = this
    this.down = null
    this.drag = null
    return drag
  }
}
