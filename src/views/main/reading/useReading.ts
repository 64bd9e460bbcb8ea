import { showFailToast } from 'vant'
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { NavigationFailureType, isNavigationFailure, useRouter } from 'vue-router'
import { latestOnly } from '@/core/latestOnly'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { goBackOr } from '@/services/backNavigation'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { isUnanswered } from '@/services/records/libraryError'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import { buildReading } from '@/stores/reading/buildReading'
import { ensureReadingIndex } from '@/stores/reading/ensureReadingIndex'
import {
  type ReadingContext,
  type ReadingItem,
  isSameReading,
  localBookReading,
  readingIndexOf,
  toReadingItem,
} from '@/stores/reading/readingContext'
import { saveReadingProgress } from '@/stores/reading/readingProgress'
import {
  type ReadingListSpec,
  type ReadingSpec,
  readingRoute,
  recordRoute,
} from '@/stores/reading/readingRoutes'
import { type RecordChange, useRecordChangesStore } from '@/stores/recordChanges'
import { requireLogin } from '@/stores/requireLogin'
import { createRecordPrefetchCache } from './recordPrefetchCache'
import { useReadingView } from './useReadingView'
import { useRecentView } from './useRecentView'

/** So many games are fetched ahead. */
const GAMES_AHEAD = 3

export interface ReadingOptions {
  /** The record on the board, somebody else's included. */
  getBoardRecordId: () => string | null
  getCurrentRecordTitle: () => string
}

/** What reading leads to in a book that is open on this device: its games have no addresses. */
export interface LocalReadingSteps {
  openGame: (index: number) => void
  openDirectory: () => void
  end: () => void
}

export type Reading = ReturnType<typeof useReading>

interface Place {
  context: ReadingContext
  index: number
}

/** What a route asked for, until it is on the board. A record by itself has no place in a list. */
interface Target {
  recordId: string
  place: Place | null
}

/**
 * Goes through a list record by record. A step only changes the address; the screen asks what that
 * leads to, opens the record, and says so once it is on the board.
 */
