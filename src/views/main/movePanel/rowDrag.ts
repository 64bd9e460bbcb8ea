import { findScroller } from './findScroller'
import { dropTarget, rowShifts, scrollStep } from './rowPlacement'

export interface RowDrop {
  from: number
  /** Both places count from 0. */
  to: number
  toDelete: boolean
}

export interface RowDragOptions {
  /** All of them, in the order of the list. */
  getRows: () => HTMLElement[]
  /** Rows that are dropped here are deleted. It lies above the rows. */
  getZone: () => HTMLElement | null
  onActiveChange: (active: boolean) => void
  onOverDeleteChange: (over: boolean) => void
  onDrop: (drop: RowDrop) => void
}

interface Press {
  pointerId: number
  from: number
  grip: Element
  startX: number
  startY: number
  x: number
  y: number
  /** Null until the pointer has left its place. */
  lifted: LiftedRow | null
}

interface LiftedRow {
  rows: readonly HTMLElement[]
  /** From the moment when the row was lifted. */
  boxes: readonly DOMRect[]
  scroller: HTMLElement | null
  scrollStart: number
  to: number
  isOverZone: boolean
  /** The copy of the row that follows the pointer. */
  float: HTMLElement
}

const SLOP = 6
const ZONE_TOLERANCE = { above: 8, below: 4 }
const OVER_ZONE_SCALE = 0.96
const VIBRATION_MS = 10
/** The browser sends a click after a drag, too. */
const CLICK_SUPPRESSION_MS = 400

/** Dragging a row of a list by its grip to another place, or onto a zone that deletes it. */
export function createRowDrag(options: RowDragOptions) {
  const { getRows, getZone, onActiveChange, onOverDeleteChange, onDrop } = options
  let press: Press | null = null
  let frame = 0
  let listening: AbortController | undefined
  let clickSuppressedUntil = 0

  function onPointerDown(event: PointerEvent, from: number): void {
    const { currentTarget, pointerId, button, clientX, clientY } = event
    if (press || button > 0 || !(currentTarget instanceof Element)) return
    press = {
      pointerId,
      from,
      grip: currentTarget,
      startX: clientX,
      startY: clientY,
      x: clientX,
      y: clientY,
      lifted: null,
    }
    listening = new AbortController()
    const { signal } = listening
    window.addEventListener('pointermove', onPointerMove, { signal, passive: false })
    window.addEventListener('pointerup', onPointerUp, { signal })
    window.addEventListener('pointercancel', onPointerCancel, { signal })
    // The grip keeps its touches from the elements around it.
    window.addEventListener('touchmove', onTouchMove, { signal, passive: false, capture: true })
    window.addEventListener('blur', cancel, { signal })
  }

  function onPointerMove(event: PointerEvent): void {
    if (event.pointerId !== press?.pointerId) return
    press.x = event.clientX
    press.y = event.clientY
    if (!press.lifted) {
      if (Math.hypot(press.x - press.startX, press.y - press.startY) <= SLOP) return
      press.lifted = liftRow(press)
      if (!press.lifted) {
        cancel()
        return
      }
      onActiveChange(true)
    }
    event.preventDefault()
    requestFrame()
  }

  /** A row that is flicked away would start the browser's own scrolling, which swallows the next tap. */
  function onTouchMove(event: TouchEvent): void {
    if (press?.lifted && event.cancelable) event.preventDefault()
  }

  function requestFrame(): void {
    frame ||= requestAnimationFrame(followPointer)
  }

  function followPointer(): void {
    frame = 0
    if (!press?.lifted) return
    const { from, x, y, startY, lifted } = press
    const distance = y - startY
    const zone = getZone()?.getBoundingClientRect()
    setOverZone(lifted, zone !== undefined && isInZone(zone, x, y))

    const scale = lifted.isOverZone ? OVER_ZONE_SCALE : 1
    lifted.float.style.transform = `translate3d(0, ${distance}px, 0) scale(${scale})`
    const to = lifted.isOverZone
      ? from
      : dropTarget(lifted.boxes, from, distance, scrolledSinceLift(lifted))
    if (to !== lifted.to) {
      lifted.to = to
      shiftRows(lifted, from)
    }
    if (!lifted.isOverZone && scrollNearEdge(lifted, y, zone)) requestFrame()
  }

  function setOverZone(lifted: LiftedRow, isOverZone: boolean): void {
    if (isOverZone === lifted.isOverZone) return
    lifted.isOverZone = isOverZone
    lifted.float.toggleAttribute('data-over-zone', isOverZone)
    if (isOverZone) vibrate()
    onOverDeleteChange(isOverZone)
  }

  function onPointerUp({ pointerId }: PointerEvent): void {
    if (pointerId !== press?.pointerId) return
    const { from, lifted } = press
    cancel()
    if (!lifted) return
    if (lifted.isOverZone) onDrop({ from, to: from, toDelete: true })
    else if (lifted.to !== from) onDrop({ from, to: lifted.to, toDelete: false })
  }

  function onPointerCancel({ pointerId }: PointerEvent): void {
    if (pointerId === press?.pointerId) cancel()
  }

  /** Ends a drag and changes nothing. */
  function cancel(): void {
    const ended = press
    press = null
    listening?.abort()
    cancelAnimationFrame(frame)
    frame = 0
    if (!ended?.lifted) return
    putDown(ended, ended.lifted)
    clickSuppressedUntil = performance.now() + CLICK_SUPPRESSION_MS
    onOverDeleteChange(false)
    onActiveChange(false)
  }

  /** Whether a click on a grip is only the end of a drag. Asking takes the answer. */
  function consumeClick(): boolean {
    const isEndOfDrag = performance.now() < clickSuppressedUntil
    clickSuppressedUntil = 0
    return isEndOfDrag
  }

  function liftRow({ from, grip, pointerId }: Press): LiftedRow | null {
    const rows = getRows()
    const row = rows.at(from)
    if (!row) return null
    const boxes = rows.map((each) => each.getBoundingClientRect())
    const scroller = findScroller(row)
    const float = copyRow(row, boxes[from])
    row.toggleAttribute('data-drag-source', true)
    row.parentElement?.toggleAttribute('data-dragging', true)
    capturePointer(grip, pointerId)
    const scrollStart = scroller?.scrollTop ?? 0
    return { rows, boxes, scroller, scrollStart, to: from, isOverZone: false, float }
  }

  return {
    onPointerDown,
    consumeClick,
    cancel,
    get active() {
      return Boolean(press?.lifted)
    },
  }
}

