/*
 * Loads one level of the published collections at a time, either the top or the inside of one
 * collection. Opening a level takes a token from the shared guard, then fetches page after page
 * and replaces the whole level after each one. A load that has been overtaken by a later one stops
 * without touching what is shown. The level before stays in place until the first page of the new
 * one arrives.
 */
import { ref, shallowRef } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { apiData } from '@/services/records/apiData'
import { type CollectionDetail, collectionsApi } from '@/services/records/collectionsApi'

const PAGE_SIZE = 50

/** One level of the featured collections; `path` leads to it from the top. */
interface FeaturedLevel {
  path: CollectionDetail['breadcrumb']
  description: string
  collections: readonly Collection[]
  records: readonly GameRecord[]
}

/** Goes through what the server publishes for everybody. */
export function useFeatured() {
  const level = shallowRef<FeaturedLevel | null>(null)
  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  const loads = latestOnly()

  /** "" opens the top. */
  async function open(id: string): Promise<void> {
    const isWanted = loads.begin()
    state.value = 'loading'
    try {
      await (id ? loadCollection(id, isWanted) : loadTop(isWanted))
    } catch {
      // Pages that were shown before the failure stay in the level; only the state changes.
      if (isWanted()) state.value = 'failed'
    }
  }

  async function loadTop(isWanted: () => boolean): Promise<void> {
    const load = async (page: number) =>
      (await apiData(collectionsApi.listOfficial(null, page, PAGE_SIZE))).items ?? []
    await eachPage(load, isWanted, (collections) => {
      show({ path: [], description: '', collections, records: [] })
    })
  }

  async function loadCollection(id: string, isWanted: () => boolean): Promise<void> {
    // Each page brings these details anew and the latest ones win, while the records add up in
    // eachPage. They are set in load, which runs before the show callback reads them.
    let path: FeaturedLevel['path'] = []
    let description = ''
    let collections: readonly Collection[] = []
    const load = async (page: number) => {
      const detail = await apiData(collectionsApi.detail(id, page, PAGE_SIZE))
      path = detail.breadcrumb ?? []
      description = detail.collection.description ?? ''
      collections = detail.children ?? []
      return detail.items ?? []
    }
    await eachPage(load, isWanted, (records) => {
      show({ path, description, collections, records })
    })
  }

  function show(found: FeaturedLevel): void {
    level.value = found
    state.value = 'ready'
  }

  return { level, state, open }
}

/** Shows the first page as soon as it is there, and the next ones while full ones come. */
async function eachPage<Item>(
  load: (page: number) => Promise<readonly Item[]>,
  isWanted: () => boolean,
  show: (items: readonly Item[]) => void,
): Promise<void> {
  // Grows over the pages. Callers get a copy, so a level already shown doesn't change when more is
  // pushed.
  const items: Item[] = []
  for (let page = 1; ; page += 1) {
    const next = await load(page)
    if (!isWanted()) return
    items.push(...next)
    show([...items])
    // A page that isn't full is the last: 120 items take three requests, of 50, 50 and 20. Exactly
    // 50 take a second one, which comes back empty.
    if (next.length < PAGE_SIZE) return
  }
}
