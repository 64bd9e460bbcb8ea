import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from 'vue'
import { isKeyboardFocus } from '@/ui/isKeyboardFocus'
import type { GotoTarget } from './game/useNavigation'

const STEPS: Partial<Record<string, GotoTarget>> = {
  ArrowUp: 'start',
  ArrowDown: 'end',
  ArrowLeft: 'prev',
  ArrowRight: 'next',
}

export interface BoardKeysOptions {
  gotoMove: (target: GotoTarget, isHeld: boolean) => void
  /** Closes what lies on the board. */
  escape: () => unknown
  /** Another game is about to take the board. */
  isBlocked: () => boolean
}

/**
 * The arrow keys step through the game while its screen is shown. In a text they move in that, until
 * Escape leaves it.
 */
export function useBoardKeys({ gotoMove, escape, isBlocked }: BoardKeysOptions): void {
  let clicked: HTMLElement | null = null
  const listen = () => {
    window.addEventListener('keydown', handleKeydown)
    window.addEventListener('focusin', onFocus)
  }
  const stop = () => {
    window.removeEventListener('keydown', handleKeydown)
    window.removeEventListener('focusin', onFocus)
  }
  onMounted(listen)
  onActivated(listen)
  onDeactivated(stop)
  onBeforeUnmount(stop)

  function handleKeydown(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.isComposing || isBlocked()) return
    if (event.key === 'Escape') {
      // The browser would have its turn with the same press.
      event.preventDefault()
      if (isWriting(event.target) && !event.target.closest('.van-popup')) leaveText(event.target)
      else escape()
      return
    }
    if (isWriting(event.target)) return
    const target = STEPS[event.key]
    if (!target) return
    dropClickedFocus()
    gotoMove(target, event.repeat)
  }

  function onFocus({ target }: FocusEvent): void {
    const isClicked = target instanceof HTMLElement && !isKeyboardFocus(target)
    clicked = isClicked ? target : null
  }

  /** The tool that was clicked last would get the ring of the keyboard's focus at the first key. */
  function dropClickedFocus(): void {
    if (clicked === document.activeElement) clicked?.blur()
    clicked = null
  }
}

/** For the part of the screen in which it stands. */
function leaveText(field: HTMLElement): void {
  field.blur()
  field.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
}

function isWriting(target: EventTarget | null): target is HTMLElement {
  return (
    target instanceof HTMLElement &&
    target.closest('input, textarea, [contenteditable]:not([contenteditable="false"])') !== null
  )
}
