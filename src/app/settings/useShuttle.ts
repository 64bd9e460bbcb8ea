import { onScopeDispose, ref } from 'vue'
import { readNumber } from '@/core/numbers'

const PAUSE_MS = 700

/** Changes between two places for as long as its screen stands; rests after every way of so many seconds. */
export function useShuttle(secondsPerMove: () => number) {
  const isAway = ref(false)
  let timer = setTimeout(move, PAUSE_MS)

  function move(): void {
    isAway.value = !isAway.value
    const seconds = Math.max(0, readNumber(secondsPerMove()) || 0)
    timer = setTimeout(move, seconds * 1000 + PAUSE_MS)
  }

  onScopeDispose(() => clearTimeout(timer))
  return isAway
}