export function useReading(options: ReadingOptions) {
  const router = useRouter()
  const library = useLibraryStore()
  const auth = useAuthStore()
  const changes = useRecordChangesStore()
  const cache = createRecordPrefetchCache({
    detail: libraryRecordsApi.detail,
    batch: libraryRecordsApi.batchDetail,
  })

  const readingCtx = ref<ReadingContext | null>(null)
  const showReadingDirectory = ref(false)
  /** The collection that was left for a new board, where that board may be filed. */
  const lastReadingCollectionId = ref<string | null>(null)
  /** Where the last step leads: quick steps count from there, not from the record still shown. */
  const stepping = shallowRef<Place | null>(null)
  let target: Target | null = null
  /** The step whose address is about to be opened. */
  let ownStep: Place | null = null
  /** Only who has stepped once is likely to go on. */
  let readsAhead = false
  /** Of all that is asked for. What was asked before is dropped. */
  const requests = latestOnly()
  /** Of the book that was read last. */
  let localSteps: LocalReadingSteps | null = null
  /** The library's order when a list was opened. */
  const orders = new WeakMap<ReadingContext, number>()

  const { noteRecentView, forgetRecentView } = useRecentView(() => readingCtx.value)

  watch(
    () => auth.user?.id,
    () => {
      forgetRecentView()
      dropReading()
    },
    { flush: 'sync' },
  )
  watch(() => changes.change, followChange, { flush: 'sync' })
  onScopeDispose(dropReading)

  const effectiveIndex = computed(() => {
    const context = readingCtx.value
    const step = stepping.value
    return step && step.context === context ? step.index : (context?.index ?? -1)
  })
  const readingCanPrev = computed(() => effectiveIndex.value > 0)
  const readingCanNext = computed(() => isInReach(effectiveIndex.value + 1))
  const view = useReadingView(readingCtx, options.getCurrentRecordTitle)

  function followChange(change: RecordChange | null): void {
    cache.clear()
    if (!change || !('patch' in change)) return
    const item = readingCtx.value?.items.find(({ id }) => id === change.id)
    if (item) describe(item, change.patch)
  }

  function isInReach(index: number): boolean {
    const context = readingCtx.value
    return !!context && index >= 0 && (index < context.items.length || context.hasMore)
  }

  /** The record that a route leads to; null when it leads nowhere, or when something newer came. */
  async function resolveReadingTarget({ recordId, spec }: ReadingSpec): Promise<string | null> {
    const isCurrent = beginRequest()
    if (!spec) {
      // What was fetched while reading may be older than what the user wants to see again.
      cache.clear()
      if (recordId) target = { recordId, place: null }
      return recordId
    }
    try {
      const context = await openReading(spec)
      if (!isCurrent()) return null
      await ensureReadingIndex(context, Math.max(0, spec.index))
      if (!isCurrent()) return null
      const found = findTarget(context, spec, recordId)
      if (found) {
        target = found
        stepping.value = found.place
        return found.recordId
      }
    } catch (error) {
      if (!isCurrent()) return null
      console.warn('[reading] The list could not be loaded', error)
      // The server shows most lists to their owner alone.
      if (!isUnanswered(error)) requireLogin({ redirect: location.hash.slice(1) })
    }
    showLoadFailed()
    return null
  }

  /** Steps go on in the list at hand. Who comes from elsewhere may come from one that has changed. */
  async function openReading(spec: ReadingListSpec): Promise<ReadingContext> {
    const step = ownStep
    ownStep = null
    if (
      step &&
      step.context === readingCtx.value &&
      step.index === spec.index &&
      isSameReading(step.context, spec) &&
      orders.get(step.context) === library.orderRevision
    ) {
      return step.context
    }
    forget()
    const order = library.orderRevision
    const context = reactive(await buildReading(spec))
    orders.set(context, order)
    return context
  }

  /** The record as far as it can be in the list, else what stands in its place now. */
  function findTarget(
    context: ReadingContext,
    { index: asked, exact }: ReadingListSpec,
    recordId: string | null,
  ): Target | null {
    const known = recordId ? readingIndexOf(context, recordId) : -1
    // It may have left the list only, and can be opened by itself.
    if (exact && recordId && known < 0 && !context.hasMore) return { recordId, place: null }
    const index = known >= 0 ? known : asked
    const item = context.items[index]
    if (!item) return null
    const mayStandFurtherOn = known < 0 && context.hasMore
    const id = (mayStandFurtherOn && recordId) || item.id
    return { recordId: id, place: { context, index } }
  }

  /** The record is on the board. Answers whether it was what the last route asked for. */
  function readingLoaded(recordId?: string, record?: Partial<ReadingItem>): boolean {
    if (!target || (recordId && recordId !== target.recordId)) return false
    const { place, recordId: openedId } = target
    target = null
    if (!place) {
      readingCtx.value = null
      forget()
      return true
    }
    const { context, index } = place
    context.index = index
    const item = context.items[index]
    if (record && item?.id === openedId) describe(item, record)
    readingCtx.value = context
    lastReadingCollectionId.value = null
    saveReadingProgress(context.collectionId, index, openedId, context.recursive)
    if (readsAhead) readAhead(context, index + 1)
    return true
  }

  function isReadingTargetCurrent(recordId: string): boolean {
    return target?.recordId === recordId
  }

  async function openReadingIndex(index: number): Promise<void> {
    const context = readingCtx.value
    if (!context || !isInReach(index)) return
    if (context.source === 'local') {
      localSteps?.openGame(index)
      return
    }
    const isCurrent = beginRequest()
    const place = { context, index }
    stepping.value = place
    try {
      const isThere = await ensureReadingIndex(context, index)
      if (isThere && isCurrent()) {
        if (!readsAhead) readAhead(context, index)
        readsAhead = true
        ownStep = place
        const failure = await router.replace(readingRoute(context, index))
        if (failure && ownStep === place) ownStep = null
        if (!isNavigationFailure(failure, NavigationFailureType.aborted)) return
      }
    } catch (error) {
      console.warn('[reading] The record could not be reached', error)
      if (isCurrent()) showLoadFailed()
    }
    // The board keeps what it shows, so the next step counts from there.
    if (stepping.value === place) stepping.value = null
  }

  function stepReading(offset: number): void {
    void openReadingIndex(effectiveIndex.value + offset)
  }

  function readAhead({ items }: ReadingContext, from: number): void {
    const ids = items.slice(from, from + GAMES_AHEAD).map((item) => item.id)
    if (ids.filter(cache.has).length <= 1) cache.prefetch(ids)
  }

  function beginRequest(): () => boolean {
    target = null
    return requests.begin()
  }

  function cancelReadingRequests(): void {
    beginRequest()
  }

  function forget(): void {
    stepping.value = null
    readsAhead = false
    cache.clear()
  }

  function dropReading(): void {
    beginRequest()
    forget()
    showReadingDirectory.value = false
    readingCtx.value = null
  }

  function endReading(): void {
    const isLocal = readingCtx.value?.source === 'local'
    dropReading()
    lastReadingCollectionId.value = null
    if (isLocal) {
      localSteps?.end()
      return
    }
    const recordId = options.getBoardRecordId()
    void router.replace(recordId ? recordRoute(recordId) : '/')
  }

  /** Another board takes the place of the record, so the address must not name it any more. */
  function leaveReadingForNewBoard(): void {
    const { collectionId } = readingCtx.value ?? {}
    dropReading()
    if (collectionId) lastReadingCollectionId.value = collectionId
    const { name } = router.currentRoute.value
    if (BOARD_ROUTE_NAMES.has(name) && name !== 'main') void router.replace('/')
  }

  function enterLocalReading(
    book: Parameters<typeof localBookReading>[0],
    title: string,
    index: number,
    steps: LocalReadingSteps,
  ): void {
    dropReading()
    localSteps = steps
    const context = localBookReading(book, title, translate('gui.reading.game'))
    readingCtx.value = { ...context, index }
  }

  function leaveLocalReading(): void {
    if (readingCtx.value?.source === 'local') dropReading()
  }

  function goReadingSource(): void {
    const location = view.readingReturnLocation.value
    if (location) goBackOr(router, location)
    else openReadingDirectory()
  }

  function openReadingDirectory(): void {
    if (readingCtx.value?.source === 'local') localSteps?.openDirectory()
    else showReadingDirectory.value = true
  }

  async function onReadingDirectoryLoadMore(): Promise<void> {
    const context = readingCtx.value
    if (!context?.hasMore) return
    try {
      await ensureReadingIndex(context, context.items.length)
    } catch (error) {
      console.warn('[reading] The next page could not be loaded', error)
      if (context === readingCtx.value) showLoadFailed()
    }
  }

  return {
    readingCtx,
    readQueuedRecord: cache.get,
    isQueuedLong: cache.isOld,
    resolveReadingTarget,
    readingLoaded,
    isReadingTargetCurrent,
    cancelReadingRequests,
    ...view,
    readingCanPrev,
    readingCanNext,
    stepReading,
    openReadingIndex,
    endReading,
    leaveReadingForNewBoard,
    enterLocalReading,
    leaveLocalReading,
    goReadingSource,
    openReadingDirectory,
    onReadingDirectoryLoadMore,
    showReadingDirectory,
    lastReadingCollectionId,
    noteRecentView,
  }
}

/** The list may be older than what is known of the record. */
function describe(item: ReadingItem, record: Partial<ReadingItem>): void {
  Object.assign(item, toReadingItem({ ...item, ...record, id: item.id }))
}

function showLoadFailed(): void {
  showFailToast({ message: translate('gui.reading.loadFailed'), position: 'top' })
}
