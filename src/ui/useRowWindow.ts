import { type Ref, computed, nextTick, onMounted, ref } from 'vue'
import { useElementSize } from './useElementSize'

/** Rows beyond the edges, so that neither the wheel nor the keyboard gets past the last one. */
const SPARE = 10

/**
 * Keeps only those rows of a long list in the page that can be seen. The list is a grid whose automatic
 * rows are equally high, in an element that scrolls.
 */
export function useRowWindow(
  scroller: Readonly<Ref<HTMLElement | null>>,
  list: Readonly<Ref<HTMLElement | null>>,
  getCount: () => number,
) {
  const { height } = useElementSize(scroller)
  const scrollTop = ref(0)
  /** Depends on the size of the text. */
  const rowHeight = ref(1)
  onMounted(() => {
    if (list.value) rowHeight.value = Number.parseFloat(getComputedStyle(list.value).gridAutoRows)
  })

  const first = computed(() => Math.max(0, Math.floor(scrollTop.value / rowHeight.value) - SPARE))
  const end = computed(() => {
    const seen = Math.ceil((scrollTop.value + height.value) / rowHeight.value)
    return Math.min(getCount(), seen + SPARE)
  })
  /** Takes the place of the rows that aren't there. */
  const listStyle = computed(() => ({
    paddingTop: `${first.value * rowHeight.value}px`,
    paddingBottom: `${(getCount() - end.value) * rowHeight.value}px`,
  }))

  function onScroll(): void {
    scrollTop.value = scroller.value?.scrollTop ?? 0
  }

  /** Shows a row in the middle; the first ones as far up as they go. */
  async function scrollToRow(place: number): Promise<void> {
    await nextTick()
    const middle = (place + 0.5) * rowHeight.value
    scroller.value?.scrollTo({ top: middle - height.value / 2 })
    onScroll()
  }

  return { first, end, listStyle, onScroll, scrollToRow }
}
