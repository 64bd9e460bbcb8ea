import { onBeforeUnmount, onMounted, ref } from 'vue'

/** Whole frames of rounding differ by less. */
const MIN_CHANGE = 0.5

/** The element's width in pixels of the page, 0 while it isn't shown. */
export function useElementWidth(element: () => Element | null) {
  const width = ref(0)
  const observer = new ResizeObserver(measure)

  function measure(): void {
    const measured = element()?.getBoundingClientRect().width ?? 0
    if (Math.abs(measured - width.value) > MIN_CHANGE) width.value = measured
  }

  onMounted(() => {
    const observed = element()
    if (!observed) return
    measure()
    observer.observe(observed)
  })
  onBeforeUnmount(() => observer.disconnect())
  return width
}
