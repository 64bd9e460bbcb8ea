/*
 * Loads the server's skins page by page into one growing list and starts over when the search word
 * or the order changes. Every path leads through `fetchPage`, which either adds a page or ends the
 * list with an error state. A request that a newer one has overtaken changes nothing. `loading`
 * and `finished` together hold back `loadMore`.
 */
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import { HttpError } from '@/services/httpRequest'
import type { SkinRecord, SkinType } from '@/services/skinRecord'
import { type SkinSort, skinsApi } from '@/services/skinsApi'
import { useNetStore, whenBackOnline } from '@/stores/net'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'
import { type SkinItem, cloneSkin, normalizeSkin } from './skinItem'

const PAGE_SIZE = 20
const SEARCH_DELAY_MS = 300

/** The server's skins of a kind, page after page, as they are searched for and sorted. */
export function useOnlineSkins(type: SkinType) {
  const net = useNetStore()
  const consent = usePrivacyConsentStore()

  const items = shallowRef<readonly SkinItem[]>([])
  const loading = ref(false)
  const finished = ref(false)
  /** Why there is nothing to see. */
  const loadError = ref<'offline' | 'failed' | null>(null)
  const searchInput = ref('')
  const sortBy = ref<SkinSort>('sort_order')

  /** What the list shown was searched for. */
  let searchKeyword = ''
  let page = 1
  // Tells a reply whether a newer request has begun since its own.
  const requests = latestOnly()
  let searchTimer: ReturnType<typeof setTimeout> | undefined

  async function fetchPage(): Promise<void> {
    // This comes before the offline check, so that an older reply still under way is dropped even
    // if this attempt ends at once.
    const isLatest = requests.begin()
    if (!net.online) {
      enterErrorState('offline')
      return
    }
    loading.value = true
    try {
      const { data: reply } = await skinsApi.list({
        type,
        page,
        page_size: PAGE_SIZE,
        search: searchKeyword,
        sort: sortBy.value,
      })
      // An overtaken request leaves `loading` alone too, since that now belongs to the newer one.
      if (!isLatest()) return
      if (reply.code === 0) addPage(reply.data ?? { total: 0, items: [] })
      else enterErrorState('failed')
    } catch (error) {
      // With a response the server was reached and refused; without one the connection is taken to
      // be at fault.
      if (isLatest())
        enterErrorState(error instanceof HttpError && error.response ? 'failed' : 'offline')
    }
  }

  function addPage({ total, items: added }: { total: number; items: SkinRecord[] }): void {
    // A skin that came to the server meanwhile moves others onto the next page.
    const known = new Set(items.value.map(({ name }) => name))
    const skins = added
      .map((skin) => cloneSkin(normalizeSkin(skin)))
      .filter(({ name }) => !known.has(name))
    items.value = [...items.value, ...skins]
    // An empty page ends the list even below `total`, or `loadMore` would go on asking.
    finished.value = added.length === 0 || items.value.length >= total
    loading.value = false
    // The page moves on only after a success.
    page += 1
  }

  /** What has been loaded before stays. */
  function enterErrorState(reason: 'offline' | 'failed'): void {
    loading.value = false
    // Stops `loadMore` from repeating a failing request as the user scrolls.
    finished.value = true
    if (items.value.length === 0) loadError.value = reason
  }

  // Doesn't wait for a running request: `fetchPage` begins a new one, which makes the old one
  // outdated.
  function resetAndLoad(): void {
    clearTimeout(searchTimer)
    items.value = []
    finished.value = false
    loadError.value = null
    searchKeyword = searchInput.value.trim()
    page = 1
    void fetchPage()
  }

  function loadMore(): void {
    if (!loading.value && !finished.value) void fetchPage()
  }

  async function retryLoad(): Promise<void> {
    if (consent.basicMode) {
      void consent.requestConsent()
      return
    }
    // `fetchPage` gives up at once while `net.online` is false, so the connection is probed first.
    await net.probeNow()
    resetAndLoad()
  }

  watch(searchInput, () => {
    clearTimeout(searchTimer)
    searchTimer = setTimeout(resetAndLoad, SEARCH_DELAY_MS)
  })
  watch(sortBy, resetAndLoad)
  whenBackOnline(() => {
    // A list that broke off after some pages has no `loadError` and is kept as it is.
    if (loadError.value) resetAndLoad()
  })
  onScopeDispose(() => {
    requests.cancel()
    clearTimeout(searchTimer)
  })

  if (consent.basicMode) void consent.requestConsent()
  resetAndLoad()

  return {
    items,
    loading,
    finished,
    loadError,
    searchInput,
    sortBy,
    loadMore,
    resetAndLoad,
    retryLoad,
  }
}
