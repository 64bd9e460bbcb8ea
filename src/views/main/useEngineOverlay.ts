import { type Ref, onScopeDispose, ref, watch } from 'vue'

const REVEAL_MS = 400
const SLOW_MS = 10_000
const STUCK_MS = 60_000

/** How long something has kept the user waiting. */
export type WaitStage = 'none' | 'veiled' | 'shown' | 'slow' | 'stuck'

/** Times the overlay that stands while the board or a wanted engine isn't ready. A short wait shows none. */
export function useEngineOverlay(isBlocking: Readonly<Ref<boolean>>) {
  const stage = ref<WaitStage>('none')
  let timers: ReturnType<typeof setTimeout>[] = []

  watch(isBlocking, update, { immediate: true })
  onScopeDispose(stop)

  function update(blocking: boolean): void {
    stop()
    if (!blocking) return
    stage.value = 'veiled'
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
