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

  /** Call it as soon as the rows are known. */
  async function focusFromQuery(): Promise<void> {
    const { focus, ...query } = router.currentRoute.value.query
    if (typeof focus !== 'string') return
    const id = isLocalId(focus) ? focus : expandShortId(focus)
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

  return { focusedId, focusFromQuery, openFrom }
}
