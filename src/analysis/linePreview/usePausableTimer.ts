import { onScopeDispose, type Ref, watch } from 'vue'

/** A timer that stands still while `isRunning` is false and then goes on with what was left. */
export function usePausableTimer(isRunning: Readonly<Ref<boolean>>, onEnd: () => void) {
  /** Null while nothing is waited for. */
  let remaining: number | null = null
  let resumedAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function start(delay: number): void {
    stop()
    remaining = delay
    if (isRunning.value) resume()
  }

  function stop(): void {
    clearTimeout(timer)
    remaining = null
  }

  function resume(): void {
    if (remaining === null) return
    resumedAt = performance.now()
    timer = setTimeout(end, remaining)
  }

  function pause(): void {
    clearTimeout(timer)
    if (remaining !== null) remaining -= performance.now() - resumedAt
  }

  function end(): void {
    remaining = null
    onEnd()
  }

  watch(isRunning, (runs) => (runs ? resume() : pause()), { flush: 'sync' })
  onScopeDispose(stop)
  return { start, stop }
}
