import { onActivated, onBeforeUnmount, onMounted, ref } from 'vue'

/** The window as far as it can be seen: on some phones its own height counts what bars cover. */
export function useViewportSize() {
  const windowWidth = ref(0)
  const windowHeight = ref(0)
  update()

  function update(): void {
    const { clientHeight } = document.documentElement
    windowWidth.value = window.innerWidth
    windowHeight.value = Math.min(window.innerHeight, clientHeight || Infinity)
  }

  onMounted(() => window.addEventListener('resize', update))
  onActivated(update)
  onBeforeUnmount(() => window.removeEventListener('resize', update))
  return { windowWidth, windowHeight }
}
