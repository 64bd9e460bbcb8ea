import { onScopeDispose, type ShallowRef, shallowRef } from 'vue'

/** Measures something on the screen anew with every frame: the engine's lines grow while they are shown. */
export function useFollowed<T>(measure: () => T): Readonly<ShallowRef<T>> {
  const measured = shallowRef(measure())
  let frame = requestAnimationFrame(follow)
  onScopeDispose(() => cancelAnimationFrame(frame))

  function follow(): void {
    const now = measure()
    if (JSON.stringify(now) !== JSON.stringify(measured.value)) measured.value = now
    frame = requestAnimationFrame(follow)
  }

  return measured
}
