import { type Ref, computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { sendWaitingAnswers } from '@/analysis/study/answerReports'
import { latestOnly } from '@/core/latestOnly'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { textOf } from '@/core/records/jsonValue'
import { isLocalId } from '@/core/records/localId'
import { readStoredText, writeStoredText } from '@/services/keyValueStorage'
import { isUnanswered } from '@/services/records/libraryError'
import { DEFAULT_STUDY_SORT, isStudySort } from '@/services/records/recordSort'
import { studyApi } from '@/services/records/studyApi'
import { useLibraryStore } from '@/stores/library'
import {
  type CollectionView,
  collectionSource,
  remoteCollectionSource,
} from '@/stores/library/collectionSource'
import { useLibraryHomeStore } from '@/stores/libraryHome'
import { useAuth } from '@/stores/useAuth'
import { clampPage, pageFromQuery, withPageQuery } from '../lists/pages'
import { useFocusedRecord } from '../lists/useFocusedRecord'
import { useScreenQuery } from '../lists/useScreenQuery'

export const COLLECTION_PAGE_SIZE = 20
const SEARCH_DELAY_MS = 250
const STUDY_SORT_KEY = 'QIVORA_STUDY_SORT'

/** What the last page was asked with. */
interface AskedPage {
  page: number
  sort: string
  search: string
}

interface ShownPage extends AskedPage {
  items: GameRecord[]
  total: number
}

export type CollectionState = ReturnType<typeof useCollection>

/** One collection with a page of its records, as the address of the screen asks for it. */
export function useCollection(id: Readonly<Ref<string>>) {
  const router = useRouter()
  const query = useScreenQuery()
  const library = useLibraryStore()
  const home = useLibraryHomeStore()
  const { isLoggedIn, user } = useAuth()
  const { focusedId, focusFromQuery, openFrom } = useFocusedRecord()

  /** "missing" is the server's word; without an answer the load has "failed". */
  const status = ref<'loading' | 'missing' | 'failed' | 'shown'>('loading')
  /** Where the collection comes from: the user's library, or the server alone. */
  const source = shallowRef(collectionSource(id.value))
  const detail = shallowRef<CollectionView | null>(null)
  const shown = ref<ShownPage | null>(null)
  const isPageLoading = ref(false)
  const hasPageFailed = ref(false)
  const searchInput = ref('')
  /** How many records the whole collection has, whatever is searched for. */
  const unfilteredTotal = ref(0)
  const dueCount = ref(0)
  const storedStudySort = ref(readStoredText(STUDY_SORT_KEY))

  let asked: AskedPage = { page: 0, sort: '', search: '' }
  // A page that comes late must not undo a whole load, nor the other way round.
  const loads = latestOnly()
  const pageLoads = latestOnly()
  const dueCounts = latestOnly()
  const catchUps = latestOnly()
  let searchTimer: ReturnType<typeof setTimeout> | undefined

  const collection = computed(() => detail.value?.collection ?? null)
  const children = computed(() => detail.value?.children ?? [])
  const isStudy = computed(() => collection.value?.kind === 'study')
  const accountId = computed(() => (isLoggedIn.value ? String(user.value?.id ?? '') : ''))
  const isReadonly = computed(() => {
    if (collection.value?.type !== 'user') return true
    const isOwn = accountId.value !== '' && accountId.value === String(collection.value.owner_id)
    return !detail.value?.isOwner && !isOwn
  })
  /** Study cards come and go by practice. */
  const isEditable = computed(() => !isReadonly.value && !isStudy.value)
  /** How many records the search lets through. */
  const total = computed(() => shown.value?.total ?? unfilteredTotal.value)
  const page = computed(() => pageFromQuery(query.value))
  const search = computed(() => textOf(query.value.q))
  const hasStudySort = computed(() => isStudy.value && !isReadonly.value)
  const sort = computed(() => {
    const wanted = query.value.sort
    if (!hasStudySort.value) return typeof wanted === 'string' && wanted ? wanted : 'manual'
    return [wanted, storedStudySort.value].find(isStudySort) ?? DEFAULT_STUDY_SORT
  })

  watch([id, accountId], start, { immediate: true })
  // Afterwards, since the id comes with the next drawing: this may be another collection's page.
  watch([page, sort, search], followAddress, { flush: 'post' })
  watch(search, (text) => {
    // After a space, the user may be about to write another word.
    if (searchInput.value.trim() !== text) searchInput.value = text
  })
  watch(searchInput, () => {
    clearTimeout(searchTimer)
    searchTimer = setTimeout(applySearch, SEARCH_DELAY_MS)
  })
  watch(() => home.reads, followCards)
  onScopeDispose(() => {
    clearTimeout(searchTimer)
    loads.cancel()
    pageLoads.cancel()
    catchUps.cancel()
  })

  /** Another collection, or the same one for somebody else: nothing of the earlier one stays. */
  function start(): void {
    status.value = 'loading'
    detail.value = null
    shown.value = null
    unfilteredTotal.value = 0
    dueCount.value = 0
    searchInput.value = search.value
    asked = { page: 0, sort: '', search: '' }
    void loadCollection()
    // A folder that the library knows is shown at once, as it was when that was loaded.
    if (library.collections.some((item) => item.id === id.value && item.kind !== 'study')) {
      void catchUp()
    }
  }

  function followAddress(): void {
    const isAsked =
      page.value === asked.page && sort.value === asked.sort && search.value === asked.search
    if (!isAsked) void loadPage()
  }

  /** Loads everything. What is on the screen already stays there meanwhile. */
  async function loadCollection(): Promise<void> {
    const isCurrent = loads.begin()
    pageLoads.cancel()
    dueCounts.cancel()
    catchUps.cancel()
    if (status.value !== 'shown') status.value = 'loading'
    try {
      // The user's own folders are known by them.
      if (isLoggedIn.value) await library.ensureCollectionsLoaded().catch(() => {})
      const next = collectionSource(id.value)
      const found = await next.detail()
      if (!isCurrent()) return
      if (!found) {
        status.value = 'missing'
        return
      }
      source.value = next
      detail.value = found
      if (!shown.value) unfilteredTotal.value = found.collection.item_count ?? 0
      const hasLateAnswers = hasStudySort.value && sendWaitingAnswers().catch(() => false)
      void loadDueCount()
      await loadPage()
      if (isCurrent() && status.value === 'loading') status.value = 'shown'
      // Who answered a card a moment ago may be back before the server has heard of it.
      if ((await hasLateAnswers) && isCurrent()) await reloadRecords()
    } catch {
      if (!isCurrent()) return
      isPageLoading.value = false
      if (status.value === 'shown') hasPageFailed.value = true
      else status.value = 'failed'
    }
  }

  /** Another device may have renamed, moved or shared the collection, or changed those inside. */
  async function catchUp(): Promise<void> {
    if (isLocalId(id.value)) return
    const isCurrent = catchUps.begin()
    const present = await remoteCollectionSource(id.value)
      .detail()
      .catch(() => undefined)
    if (!isCurrent() || !detail.value) return
    // Finds out whether the collection is gone.
    if (present === null) return loadPage()
    if (!present || isSameState(present, detail.value)) return
    detail.value = { ...detail.value, collection: present.collection }
    // The next load would take the earlier state from the library again, and its lists show it.
    await library.catchUp()
    const found = await source.value.detail().catch(() => null)
    if (found && isCurrent()) detail.value = found
  }

  async function loadPage(): Promise<void> {
    if (!detail.value) return
    const isCurrent = pageLoads.begin()
    asked = { page: page.value, sort: sort.value, search: search.value }
    isPageLoading.value = true
    hasPageFailed.value = false
    try {
      const options = { ...asked, pageSize: COLLECTION_PAGE_SIZE, readonly: isReadonly.value }
      const found = await source.value.page(options)
      if (!isCurrent()) return
      if (!asked.search) unfilteredTotal.value = found.total
      await show({ ...asked, ...found })
    } catch (error) {
      const isMissing = !isUnanswered(error) && (await isGone())
      if (!isCurrent()) return
      if (isMissing) status.value = 'missing'
      else hasPageFailed.value = true
    } finally {
      if (isCurrent()) isPageLoading.value = false
    }
  }

  async function show(next: ShownPage): Promise<void> {
    const lastPage = clampPage(next.page, next.total, COLLECTION_PAGE_SIZE)
    if (lastPage !== next.page) {
      await goToPage(lastPage)
      return
    }
    shown.value = next
    status.value = 'shown'
    await focusFromQuery()
  }

  /** A page that doesn't come may mean that the collection was deleted on another device. */
  async function isGone(): Promise<boolean> {
    try {
      await library.catchUp()
      return (await collectionSource(id.value).detail()) === null
    } catch {
      return false
    }
  }

  /** After a change of the records. */
  async function reloadRecords(): Promise<void> {
    await Promise.all([loadPage(), loadDueCount()])
  }

  async function loadDueCount(): Promise<void> {
    if (!hasStudySort.value) return
    const isCurrent = dueCounts.begin()
    const reply = await studyApi.summary(id.value).catch(() => null)
    if (isCurrent() && reply?.data.data) dueCount.value = Number(reply.data.data.due) || 0
  }

  /** Some may have fallen due since somebody looked. Without a network, all stay as they are. */
  async function followCards(): Promise<void> {
    const known = dueCount.value
    await loadDueCount()
    if (dueCount.value !== known) await loadPage()
  }

  function applySearch(): void {
    clearTimeout(searchTimer)
    const q = searchInput.value.trim()
    if (!detail.value || q === search.value) return
    const { q: _before, ...others } = withPageQuery(query.value, 1)
    void router.replace({ query: q ? { ...others, q } : others })
  }

  function goToPage(target: number) {
    return router.replace({ query: withPageQuery(query.value, target) })
  }

  async function setSort(value: string): Promise<void> {
    await router.replace({ query: { ...withPageQuery(query.value, 1), sort: value } })
    if (!hasStudySort.value) return
    storedStudySort.value = value
    writeStoredText(STUDY_SORT_KEY, value)
  }

  /** Every record that the search lets through. */
  const loadAll = () =>
    source.value.all({ readonly: isReadonly.value, sort: sort.value, search: search.value })

  /** Shows what was changed without loading anew. */
  function patchCollection(patch: Partial<Collection>): void {
    if (!detail.value) return
    catchUps.cancel()
    detail.value = { ...detail.value, collection: { ...detail.value.collection, ...patch } }
  }

  return {
    status,
    collection,
    children,
    isStudy,
    isReadonly,
    isEditable,
    sort,
    shown,
    total,
    isPageLoading,
    hasPageFailed,
    searchInput,
    unfilteredTotal,
    dueCount,
    focusedId,
    openFrom,
    source,
    loadCollection,
    catchUp,
    loadPage,
    reloadRecords,
    loadAll,
    applySearch,
    goToPage,
    setSort,
    patchCollection,
  }
}

/** Whether nothing has changed that the screen shows. The order of those inside is the library's. */
function isSameState(one: CollectionView, other: CollectionView): boolean {
  const [state, otherState] = [one, other].map(({ collection, children }) =>
    [collection, ...children.filter((child) => !isLocalId(child.id))]
      .map(stateOf)
      .toSorted()
      .join(),
  )
  return state === otherState
}

/** Sharing leaves the time of the last change as it is, and so do games that are deleted. */
function stateOf(collection: Collection): string {
  const { id, parent_id, updated_at, share_token, shares_inner } = collection
  const { item_count, children_count, due_count } = collection
  const counts = [item_count, children_count, due_count]
  return JSON.stringify([id, parent_id, updated_at, share_token, shares_inner, ...counts])
}
