import { computed, onScopeDispose, type Ref, ref } from 'vue'
import { translate } from '@/locales'
import { timeUntilText } from './dueTime'

const TICK_MS = 30_000

/** Says when the next card is due, for as long as somebody waits for it, and then has it loaded. */
export function useNextDue(dueAt: Readonly<Ref<number | null>>, load: () => void) {
  const ticks = ref(0)
  const timer = setInterval(() => {
    ticks.value += 1
    if (dueAt.value !== null && dueAt.value <= Date.now()) load()
  }, TICK_MS)
  onScopeDispose(() => clearInterval(timer))

  return computed(() => {
    void ticks.value
    if (dueAt.value === null) return undefined
    return translate('study.nextDue', { time: timeUntilText(dueAt.value) })
  })
}
