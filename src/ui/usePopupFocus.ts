import { nextTick, type Ref, watch } from 'vue'

/**
 * Takes the keyboard's focus into a popup when it opens, and back when it closes. The control kit
 * leaves it on the page behind.
 */
export function usePopupFocus(
  isOpen: () => boolean,
  popup: Readonly<Ref<HTMLElement | null>>,
  findFirst: () => HTMLElement | null | undefined,
): void {
  let before: Element | null = null

  watch(
    isOpen,
    async (open) => {
      if (!open) {
        takeBack()
        return
      }
      before = document.activeElement
      await nextTick()
      const first = findFirst()
      first?.focus({ preventScroll: true })
      // As the Tab key does.
      if (first instanceof HTMLInputElement) first.select()
    },
    { immediate: true },
  )

  function takeBack(): void {
    const { activeElement, body } = document
    // What can't be used for a moment gives the focus to the body.
    const isHere = activeElement === body || popup.value?.parentElement?.contains(activeElement)
    if (isHere && before instanceof HTMLElement) before.focus({ preventScroll: true })
    before = null
  }
}
