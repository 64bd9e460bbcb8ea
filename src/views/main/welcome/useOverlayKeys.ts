import { onMounted, onUnmounted, type Ref, watch } from 'vue'
import { useBackLayer } from '@/ui/popups/backHandlers'
import { findMarked } from '../tourMarks'

export interface OverlayKeysOptions {
  /** Lies over the screen, and has the focus first. */
  card: Readonly<Ref<HTMLElement | null>>
  /** What else can be reached by the keyboard, before the card's own buttons. */
  listOthers?: () => HTMLElement[]
  close: () => void
}

/**
 * The keyboard goes round in what lies over the screen, and Escape closes it. The board behind hears
 * nothing. The focus goes on at the menu, from which the same can be opened again.
 */
export function useOverlayKeys({ card, listOthers = () => [], close }: OverlayKeysOptions): void {
  useBackLayer(() => true, close)
  watch(card, (element) => element?.focus())
  onMounted(() => document.addEventListener('keydown', onKeydown))
  onUnmounted(() => {
    document.removeEventListener('keydown', onKeydown)
    const isFree = document.activeElement === document.body
    if (isFree) buttonsIn(findMarked('menu')).at(0)?.focus({ preventScroll: true })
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
    const stops = [...listOthers(), ...buttonsIn(card.value ? [card.value] : [])]
    const at = stops.findIndex((stop) => stop === document.activeElement)
    stops.at((Math.max(at, step > 0 ? -1 : 0) + step) % stops.length)?.focus()
  }
}

export function buttonsIn(parts: readonly HTMLElement[]): HTMLElement[] {
  return parts.flatMap((part) => [...part.querySelectorAll<HTMLElement>('button:enabled')])
}

function stepOf({ key, shiftKey }: KeyboardEvent): number {
  if (key === 'Tab') return shiftKey ? -1 : 1
  if (key === 'ArrowDown' || key === 'ArrowRight') return 1
  return key === 'ArrowUp' || key === 'ArrowLeft' ? -1 : 0
}
