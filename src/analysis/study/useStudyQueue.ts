import { computed, onMounted, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { latestOnly } from '@/core/latestOnly'
import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { apiData } from '@/services/records/apiData'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { LibraryError } from '@/services/records/libraryError'
import { studyApi } from '@/services/records/studyApi'
import { useAuthStore } from '@/stores/auth'
import { whenBackOnline } from '@/stores/net'
import { sendWaitingAnswers } from './answerReports'
import type { QueuePlace } from './keptRound'
import { showStudyFailure } from './showStudyFailure'
import type { StudyAddress } from './studyAddress'
import { cardFromRecord, type StudyCard } from './studyCard'
import { type LoadContext, StudyPageLoader } from './studyPageLoader'

export const STUDY_DUE_LIMIT = 20
export const STUDY_PAGE_SIZE = 50
/** Among so many cards the next due one is looked for; the soonest come first. */
const MOST_NEXT_CARDS = 100
/** Longer than anybody sits over one list. */
const NEXT_ROUND_MS = 24 * 60 * 60_000

type Context = LoadContext<StudyAddress>

export interface StudyQueueOptions {
  address: Readonly<StudyAddress>
  /** All answers so far belong to cards that leave. */
  onNewRound: () => void
  /** The round goes on where it was left. */
  resumed?: QueuePlace
}

/** The cards that the address asks for, and the one that is shown. */
export function useStudyQueue({ address, onNewRound, resumed }: StudyQueueOptions) {
  const router = useRouter()
  const auth = useAuthStore()
  const loader = new StudyPageLoader<StudyAddress>()
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  /** Why the cards didn't come, where there are words for it. */
  const failure = ref('')
  /** By their places. In a long list only the pages are there that were needed. */
  const cards = shallowRef<(StudyCard | undefined)[]>([])
  const index = ref(0)
  const total = ref(0)
  const totalDue = ref(0)
  /** Of the next card, when none is due now. */
  const nextDueAt = ref<number | null>(null)
  const isPageLoading = ref(false)
  let context: Context | null = null
  /** Only the last step that was asked for leads anywhere. */
  const steps = latestOnly()
  /** The session of the user who owns the cards. */
  let session = auth.session

  const card = computed(() => cards.value[index.value] ?? null)
  const hasPrevious = computed(() => index.value > 0)
  const hasNext = computed(() => index.value + 1 < total.value)
  const firstMissing = computed(() => {
    let start = 0
    while (start < total.value && cards.value[start]) start += STUDY_PAGE_SIZE
    return Math.min(start, total.value)
  })
  const canLoadMore = computed(() => address.mode === 'all' && firstMissing.value < total.value)

  onMounted(() => (resumed ? resume(resumed) : load()))
  // The start in a long list follows the steps through it, and asks for nothing new.
  watch(
    [
      () => address.collectionId,
      () => address.mode,
      () => address.cardId,
      () => address.sort,
      () => auth.session,
    ],
    load,
  )
  watch(index, (at) => {
    if (address.mode !== 'all' || status.value !== 'ready') return
    const { rid: _start, ...query } = router.currentRoute.value.query
    void router.replace({ query: { ...query, i: at } })
  })
  whenBackOnline(() => {
    if (status.value === 'failed') void load()
  })
  onScopeDispose(() => {
    loader.invalidate()
    steps.cancel()
  })

  async function resume(place: QueuePlace): Promise<void> {
    context = loader.begin({ ...address })
    cards.value = place.cards
    index.value = place.index
    total.value = place.total
    totalDue.value = place.totalDue
    status.value = 'ready'
    // The board may have found out more about it. Without the network, the card is as it was.
    await refreshCard().catch(() => {})
  }

  async function load(): Promise<void> {
    onNewRound()
    steps.cancel()
    session = auth.session
    cards.value = []
    index.value = 0
    total.value = 0
    totalDue.value = 0
    nextDueAt.value = null
    isPageLoading.value = false
    loader.invalidate()
    if (!auth.isLoggedIn) return

    status.value = 'loading'
    const begun = loader.begin({ ...address })
    context = begun
    try {
      await loadQueue(begun)
      if (loader.current(begun)) status.value = 'ready'
    } catch (error) {
      if (!loader.current(begun)) return
      // The server has no words for a notebook that is gone.
      const unsaid = begun.collectionId ? translate('recordsUi.errors.collectionMissing') : ''
      failure.value = error instanceof LibraryError ? error.userMessage || unsaid : ''
      status.value = 'failed'
    }
  }

  async function loadQueue(begun: Context): Promise<void> {
    // The server would ask again what was answered already.
    await sendWaitingAnswers()
    if (!loader.current(begun)) return
    if (begun.mode === 'all') await loadFrom(begun, begun.startIndex)
    else if (begun.cardId) await loadCard(begun, begun.cardId)
    else await loadDue(begun)
  }

  async function loadCard(begun: Context, id: string): Promise<void> {
    const record = await fetchCard(id)
    if (loader.current(begun)) show([record])
  }

  async function loadDue(begun: Context): Promise<void> {
    const page = await apiData(studyApi.due(begun.collectionId, STUDY_DUE_LIMIT))
    if (!loader.current(begun)) return
    totalDue.value = page.total_due
    show(page.items)
    if (page.items.length === 0) await findNextDue(begun)
  }

  function show(records: readonly GameRecord[]): void {
    cards.value = records.map(cardFromRecord)
    total.value = records.length
  }

  async function findNextDue(begun: Context): Promise<void> {
    const { collectionId: collection_id } = begun
    const page_size = MOST_NEXT_CARDS
    const params = { page: 1, page_size, kind: 'position', collection_id } as const
    const page = await apiData(gameRecordsApi.list(params)).catch(() => null)
    if (!page || !loader.current(begun)) return
    const times = page.items.map(({ due_at }) => Date.parse(due_at ?? '')).filter(Number.isFinite)
    nextDueAt.value = times.length > 0 ? Math.min(...times) : null
  }

  async function loadFrom(begun: Context, start: number): Promise<void> {
    await loadPageOf(begun, start)
    // The list may have got shorter since the address was made.
    const at = Math.max(0, Math.min(start, total.value - 1))
    if (total.value > 0 && !cards.value[at]) await loadPageOf(begun, at)
    if (!loader.current(begun)) return
    const named = cards.value.findIndex((held) => held?.id === begun.startCardId)
    index.value = named < 0 ? at : named
  }

  function loadPageOf(begun: Context, place: number): Promise<void> {
    const start = place - (place % STUDY_PAGE_SIZE)
    const settled = () => {
      if (loader.current(begun)) isPageLoading.value = loader.busy(begun)
    }
    return loader.page(begun, start, () => fetchPage(begun, start), settled)
  }

  async function fetchPage(begun: Context, offset: number): Promise<void> {
    isPageLoading.value = true
    const options = { mode: 'all', offset, sort: begun.sort || undefined } as const
    const page = await apiData(studyApi.due(begun.collectionId, STUDY_PAGE_SIZE, options))
    if (!loader.current(begun)) return
    totalDue.value = page.total_due
    total.value = page.total
    const filled = cards.value.slice()
    for (const [place, record] of page.items.entries()) {
      filled[offset + place] = cardFromRecord(record)
    }
    cards.value = filled
  }

  /** Answers whether the card is there, after a message when it isn't. */
  async function ensureLoaded(place: number): Promise<boolean> {
    const begun = context
    if (!cards.value[place] && begun?.mode === 'all') {
      await loadPageOf(begun, place).catch((error: unknown) => {
        if (loader.current(begun)) showStudyFailure(error, 'study.loadFailed')
      })
    }
    return cards.value[place] !== undefined
  }

  /** Answers whether the queue now stands at the card. It stays put when the card doesn't come. */
  async function goTo(place: number): Promise<boolean> {
    if (status.value !== 'ready' || place < 0 || place >= total.value) return false
    const isWanted = steps.begin()
    const isThere = await ensureLoaded(place)
    if (!isWanted() || !isThere) return false
    index.value = place
    return true
  }

  const findCard = (id: string) => cards.value.find((held) => held?.id === id)

  function replaceCard(changed: StudyCard): void {
    cards.value = cards.value.map((held) => (held?.id === changed.id ? changed : held))
  }

  /** These cards are answered, and another round through the same list counts them no more. */
  function putOff(places: ReadonlySet<number>, stillDue: number): void {
    const due_at = new Date(Date.now() + NEXT_ROUND_MS).toISOString()
    cards.value = cards.value.map((held, place) =>
      held && places.has(place) ? { ...held, record: { ...held.record, due_at } } : held,
    )
    totalDue.value = stillDue
  }

  async function refreshCard(): Promise<void> {
    const held = card.value
    if (!held) return
    const record = await fetchCard(held.id)
    // An answer may have put it off: in this round it counts as it came.
    const { due_at } = held.record
    if (card.value?.id === held.id) replaceCard(cardFromRecord({ ...record, due_at }))
  }

  const reloadCard = () =>
    refreshCard().catch((error: unknown) => showStudyFailure(error, 'study.loadFailed'))

  return {
    status,
    failure,
    cards,
    card,
    index,
    total,
    totalDue,
    nextDueAt,
    isPageLoading,
    hasPrevious,
    hasNext,
    canLoadMore,
    load,
    loadMore: () => ensureLoaded(firstMissing.value),
    goTo,
    findCard,
    replaceCard,
    putOff,
    reloadCard,
    /** Another user has signed in, and the cards aren't theirs. */
    isForeign: () => session !== auth.session,
  }
}

async function fetchCard(id: string): Promise<GameRecord> {
  const record = await apiData(gameRecordsApi.detail(id))
  // Practice would write its findings into a game.
  if (record.kind !== 'position') throw new Error('The record is no study card')
  return record
}
