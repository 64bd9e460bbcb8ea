/*
 * Listens for arrow keys on the element that holds the choices, as soon as it appears, and moves
 * the focus among its enabled buttons, round the ends.
 */
import { type Ref, watch } from 'vue'
import { usePopupFocus } from './usePopupFocus'

const STEPS: Partial<Record<string, 1 | -1>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  ArrowDown: 1,
  ArrowRight: 1,
}

/** Focuses the first choice of a popup that opens. The arrow keys go from choice to choice. */
export function useModalFocus(
  isOpen: () => boolean,
  choices: Readonly<Ref<HTMLElement | null>>,
): void {
  usePopupFocus(isOpen, () => listChoices().at(0))
  watch(choices, (element) => element?.addEventListener('keydown', moveFocus))

  function listChoices(): HTMLElement[] {
    return [...(choices.value?.querySelectorAll<HTMLElement>('button:enabled') ?? [])]
  }

  function moveFocus(event: KeyboardEvent): void {
    const step = STEPS[event.key]
    if (!step) return
    event.preventDefault()
    const buttons = listChoices()
    const index = buttons.findIndex((button) => button === document.activeElement)
    // With three buttons, up from the first gives -1, the last one; down from the last gives 3 %
    // 3, the first.
    buttons.at((index + step) % buttons.length)?.focus()
  }
}
