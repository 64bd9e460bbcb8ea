/*
 * Loads one page of the list of all records and keeps it with the address that it was loaded for.
 * Control runs in a circle: change() rewrites the query, the watcher sees another address, load()
 * asks the library, and show() puts the answer on the screen or corrects the page in the address,
 * which starts the circle again. While a load runs, the address may be ahead of what is shown, so
 * opening a game goes by the shown page.
 */
import { computed, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { latestOnly } from '@/core/latestOnly'
import type { GameRecord } from '@/core/records/gameRecord'
import { exactRoute, listReadRoute } from '@/stores/reading/readingRoutes'
import { useLibraryStore } from '@/stores/library'
import { clampPage } from '../lists/pages'
import { useFocusedRecord } from '../lists/useFocusedRecord'
import { useScreenQuery } from '../lists/useScreenQuery'
import { useSignedInList } from '../lists/useSignedInList'
import { DEFAULT_SORT, type ListAddress, changeListQuery, readListAddress } from './listAddress'

export const RECORD_LIST_PAGE_SIZE = 20

/** What is on the screen, with the address that it was loaded for. */
interface ShownPage extends ListAddress {
  items: GameRecord[]
  total: number
}

/** One page of all records, as the address asks for it. */
export function useAllRecords() {
  const router = useRouter()
  const library = useLibraryStore()
  const query = useScreenQuery()
  const { focusedId, focusFromQuery, openFrom } = useFocusedRecord()

  const address = computed(() => readListAddress(query.value))
  const shown = ref<ShownPage | null>(null)
  const isLoading = ref(false)
  const hasFailed = ref(false)
  /** The tags of all records that were shown since the screen was opened. */
  const tags = ref(new Set<string>())
  // Each load takes a ticket here. After its await it may touch the shared state only while no
  // later load has begun.
  const loads = latestOnly()

  useSignedInList(() => {
    shown.value = null
    tags.value.clear()
    // By them a row knows whether others can read its game.
    library.ensureCollectionsLoaded().catch(() => {})
    return load()
  })
  // Compared as text, since each change of the query makes a new object. Queries that read the
  // same, such as none and page=1, don't load twice.
  watch(() => JSON.stringify(address.value), load)

  function change(patch: Parameters<typeof changeListQuery>[1]): void {
    void router.replace({ query: changeListQuery(query.value, patch) })
  }

  async function load(): Promise<void> {
    const isCurrent = loads.begin()
    const asked = address.value
    isLoading.value = true
    hasFailed.value = false
    try {
      const { items = [], total = 0 } = await library.list({
        ...filterOf(asked),
        page: asked.page,
        pageSize: RECORD_LIST_PAGE_SIZE,
      })
      if (!isCurrent()) return
      await show({ ...asked, items, total })
    } catch {
      if (isCurrent()) hasFailed.value = true
    } finally {
      if (isCurrent()) isLoading.value = false
    }
  }

  async function show(page: ShownPage): Promise<void> {
    // The list may have shrunk: page 9 of 25 records becomes page 2. Only the address changes
    // here; the watcher then loads that page, and what was shown stays until it comes.
    const lastPage = clampPage(page.page, page.total, RECORD_LIST_PAGE_SIZE)
    if (lastPage !== page.page) {
      change({ page: String(lastPage) })
      return
    }
    shown.value = page
    // The tag of the filter is added too, so that it is known even if no record came back.
    for (const tag of [page.tag, ...page.items.flatMap((record) => record.tags)]) {
      if (tag) tags.value.add(tag)
    }
    await focusFromQuery()
  }

  async function loadAll(): Promise<readonly GameRecord[]> {
    // Spread after the filter, and taken from the address rather than from the shown page.
    const whole = { page: 1, pageSize: Infinity, complete: true }
    return (await library.list({ ...filterOf(address.value), ...whole })).items
  }

  /** Counts from 0 through the whole list. */
  const positionOf = (place: number) =>
    ((shown.value?.page ?? 1) - 1) * RECORD_LIST_PAGE_SIZE + place

  function open(record: GameRecord, place: number): void {
    if (!shown.value) return
    // The place counts within the shown page, so filter and sort must come from there too. Row 4
    // of page 3 is position 2 * 20 + 4 = 44.
    const { mode, q, sort, tag } = shown.value
    const changedSort = sort === DEFAULT_SORT ? '' : sort
    const target = listReadRoute(mode, positionOf(place), q, changedSort, tag, record.id)
    void openFrom(record.id, exactRoute(target))
  }

  return {
    address,
    shown,
    isLoading,
    hasFailed,
    tags,
    focusedId,
    change,
    load,
    loadAll,
    positionOf,
    open,
  }
}

/** What the library is asked for. */
const filterOf = ({ mode, q, tag, sort }: ListAddress) => ({
  search: q,
  tag,
  uncategorized: mode === 'uncategorized',
  sort,
})
