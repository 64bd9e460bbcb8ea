/*
 * Keeps the reader's last place in the open collection and turns it into routes for reading,
 * opening or practising its records. When the collection's id changes, the places from
 * loadReadingProgress are taken at once, and the server's list of recent reads may then replace
 * the one for the collection itself. The computed flags tell whether reading starts in the
 * collection's own records or runs through the collections inside. The start and open functions
 * use the same flags and places, so what continueFrom shows matches where startPrimary leads.
 */
import { computed, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { allCardsRoute } from '@/analysis/study/studyAddress'
import { isLocalId } from '@/core/records/localId'
import { recentApi } from '@/services/records/recentApi'
import { useLibraryHomeStore } from '@/stores/libraryHome'
import { type ReadingProgress, loadReadingProgress } from '@/stores/reading/readingProgress'
import { collectionReadRoute, exactRoute } from '@/stores/reading/readingRoutes'
import { useAuth } from '@/stores/useAuth'
import { COLLECTION_PAGE_SIZE, type CollectionState } from './useCollection'

export type CollectionReading = ReturnType<typeof useCollectionReading>

/** The ways from a collection to its games or cards, and where its reader stopped. */
export function useCollectionReading(state: CollectionState) {
  const { collection, children, isStudy, isReadonly, sort, shown, unfilteredTotal } = state
  const router = useRouter()
  const { isLoggedIn } = useAuth()
  const home = useLibraryHomeStore()

  const progress = ref<ReadingProgress | null>(null)
  /** Of reading with the collections inside. */
  const treeProgress = ref<ReadingProgress | null>(null)

  const canPractise = computed(() => isStudy.value && !isReadonly.value)
  const hasChildren = computed(() => !isStudy.value && children.value.length > 0)
  /** There is nothing to read but what lies in the collections inside. */
  const readTree = computed(() => hasChildren.value && unfilteredTotal.value === 0)
  const showReadWithChildren = computed(
    () => hasChildren.value && !isReadonly.value && unfilteredTotal.value > 0,
  )
  const isNothingToRead = computed(() => unfilteredTotal.value === 0 && !hasChildren.value)
  const continueFrom = computed(() => (readTree.value ? treeProgress : progress).value)

  // Immediate, so a collection that is already there at setup gets its progress without waiting
  // for a change of id.
  watch(() => collection.value?.id, loadProgress, { immediate: true })
  watch(
    () => home.reads,
    () => void loadResumePoint(),
  )

  function loadProgress(id: string | undefined): void {
    // Both places are set before the server is asked, because loadResumePoint compares its answer
    // with progress. Without an id both become null, so no place of the previous collection stays
    // behind.
    progress.value = id ? loadReadingProgress(id) : null
    treeProgress.value = id ? loadReadingProgress(id, true) : null
    void loadResumePoint()
  }

  /** The user may have read further on another device. */
  async function loadResumePoint(): Promise<void> {
    const id = collection.value?.id
    if (!id || !isLoggedIn.value || isLocalId(id)) return
    const reply = await recentApi.list().catch(() => null)
    // The collection may have changed during the request. Without this second look, the answer for
    // the old one would become the place in the new one.
    if (id !== collection.value?.id) return
    const entry = reply?.data.data?.items.find(
      (item) => item.type === 'collection' && item.collection?.id === id,
    )
    const { resume_index: index, resume_record_id: recordId } = entry ?? {}
    // A failed request ends here too: reply is null, so there is no entry. An index that is
    // negative or not whole is refused as well.
    if (!entry || !recordId || typeof index !== 'number' || !isPlace(index)) return
    const at = Date.parse(entry.viewed_at)
    // The later reading wins, and a tie goes to the server. With no progress yet, the entry is
    // measured against 0. A date that can't be parsed gives NaN, which fails the comparison and
    // leaves progress alone.
    if (at >= (progress.value?.at ?? 0)) progress.value = { index, recordId, at }
  }

  /** Counts from 0 through the whole list. */
  const positionOf = (place: number) =>
    ((shown.value?.page ?? 1) - 1) * COLLECTION_PAGE_SIZE + place

  function routeTo(index: number, recordId?: string, isRecursive = false) {
    // Other people's collections are read in the order that they were given.
    const order = isReadonly.value ? undefined : sort.value
    return collectionReadRoute(collection.value?.id ?? '', index, isRecursive, order, recordId)
  }

  /** The user's own cards are practised, whatever else is read. */
  function openRecordAt(index: number, recordId: string): void {
    const target = canPractise.value
      ? practiceRoute(index, recordId)
      : exactRoute(routeTo(index, recordId))
    void state.openFrom(recordId, target)
  }

  const practiceRoute = (index: number, cardId?: string) =>
    allCardsRoute(collection.value?.id ?? '', index, sort.value, cardId)

  function practiseDue(): void {
    void router.push(`/study/${collection.value?.id ?? ''}`)
  }

  function practiseAll(): void {
    void router.push(practiceRoute(0))
  }

  function readWithSubcollections(): void {
    // Without a stored place, the reading starts at index 0 and names no record.
    const { index = 0, recordId } = treeProgress.value ?? {}
    void router.push(routeTo(index, recordId, true))
  }

  function startPrimary(): void {
    if (readTree.value) {
      readWithSubcollections()
      return
    }
    const items = shown.value?.items ?? []
    // A stored place wins over the first item shown. With neither, recordId stays undefined and
    // the route carries the index alone.
    const { index = 0, recordId = items.at(0)?.id } = progress.value ?? {}
    // The stored index may be out of date after sorting or adding, so the record is looked up on
    // the page shown. Found as the fifth item of page 3, it is at 2 * COLLECTION_PAGE_SIZE + 4. If
    // it isn't on that page, the stored index is used.
    const place = progress.value ? items.findIndex(({ id }) => id === recordId) : -1
    void router.push(routeTo(place < 0 ? index : positionOf(place), recordId))
  }

  return {
    showReadWithChildren,
    isNothingToRead,
    continueFrom,
    positionOf,
    openRecordAt,
    readWithSubcollections,
    startPrimary,
    canPractise,
    practiseDue,
    practiseAll,
  }
}

const isPlace = (index: number) => Number.isInteger(index) && index >= 0
