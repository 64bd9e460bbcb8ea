/*
 * Closes a hint at the next press or key anywhere on the page, listening only while it is shown.
 * Capturing on the document lets close run even if an element further down stops the event.
 */
import { onBeforeUnmount, watch } from 'vue'

/** Whatever the user does next, the hint has been seen. */
export function useMenuHint(isShown: () => boolean, close: () => void): void {
  let listening: AbortController | undefined

  function stop(): void {
    listening?.abort()
  }

  watch(
    isShown,
    (shown) => {
      stop()
      if (!shown) return
      listening = new AbortController()
      const options = { capture: true, signal: listening.signal }
      document.addEventListener('pointerdown', close, options)
      document.addEventListener('keydown', close, options)
    },
    { immediate: true },
  )
  onBeforeUnmount(stop)
}
