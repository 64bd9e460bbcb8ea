/*
 * Turns true once a minute has passed without any of the listed events. A touch only notes its
 * time; when the timer ends, it sleeps again for what is left. After a touch at 40 s, the timer
 * due at 60 s waits 40 s more.
 */
import { onScopeDispose, type Ref, readonly, ref } from 'vue'

const PATIENCE_MS = 60_000
const SIGNS = ['pointerdown', 'pointermove', 'wheel', 'keydown'] as const

/** Whether nobody has touched the page for a minute. */
export function useIsLeftAlone(): Readonly<Ref<boolean>> {
  const isLeftAlone = ref(false)
  let touchedAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function wait(): void {
    const rest = touchedAt + PATIENCE_MS - performance.now()
    isLeftAlone.value = rest <= 0
    timer = isLeftAlone.value ? undefined : setTimeout(wait, rest)
  }

  /** Runs with every movement of a pointer. */
  function noteTouch(): void {
    touchedAt = performance.now()
    // No timer means that the minute had run out, or that this is the first call.
    if (!timer) wait()
  }

  noteTouch()
  const options = { capture: true, passive: true }
  for (const sign of SIGNS) window.addEventListener(sign, noteTouch, options)
  onScopeDispose(() => {
    clearTimeout(timer)
    for (const sign of SIGNS) window.removeEventListener(sign, noteTouch, options)
  })
  return readonly(isLeftAlone)
}
