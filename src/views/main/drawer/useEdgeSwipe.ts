/*
 * Follows one finger from its touch at the left edge until its direction is clear, then reports it
 * at most once. Listeners last from mounting until the abort before unmounting.
 */
import { onBeforeUnmount, onMounted } from 'vue'

const EDGE = 24
const OPENING_WAY = 40

/** Hears a finger that comes in from the left edge of the screen. */
export function useEdgeSwipe(isExpected: () => boolean, onSwipe: () => void): void {
  let begin: Touch | null = null
  const listening = new AbortController()
  const options = { capture: true, passive: true, signal: listening.signal }
  onMounted(() => {
    window.addEventListener('touchstart', onStart, options)
    window.addEventListener('touchmove', onMove, options)
  })
  onBeforeUnmount(() => listening.abort())

  function onStart(event: TouchEvent): void {
    const [touch] = event.touches
    begin = event.touches.length === 1 && touch.clientX <= EDGE && isExpected() ? touch : null
    // The panels there are swiped, too.
    if (begin) event.stopPropagation()
  }

  function onMove({ touches: [touch] }: TouchEvent): void {
    if (!begin) return
    const across = touch.clientX - begin.clientX
    const along = Math.abs(touch.clientY - begin.clientY)
    // With 50 across, 20 along counts as a swipe (50 > 40), but 30 doesn't (50 < 60). Either way
    // the touch is judged once.
    if (across < OPENING_WAY && along < OPENING_WAY) return
    begin = null
    if (across > 2 * along) onSwipe()
  }
}
