import { onBeforeUnmount, onMounted, onUpdated, ref, type ShallowRef } from 'vue'
import { firstScreenShown } from '@/services/firstScreen'
import { useMediaQuery } from '@/ui/useMediaQuery'

const MARGINS = 20
const DIVIDER = 1
/** Icon, gaps and padding around a label. */
const AROUND_LABEL = 50
/** What stands apart from the tools before it. */
const GROUP_GAP = 12
/** A narrower window has no room for all names in any language. */
const MAY_FIT = '(min-width: 800px)'

/** Whether a toolbar is wide enough to name all its tools. */
export function useLabelFit(toolbar: Readonly<ShallowRef<HTMLElement | null>>) {
  const mayFit = useMediaQuery(MAY_FIT)
  const labelsVisible = ref(false)

  function measure(): void {
    // Measuring makes the browser lay out the page, and a phone would answer each tap the later for it.
    if (!mayFit.value) {
      labelsVisible.value = false
      return
    }
    // It has no width while the position editor stands in its place.
    if (!toolbar.value?.clientWidth) return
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
    // The observer measures at once.
    if (toolbar.value) sizeObserver.observe(toolbar.value)
  })
  onUpdated(measure)
  onBeforeUnmount(() => sizeObserver.disconnect())

  return { labelsVisible }
}
