import { onScopeDispose, ref, watch } from 'vue'

/**
 * A dialog for whose end the queue of greetings can wait: it has ended as soon as it is closed,
 * whether by a button, Escape or the way back.
 */
export function usePromptDialog() {
  const isShown = ref(false)
  let end = () => {}

  watch(isShown, (shown) => shown || end(), { flush: 'sync' })
  onScopeDispose(() => end())

  /** The result settles once the dialog is closed. */
  function open(): Promise<void> {
    end()
    isShown.value = true
    return new Promise((resolve) => (end = resolve))
  }

  return { isShown, open }
}
