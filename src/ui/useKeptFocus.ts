import { type Ref, watch } from 'vue'

/** Gives a part of the page the focus when the element that had it there goes with a change. */
export function useKeptFocus(part: Readonly<Ref<HTMLElement | null>>, change: () => unknown): void {
  let wasHere = false
  watch(change, () => {
    wasHere = part.value?.contains(document.activeElement) ?? false
  })
  watch(
    change,
    () => {
      if (wasHere && document.activeElement === document.body)
        part.value?.focus({ preventScroll: true })
    },
    { flush: 'post' },
  )
}
