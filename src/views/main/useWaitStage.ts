import { type Ref, onScopeDispose, ref, watch } from 'vue'

const REVEAL_MS = 400
const SLOW_MS = 10_000
const STUCK_MS = 60_000

/** How long something has kept the user waiting. */
export type WaitStage = 'none' | 'shown' | 'slow' | 'stuck'

/** Tells after a moment that something is being waited for, and offers more the longer it takes. */
export function useWaitStage(isWaiting: Readonly<Ref<boolean>>) {
  const stage = ref<WaitStage>('none')
  let timers: ReturnType<typeof setTimeout>[] = []

  watch(isWaiting, update, { immediate: true })
  onScopeDispose(stop)

  function update(waiting: boolean): void {
    stop()
    if (!waiting) return
    timers = [
      setTimeout(() => (stage.value = 'shown'), REVEAL_MS),
      setTimeout(() => (stage.value = 'slow'), SLOW_MS),
      setTimeout(() => (stage.value = 'stuck'), STUCK_MS),
    ]
  }

  function stop(): void {
    timers.forEach(clearTimeout)
    stage.value = 'none'
  }

  return { stage, dismiss: stop }
}
