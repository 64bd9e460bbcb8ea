/*
 * Combines two signals, the element's intersection with the viewport and the visibility of the
 * document, into one read-only value. Both are followed from mounting until unmounting.
 */
import { computed, onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/** Whether anybody can see the element: it is in view, and so is the page. */
export function useIsOnScreen(element: Readonly<Ref<Element | null>>): Readonly<Ref<boolean>> {
  const isInView = ref(false)
  const isPageShown = ref(!document.hidden)
  const observer = new IntersectionObserver((entries) => {
    // Several changes may arrive together; the last is the current one.
    isInView.value = entries.at(-1)?.isIntersecting ?? false
  })

  function updatePage(): void {
    isPageShown.value = !document.hidden
  }

  onMounted(() => {
    // Looked up once, so the element must exist by then.
    if (element.value) observer.observe(element.value)
    document.addEventListener('visibilitychange', updatePage)
  })
  onBeforeUnmount(() => {
    observer.disconnect()
    document.removeEventListener('visibilitychange', updatePage)
  })

  return computed(() => isInView.value && isPageShown.value)
}
