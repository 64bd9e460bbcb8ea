import { onBeforeUnmount, onMounted, type ShallowRef, watch } from 'vue'
import { easeInOutQuadratic } from '@/board/motion/easing'
import { clamp } from '@/core/numbers'
import { painted } from '@/ui/painted'
import { useReducedMotion } from '@/ui/useReducedMotion'

const SCROLL_MS = 250
/** How long the user stays on a move before the list comes to rest around it. */
const SETTLE_MS = 300

/**
 * Keeps the row that is marked as current in sight. While moves follow each other quickly the list
 * goes only as far as it must; then it brings the row to its middle.
 */
export function useCurrentRow(
  list: Readonly<ShallowRef<HTMLElement | null>>,
  getCurrentId: () => string,
) {
  const isMotionReduced = useReducedMotion()
  let frame = 0
  let settleTimer: ReturnType<typeof setTimeout> | undefined
  let shownHeight = 0

  /** A list that comes back into the page has lost its place; one that shrinks may lose the row. */
  const sizeObserver = new ResizeObserver(() => {
    const height = list.value?.clientHeight ?? 0
    if (height > 0 && shownHeight === 0) centerCurrent()
    else if (height < shownHeight && isCurrentWithin(shownHeight)) revealCurrent()
    shownHeight = height
  })
  onMounted(() => list.value && sizeObserver.observe(list.value))
  onBeforeUnmount(() => {
    sizeObserver.disconnect()
    stop()
  })

  watch(
    getCurrentId,
    () => {
      stop()
      takeFocusAlong()
      // Earlier the browser would have to lay out the page once more before it can show the move.
      void painted().then(revealCurrent)
      settleTimer = setTimeout(scrollToCurrent, SETTLE_MS)
    },
    { flush: 'post' },
  )

  function stop(): void {
    clearTimeout(settleTimer)
    cancelAnimationFrame(frame)
  }

  function findCurrent() {
    const row = list.value?.querySelector<HTMLElement>('[aria-current]')
    return list.value && row ? { box: list.value, row } : null
  }

  function isCurrentWithin(height: number): boolean {
    const current = findCurrent()
    if (!current) return false
    const { box, row } = current
    return row.offsetTop >= box.scrollTop && row.offsetTop < box.scrollTop + height
  }

  /** Whoever walks the game by keys from within the list stays on the row that is current. */
  function takeFocusAlong(): void {
    const current = findCurrent()
    if (!current?.box.contains(document.activeElement)) return
    current.row.querySelector('button')?.focus({ preventScroll: true })
  }

  function revealCurrent(): void {
    const current = findCurrent()
    if (!current) return
    const { box, row } = current
    // The neighbour shows that the list goes on, as far as there is room for it.
    const spare = clamp((box.clientHeight - row.offsetHeight) / 2, 0, row.offsetHeight)
    const highest = row.offsetTop - spare
    const lowest = row.offsetTop + row.offsetHeight + spare - box.clientHeight
    if (box.scrollTop > highest) box.scrollTop = highest
    else if (box.scrollTop < lowest) box.scrollTop = lowest
  }

  function centerCurrent(): void {
    const current = findCurrent()
    if (current) current.box.scrollTop = middleOf(current.box, current.row)
  }

  /** Ends as soon as somebody else scrolls. */
  function scrollToCurrent(): void {
    stop()
    if (isMotionReduced.value) {
      centerCurrent()
      return
    }
    const current = findCurrent()
    if (!current) return
    const { box, row } = current
    const from = box.scrollTop
    const way = middleOf(box, row) - from
    if (Math.abs(way) < 1) return
    const startedAt = performance.now()
    let reached = from

    const step = (now: number) => {
      if (Math.abs(box.scrollTop - reached) > 1) return
      const progress = (now - startedAt) / SCROLL_MS
      // To ask the box instead would have the browser lay out the page in each frame.
      reached = from + way * easeInOutQuadratic(progress)
      box.scrollTop = reached
      if (progress < 1) frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
  }

  return { scrollToCurrent }
}

/** Where the box must be scrolled to for the row to stand in its middle, below whole rows. */
function middleOf(box: HTMLElement, row: HTMLElement): number {
  // A low window may have less room than for one row.
  const above = Math.max(0, (box.clientHeight - row.offsetHeight) / 2)
  const middle = row.offsetTop - above
  if (middle <= 0) return 0
  const first = [...box.querySelectorAll('li')].find(({ offsetTop }) => offsetTop >= middle)
  return clamp(first?.offsetTop ?? middle, 0, box.scrollHeight - box.clientHeight)
}
