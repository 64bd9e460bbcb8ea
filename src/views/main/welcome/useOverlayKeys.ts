import { onMounted, onUnmounted } from 'vue'
import { useBackLayer } from '@/ui/backHandlers'

export interface OverlayKeysOptions {
  /** What can be reached by the keyboard, in order. */
  listStops: () => HTMLElement[]
  close: () => void
}

/**
 * The keyboard goes round in what lies over the screen, and Escape closes it. The board behind hears
 * nothing. The focus comes back to where it was.
 */
export function useOverlayKeys({ listStops, close }: OverlayKeysOptions): void {
  const before = document.activeElement
  useBackLayer(() => true, close)
  onMounted(() => document.addEventListener('keydown', onKeydown))
  onUnmounted(() => {
    document.removeEventListener('keydown', onKeydown)
    const isFree = document.activeElement === document.body
    if (isFree && before instanceof HTMLElement) before.focus({ preventScroll: true })
  })

  function onKeydown(event: KeyboardEvent): void {
    event.stopPropagation()
    const step = stepOf(event)
    if (!step && event.key !== 'Escape') return
    event.preventDefault()
    if (!step) {
      close()
      return
    }
    const stops = listStops()
    const at = stops.findIndex((stop) => stop === document.activeElement)
    stops.at((Math.max(at, step > 0 ? -1 : 0) + step) % stops.length)?.focus()
  }
}

function stepOf({ key, shiftKey }: KeyboardEvent): number {
  if (key === 'Tab') return shiftKey ? -1 : 1
  if (key === 'ArrowDown' || key === 'ArrowRight') return 1
  return key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 0
}
