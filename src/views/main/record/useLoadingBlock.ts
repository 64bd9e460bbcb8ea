import { computed } from 'vue'
import type { CloudRecord } from './useCloudRecord'

const OVERLAY = '.load-overlay'

/** While a game is opened, nothing on the screen may change the one that it replaces. */
export function useLoadingBlock({ recordLoading, recordLoadFailed }: CloudRecord) {
  const isBlocked = computed(() => recordLoading.value || recordLoadFailed.value)

  /** For events on their way down to whatever they meant. */
  function blockLoadingBoardInput(event: Event): void {
    const { target } = event
    if (!isBlocked.value || (target instanceof Element && target.closest(OVERLAY))) return
    event.preventDefault()
    event.stopPropagation()
  }

  return { isBlocked, blockLoadingBoardInput }
}
