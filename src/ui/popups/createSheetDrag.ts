import { clamp } from '@/core/numbers'

export interface SheetResize {
  /** How much taller than its usual height the sheet should be, in pixels. */
  extra: number
  /** The finger has let go. */
  done: boolean
}

export interface SheetDragOptions {
  getExtra: () => number
  getMax: () => number
  /** The host keeps the height: `getExtra` must answer it from then on. */
  onResize: (change: SheetResize) => void
  /** What keeps its own presses; an empty text lets every press drag. */
  ignoreSelector?: string
}

/** Pixels that a finger may tremble. */
const SLOP = 3

/** Dragging a sheet's header changes the sheet's height: up makes it taller. */
export function createSheetDrag(options: SheetDragOptions) {
  const { getExtra, getMax, onResize, ignoreSelector = 'button, .van-icon' } = options
  let drag: { pointerId: number; y: number; extra: number; moved: boolean } | null = null
  let listening: AbortController | undefined

  function onPointerDown({ button, target, pointerId, clientY }: PointerEvent): void {
    if (drag || button > 0 || keepsPress(target)) return
    drag = { pointerId, y: clientY, extra: getExtra(), moved: false }
    listening = new AbortController()
    const { signal } = listening
    window.addEventListener('pointermove', onPointerMove, { signal, passive: false })
    window.addEventListener('pointerup', onPointerEnd, { signal })
    window.addEventListener('pointercancel', onPointerEnd, { signal })
  }

  function keepsPress(target: EventTarget | null): boolean {
    return ignoreSelector !== '' && target instanceof Element && !!target.closest(ignoreSelector)
  }

  function onPointerMove(event: PointerEvent): void {
    if (event.pointerId !== drag?.pointerId) return
    const distance = drag.y - event.clientY
    if (!drag.moved && Math.abs(distance) < SLOP) return
    drag.moved = true
    event.preventDefault()
    onResize({ extra: clamp(drag.extra + distance, 0, getMax()), done: false })
  }

  function onPointerEnd({ pointerId }: PointerEvent): void {
    if (pointerId !== drag?.pointerId) return
    const { moved } = drag
    cancel()
    if (moved) onResize({ extra: getExtra(), done: true })
  }

  function cancel(): void {
    drag = null
    listening?.abort()
  }

  return {
    onPointerDown,
    cancel,
    get active() {
      return drag !== null
    },
  }
}
