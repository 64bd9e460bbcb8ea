import { onBeforeUnmount, ref } from 'vue'
import { writeStoredText } from '@/services/keyValueStorage'

const HINT_MS = 3000

/** Explains a gesture for a moment, until the user has used it once on this device. */
export function useGestureHint(learnedKey: string) {
  const isHintShown = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  function hideHint(): void {
    clearTimeout(timer)
    isHintShown.value = false
  }

  function showHint(): void {
    if (isLearned(learnedKey)) return
    isHintShown.value = true
    timer = setTimeout(hideHint, HINT_MS)
  }

  function markLearned(): void {
    hideHint()
    if (!isLearned(learnedKey)) writeStoredText(learnedKey, '1')
  }

  onBeforeUnmount(hideHint)
  return { isHintShown, showHint, hideHint, markLearned }
}

/** Where nothing can be remembered the hint would come back each time, so it never shows. */
function isLearned(key: string): boolean {
  try {
    return localStorage.getItem(key) === '1'
  } catch {
    return true
  }
}
