import { nextTick, type Ref, watch } from 'vue'

/** Gives a part of the page the focus when the element that had it there goes with a change. */
export function useKeptFocus(part: Readonly<Ref<HTMLElement | null>>, change: () => unknown): void {
  watch(change, async () => {
    if (!part.value?.contains(document.activeElement)) return
    await nextTick()
    if (document.activeElement === document.body) part.value?.focus({ preventScroll: true })
  })
}
