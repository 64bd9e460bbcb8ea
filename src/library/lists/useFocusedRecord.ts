import { nextTick, onScopeDispose, ref } from 'vue'
import { type RouteLocationRaw, useRouter } from 'vue-router'
import { isLocalId } from '@/core/records/localId'
import { expandShortId, shortId } from '@/stores/reading/shortId'

const FOCUS_MS = 2000

/** The record that somebody comes back to. The address of the list names it as `focus`. */
export function useFocusedRecord() {
  const router = useRouter()
  const focusedId = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  /** The record that the address names. */
  function idFromQuery(): string | null {
    const { focus } = router.currentRoute.value.query
    return isLocalId(focus) ? focus : expandShortId(focus)
  }

  /** Call it as soon as the rows are known. */
  async function focusFromQuery(): Promise<void> {
    const { focus, ...query } = router.currentRoute.value.query
    if (focus === undefined) return
    const id = idFromQuery()
    await router.replace({ query })
    if (!id) return
    focusedId.value = id
    clearTimeout(timer)
    timer = setTimeout(() => (focusedId.value = ''), FOCUS_MS)
    await nextTick()
    document.getElementById(`record-${id}`)?.scrollIntoView({ block: 'center' })
  }

  /** Opens a record so that the browser's way back ends at its row. */
  async function openFrom(id: string, target: RouteLocationRaw): Promise<void> {
    const { query } = router.currentRoute.value
    await router.replace({ query: { ...query, focus: shortId(id) } })
    await router.push(target)
  }

  return { focusedId, idFromQuery, focusFromQuery, openFrom }
}
