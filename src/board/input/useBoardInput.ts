import { onScopeDispose } from 'vue'
import { canvasSpot, type CanvasSpot } from './canvasSpot'
import { LongPress } from './longPress'
import { DragGesture, type DragSource, type PieceDrag } from './pieceDrag'

/** Viewport coordinates of a menu. */
export interface MenuPlace {
  clientX: number
  clientY: number
}

/** What the board makes of the pointer. Spots are in reference pixels. */
export interface BoardGestures {
  isEditing(): boolean
  /** Of the surface, in reference pixels. */
  imageHeight(): number
  tap(spot: CanvasSpot): void
  /** What a drag from here takes along. */
  pickUp(spot: CanvasSpot): DragSource | null
  drop(drag: PieceDrag, spot: CanvasSpot): void
  /** Null once the mouse has left; fingers never hover. */
  hover(spot: CanvasSpot | null): void
  rightClick(spot: CanvasSpot): void
  /** Answers false when there is no menu now. */
  openMenu(place: MenuPlace): boolean
  /** A dragged piece has moved or is back on its square. */
  redraw(): void
}

/** Turns the events of the element that takes all input into the board's gestures. */
export function useBoardInput(surface: () => HTMLElement | null, gestures: BoardGestures) {
  const dragging = new DragGesture()
  const longPress = new LongPress((place) => {
    if (!gestures.openMenu(place)) return false
    suppressNextClick = true
    return true
  })
  /** The browser sends a click after a drag and after a long press, too. */
  let suppressNextClick = false

  function spotOf(event: MouseEvent): CanvasSpot | null {
    const element = surface()
    return element && canvasSpot(event, element, gestures.imageHeight())
  }

  function onClick(event: MouseEvent): void {
    const spot = spotOf(event)
    if (!suppressNextClick && spot) gestures.tap(spot)
    suppressNextClick = false
  }

  function onPointerdown(event: PointerEvent): void {
    suppressNextClick = false
    longPress.start(event)
    if (!gestures.isEditing() || event.button > 0) return
    const spot = spotOf(event)
    if (spot) dragging.start(event, gestures.pickUp(spot))
  }

  function onPointermove(event: PointerEvent): void {
    longPress.move(event)
    const spot = gestures.isEditing() ? spotOf(event) : null
    if (!spot) return
    const wasDragging = dragging.drag !== null
    if (dragging.move(event, spot)) {
      if (!wasDragging) capture(event)
      gestures.redraw()
    }
    gestures.hover(event.pointerType === 'mouse' && !dragging.drag && spot.inside ? spot : null)
  }

  function onPointerup(event: PointerEvent): void {
    longPress.end(event)
    const drag = dragging.end(event)
    if (!drag) return
    suppressNextClick = true
    gestures.drop(drag, spotOf(event) ?? drag.spot)
    gestures.redraw()
  }

  function onPointercancel(event: PointerEvent): void {
    longPress.end(event)
    if (!dragging.end(event)) return
    suppressNextClick = true
    gestures.redraw()
  }

  function onContextmenu(event: MouseEvent): void {
    // Older browsers send a plain mouse event, without the kind of pointer.
    const pointerType = event instanceof PointerEvent ? event.pointerType : ''
    if ((pointerType && pointerType !== 'mouse') || longPress.ownsMenu) {
      event.preventDefault()
      return
    }
    if (!gestures.isEditing()) {
      if (gestures.openMenu(event)) event.preventDefault()
      return
    }
    event.preventDefault()
    const spot = spotOf(event)
    if (spot && !dragging.drag) gestures.rightClick(spot)
  }

  /** A piece that is flicked away would start the browser's own scrolling, which swallows the next tap. */
  function onTouchmove(event: TouchEvent): void {
    if (dragging.drag && event.cancelable) event.preventDefault()
  }

  /** Keeps the browser from opening a menu or selecting under the finger that is lifted. */
  function onTouchend(event: TouchEvent): void {
    if (longPress.hasFired && event.cancelable) event.preventDefault()
  }

  /** Without it a drag ends at the edge of the board, which is all that a refusal means. */
  function capture({ pointerId }: PointerEvent): void {
    try {
      surface()?.setPointerCapture(pointerId)
    } catch {
      // The pointer is already gone.
    }
  }

  onScopeDispose(() => longPress.cancel())

  return {
    dragging,
    listeners: {
      click: onClick,
      pointerdown: onPointerdown,
      pointermove: onPointermove,
      pointerup: onPointerup,
      pointercancel: onPointercancel,
      pointerleave: () => gestures.hover(null),
      contextmenu: onContextmenu,
      touchmove: onTouchmove,
      touchend: onTouchend,
    },
  }
}
