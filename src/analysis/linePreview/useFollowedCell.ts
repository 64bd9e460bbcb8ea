import { onBeforeUnmount, onMounted, type Ref, watch } from 'vue'
import { useReducedMotion } from '@/ui/useReducedMotion'

/** After the user has scrolled, the list stays where it is for so long. */
const MANUAL_SCROLL_HOLD_MS = 1500

/** Keeps the cell that is marked as current in the middle of its scrolling list. */
export function useFollowedCell(
  list: Readonly<Ref<HTMLElement | null>>,
  getCurrent: () => unknown,
) {
  const isMotionReduced = useReducedMotion()
  let isPressed = false
  let heldUntil = 0
  const sizeObserver = new ResizeObserver(() => center('instant'))

  function center(behavior: ScrollBehavior): void {
    if (!list.value) return
    const cell = list.value.querySelector<HTMLElement>('[aria-current]')
    const middle = cell ? cell.offsetTop + cell.offsetHeight / 2 : 0
    list.value.scrollTo({ top: middle - list.value.clientHeight / 2, behavior })
  }

  function follow(): void {
    if (isPressed || performance.now() < heldUntil) return
    center(isMotionReduced.value ? 'instant' : 'smooth')
  }

  function hold(): void {
    heldUntil = performance.now() + MANUAL_SCROLL_HOLD_MS
  }

  function press(): void {
    isPressed = true
  }

  function release(): void {
    isPressed = false
  }

  const listening = new AbortController()
  onMounted(() => {
    if (!list.value) return
    const options = { signal: listening.signal, passive: true }
    list.value.addEventListener('wheel', hold, options)
    list.value.addEventListener('scroll', () => isPressed && hold(), options)
    for (const type of ['mousedown', 'touchstart']) {
      list.value.addEventListener(type, press, options)
    }
    for (const type of ['mouseup', 'touchend', 'touchcancel']) {
      window.addEventListener(type, release, options)
    }
    // Reports the first size too, so that the list opens at the right place.
    sizeObserver.observe(list.value)
  })
  onBeforeUnmount(() => {
    listening.abort()
    sizeObserver.disconnect()
  })
  watch(getCurrent, follow, { flush: 'post' })
}
