import type { Ref } from 'vue'
import { useArrowFocus } from '../useArrowFocus'
import { usePopupFocus } from './usePopupFocus'

/** Focuses the first choice of a popup that opens. The arrow keys go from choice to choice. */
export function useModalFocus(
  isOpen: () => boolean,
  choices: Readonly<Ref<HTMLElement | null>>,
): void {
  const listChoices = useArrowFocus(choices)
  usePopupFocus(isOpen, () => listChoices().at(0))
}
