import { nextTick, onScopeDispose, ref } from 'vue'

const MARKED_MS = 2000

/** The row that somebody comes back to: in sight, marked for a moment, and where the keyboard goes on. */
export function useFocusedRow() {
  /** "" for none. */
  const focusedId = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  async function focusRow(id: string, findRow: () => Element | null | undefined): Promise<void> {
    focusedId.value = id
    clearTimeout(timer)
    timer = setTimeout(() => (focusedId.value = ''), MARKED_MS)
    await nextTick()
    const row = findRow()
    row?.scrollIntoView({ block: 'center' })
    // If the user has gone on to something else by now, the focus stays there.
    const isFree = document.activeElement?.matches('body, h1')
    if (isFree) row?.querySelector('button')?.focus({ preventScroll: true })
  }

  return { focusedId, focusRow }
}
