/*
 * Puts together the library's home from a remembered snapshot and the live library. A visit
 * restores the snapshot of the signed-in account, then loads only if that is due. A load refreshes
 * the library first, asks for recent items and the uncategorized count, and remembers the result
 * as the new snapshot. The owner is compared again after waiting, so an answer for one account
 * isn't stored or shown under another.
 */
import { computed, ref } from 'vue'
import type { Collection } from '@/core/records/collection'
import { flattenCollectionTree } from '@/core/records/collectionTree'
import { apiData } from '@/services/records/apiData'
import { recentApi } from '@/services/records/recentApi'
import { createSharedLoad } from '@/services/records/sharedLoad'
import { useLibraryStore } from '@/stores/library'
import { useLibraryHomeStore } from '@/stores/libraryHome'
import { useAuth } from '@/stores/useAuth'

const MOST_RECENT = 6

/** The home has room for a few: those come first in which something changed last, however deep. */
export function rootsByChange(collections: readonly Collection[]): Collection[] {
  const roots: { root: Collection; changed: string }[] = []
  for (const item of flattenCollectionTree(collections)) {
    const { depth, updated_at = '' } = item
    if (depth === 0) roots.push({ root: item, changed: updated_at })
    // Relies on the flattened tree giving a root before everything inside it: the last root added
    // is the one around this item.
    const [last] = roots.slice(-1)
    // Dates are compared as text, which is right only while they share one format with the year
    // first. A missing date counts as the oldest.
    if (last.changed < updated_at) last.changed = updated_at
  }
  return roots
    .toSorted((a, b) => (a.changed === b.changed ? 0 : a.changed > b.changed ? -1 : 1))
    .map(({ root }) => root)
}

/** What the home of the library shows: at once what it showed last, and then what there is. */
export function useLibraryHome() {
  const library = useLibraryStore()
  const home = useLibraryHomeStore()
  const { isLoggedIn, user } = useAuth()
  const owner = computed(() => (isLoggedIn.value ? (user.value?.id ?? '') : ''))

  const snapshot = computed(() => (home.current?.owner === owner.value ? home.current : null))
  const roots = computed(() => rootsByChange(library.collections))
  const isKnown = computed(() => library.loadedOwner === owner.value)
  // Until the library has loaded for this account, the remembered collections fill in for its own.
  const collections = computed(() =>
    isKnown.value || !snapshot.value ? roots.value : snapshot.value.collections,
  )
  const recent = computed(() => snapshot.value?.recent ?? [])
  const uncategorizedCount = computed(() => snapshot.value?.uncategorizedCount ?? 0)
  const state = ref<'loading' | 'failed' | 'ready'>('loading')

  const { refresh, reload } = createSharedLoad(async () => {
    const asked = owner.value
    await library.refresh()
    // Either request may fail without failing the load; its earlier value is then kept. One item
    // per page is enough, as only the total is used.
    const [reading, uncategorized] = await Promise.allSettled([
      apiData(recentApi.list(MOST_RECENT)),
      library.list({ uncategorized: true, pageSize: 1 }),
    ])
    if (!asked || owner.value !== asked) return
    const isRead = reading.status === 'fulfilled'
    const isCounted = uncategorized.status === 'fulfilled'
    home.remember({
      owner: asked,
      collections: roots.value,
      recent: isRead ? (reading.value.items ?? []) : recent.value,
      uncategorizedCount: isCounted ? uncategorized.value.total : uncategorizedCount.value,
    })
  })

  /** Loads where nothing is remembered, or something has changed since. */
  async function visit(): Promise<void> {
    const asked = owner.value
    if (!asked) return
    await home.restore(asked)
    if (owner.value !== asked) return
    // Runs even when the snapshot is still live, because a first visit loads in either case.
    const isFirst = home.beginVisit(asked)
    if (isFirst || !snapshot.value?.live) await load(reload)
    else state.value = 'ready'
  }

  /** Answers the failure, if there was one. */
  async function load(run = refresh): Promise<unknown> {
    const asked = owner.value
    state.value = 'loading'
    const failure = await run().then(
      () => null,
      (error: unknown) => error,
    )
    // After a change of account the state belongs to the other account's load.
    if (owner.value === asked) state.value = failure ? 'failed' : 'ready'
    return failure
  }

  return {
    isLoggedIn,
    owner,
    snapshot,
    collections,
    recent,
    uncategorizedCount,
    state,
    visit,
    load,
  }
}
