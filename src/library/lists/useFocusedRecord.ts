import { type RouteLocationRaw, useRouter } from 'vue-router'
import { isLocalId } from '@/core/records/localId'
import { expandShortId, shortId } from '@/stores/reading/shortId'
import { useFocusedRow } from './useFocusedRow'

/** The record that somebody comes back to. The address of the list names it as `focus`. */
export function useFocusedRecord() {
  const router = useRouter()
  const { focusedId, focusRow } = useFocusedRow()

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
    if (id) await focusRow(id, () => document.getElementById(`record-${id}`))
  }

  /** Opens a record so that the browser's way back ends at its row. */
  async function openFrom(id: string, target: RouteLocationRaw): Promise<void> {
    const { query } = router.currentRoute.value
    await router.replace({ query: { ...query, focus: shortId(id) } })
    await router.push(target)
  }

  return { focusedId, idFromQuery, focusFromQuery, openFrom }
}
