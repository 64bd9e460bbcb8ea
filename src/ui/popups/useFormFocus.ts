import type { Ref } from 'vue'
import { useMediaQuery } from '../useMediaQuery'
import { usePopupFocus } from './usePopupFocus'

/** Has a form that opens over the page begin with its first field, or with its answer. */
export function useFormFocus(isOpen: () => boolean, form: Readonly<Ref<HTMLElement | null>>): void {
  /** Elsewhere the keyboard on the screen would cover half of the form. */
  const hasKeyboard = useMediaQuery('(pointer: fine)')
  usePopupFocus(isOpen, () => (hasKeyboard.value ? firstControl(form.value) : form.value))
}

/** An answer that can't be taken back isn't given by one key too many. */
function firstControl(form: HTMLElement | null) {
  return (
    form?.querySelector<HTMLElement>('input, .primary:not(.danger)') ??
    form?.querySelector<HTMLElement>('[data-cancel]')
  )
}