function copyRow(row: HTMLElement, { left, top, width }: DOMRect): HTMLElement {
  const float = document.createElement('div')
  float.className = 'lifted-row'
  float.setAttribute('aria-hidden', 'true')
  Object.assign(float.style, { left: `${left}px`, top: `${top}px`, width: `${width}px` })
  float.append(row.cloneNode(true))
  document.body.append(float)
  return float
}

function putDown({ from, grip, pointerId }: Press, { rows, float }: LiftedRow): void {
  float.remove()
  for (const row of rows) row.style.transform = ''
  rows[from].removeAttribute('data-drag-source')
  rows[from].parentElement?.removeAttribute('data-dragging')
  if (grip.hasPointerCapture(pointerId)) grip.releasePointerCapture(pointerId)
}

function shiftRows({ rows, boxes, to }: LiftedRow, from: number): void {
  const shifts = rowShifts(boxes, from, to)
  rows.forEach((row, index) => {
    row.style.transform = shifts[index] === 0 ? '' : `translateY(${shifts[index]}px)`
  })
}

function isInZone({ left, right, top, bottom }: DOMRect, x: number, y: number): boolean {
  const isBeside = x < left || x > right
  return !isBeside && y >= top - ZONE_TOLERANCE.above && y <= bottom + ZONE_TOLERANCE.below
}

function scrolledSinceLift({ scroller, scrollStart }: LiftedRow): number {
  return scroller ? scroller.scrollTop - scrollStart : 0
}

/** Answers whether the list has moved. What the zone covers of it isn't seen. */
function scrollNearEdge(lifted: LiftedRow, y: number, zone?: DOMRect): boolean {
  const { scroller, boxes } = lifted
  if (!scroller) return false
  const box = scroller.getBoundingClientRect()
  const band = {
    top: Math.max(0, box.top, zone?.bottom ?? 0),
    bottom: Math.min(window.innerHeight, box.bottom),
  }
  const step = scrollStep(band, y)
  // Any further up, the zone itself would come down to the pointer.
  const isFirstRowSeen = boxes[0].top - scrolledSinceLift(lifted) > band.top - 1
  if (step < 0 && isFirstRowSeen) return false
  const before = scroller.scrollTop
  scroller.scrollTop += step
  return scroller.scrollTop !== before
}

/** The pointer may be gone already. */
function capturePointer(element: Element, pointerId: number): void {
  try {
    element.setPointerCapture(pointerId)
  } catch {
    // The window's listeners hear it without.
  }
}

function vibrate(): void {
  // Not on every device, and not before the user has touched the page.
  if ('vibrate' in navigator) navigator.vibrate(VIBRATION_MS)
}
