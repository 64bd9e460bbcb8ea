import type { Ref } from 'vue'
import { useMediaQuery } from './useMediaQuery'
import { usePopupFocus } from './usePopupFocus'

/** Has a form that opens over the page begin with its first field. */
export function useFormFocus(isOpen: () => boolean, form: Readonly<Ref<HTMLElement | null>>): void {
  /** Elsewhere the keyboard on the screen would cover half of the form. */
  const hasKeyboard = useMediaQuery('(pointer: fine)')
  usePopupFocus(isOpen, () => (hasKeyboard.value ? form.value?.querySelector('input') : form.value))
}
