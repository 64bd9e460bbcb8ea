import { nextTick, watch } from 'vue'
import { painted } from '../painted'

/** Has a popup that opens begin with a certain element instead of itself. */
export function usePopupFocus(
  isOpen: () => boolean,
  findFirst: () => HTMLElement | null | undefined,
): void {
  watch(
    isOpen,
    async (open) => {
      if (!open) return
      await nextTick()
      const first = findFirst()
      // A phone opens its keyboard only in answer to the tap. For all else the popup comes first.
      if (!first?.matches('input, textarea')) await painted()
      // Whoever opened it may have put the focus on something in it.
      if (isOpen() && !first?.contains(document.activeElement))
        first?.focus({ preventScroll: true })
      // As the Tab key does.
      if (first instanceof HTMLInputElement) first.select()
    },
    { immediate: true },
  )
}
