import { nextTick, type Ref, watch } from 'vue'

/**
 * Takes the keyboard's focus to the first choice of a popup when it opens, and back when it closes.
 * The control kit leaves it on the page behind.
 */
export function useModalFocus(
  isOpen: () => boolean,
  choices: Readonly<Ref<HTMLElement | null>>,
): void {
  let before: Element | null = null

  watch(isOpen, async (open) => {
    if (!open) {
      takeBack()
      return
    }
    before = document.activeElement
    await nextTick()
    choices.value?.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true })
  })

  function takeBack(): void {
    const hasFocus = choices.value?.parentElement?.contains(document.activeElement)
    if (hasFocus && before instanceof HTMLElement) before.focus({ preventScroll: true })
    before = null
  }
}
