import { onBeforeUnmount, onMounted, onUpdated, ref, type ShallowRef } from 'vue'
import { firstScreenShown } from '@/services/firstScreen'

const MARGINS = 20
const DIVIDER = 1
/** Icon, gaps and padding around a label. */
const AROUND_LABEL = 50
/** What stands apart from the tools before it. */
const GROUP_GAP = 12
/** A narrower window has no room for all names in any language. */
const MIN_WINDOW = 800

/** Whether a toolbar is wide enough to name all its tools. */
export function useLabelFit(toolbar: Readonly<ShallowRef<HTMLElement | null>>) {
  const labelsVisible = ref(false)

  /**
   * Measuring makes the browser lay out the page, so on a phone the first board comes before it. Where the names may
   * have room, the tools would move when they come later.
   */
  let isStarted = window.innerWidth >= MIN_WINDOW

  function measure(): void {
    // It has no width while the position editor stands in its place.
    if (!isStarted || !toolbar.value?.clientWidth) return
    const labels = [...toolbar.value.querySelectorAll<HTMLElement>('.label')]
    const gap = Number.parseFloat(getComputedStyle(toolbar.value).columnGap) || 0
    const groups = toolbar.value.querySelectorAll('.group-start').length
    const needed = labels.reduce(
      (width, label) => width + gap + label.offsetWidth + AROUND_LABEL,
      MARGINS + DIVIDER + groups * GROUP_GAP,
    )
    labelsVisible.value = toolbar.value.clientWidth >= needed
  }

  const sizeObserver = new ResizeObserver(measure)
  onMounted(async () => {
    measure()
    // Labels change their width when their own font arrives.
    await Promise.all([firstScreenShown, document.fonts.ready])
    isStarted = true
    // The observer measures at once.
    if (toolbar.value) sizeObserver.observe(toolbar.value)
  })
  onUpdated(measure)
  onBeforeUnmount(() => sizeObserver.disconnect())

  return { labelsVisible }
}
