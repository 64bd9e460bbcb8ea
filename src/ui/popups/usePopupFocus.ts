import { nextTick, watch } from 'vue'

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
      first?.focus({ preventScroll: true })
      // As the Tab key does.
      if (first instanceof HTMLInputElement) first.select()
    },
    { immediate: true },
  )
}
