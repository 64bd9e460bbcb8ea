import { onBeforeUnmount, onMounted } from 'vue'
import { arrowKeySteps } from './arrowKeySteps'
import { nudged } from './pieceDraft'
import type { SkinEditor } from './useSkinEditor'

/** These use the arrow keys themselves, or lie over the pieces. */
const WITH_OWN_ARROWS =
  'input, textarea, select, [contenteditable], [role="slider"], [role="dialog"]'

/** Wherever the focus is, the arrow keys move the pictures of pieces. */
export function useNudgeKeys({ type, draft }: SkinEditor): void {
  function nudge(event: KeyboardEvent): void {
    const { target, defaultPrevented } = event
    if (defaultPrevented || (target instanceof Element && target.closest(WITH_OWN_ARROWS))) return
    const steps = arrowKeySteps(event)
    if (!steps) return
    event.preventDefault()
    draft.value = nudged(draft.value, steps)
  }

  if (type === 'board') return
  onMounted(() => window.addEventListener('keydown', nudge))
  onBeforeUnmount(() => window.removeEventListener('keydown', nudge))
}
