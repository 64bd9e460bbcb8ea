import { onActivated, onBeforeUnmount, onMounted, ref } from 'vue'

const readLength = (length: string) => Number.parseFloat(length) || 0

/**
 * The window as far as it can be seen: on some phones its own height counts what bars cover, and held sideways they leave
 * the page's edges to the camera.
 */
export function useViewportSize() {
  const windowWidth = ref(0)
  const windowHeight = ref(0)
  update()

  function update(): void {
    const { clientHeight } = document.documentElement
    const { paddingLeft, paddingRight } = getComputedStyle(document.body)
    windowWidth.value = window.innerWidth - readLength(paddingLeft) - readLength(paddingRight)
    windowHeight.value = Math.min(window.innerHeight, clientHeight || Infinity)
  }

  // A phone may tell only after it was turned where its camera is.
  const edges = new ResizeObserver(update)
  onMounted(() => {
    window.addEventListener('resize', update)
    edges.observe(document.body)
  })
  onActivated(update)
  onBeforeUnmount(() => {
    window.removeEventListener('resize', update)
    edges.disconnect()
  })
  return { windowWidth, windowHeight }
}
