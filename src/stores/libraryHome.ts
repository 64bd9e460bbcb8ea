import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import { isLongAgo } from '@/core/isLongAgo'
import type { Collection } from '@/core/records/collection'
import { readWhole } from '@/core/numbers'
import { isJsonObject } from '@/core/records/jsonValue'
import { readStoredJson, removeStored, writeStoredJson } from '@/services/keyValueStorage'
import { platform } from '@/services/platform'
import type { RecentItem } from '@/services/records/recentApi'

const SNAPSHOT_KEY = 'qvo.library.home'
const SNAPSHOT_VERSION = 1
const MOST_STORED = 6
const LONGEST_DESCRIPTION = 200
/** Cards fall due meanwhile, and a page may stay open for weeks. */
const FRESH_MS = 60 * 60_000

/** What the home of the library shows of a collection. */
export type HomeCollection = Pick<Collection, 'id' | 'title' | 'kind' | 'parent_id'> &
  Partial<
    Pick<
      Collection,
      | 'description'
      | 'item_count'
      | 'due_count'
      | 'children_count'
      | 'is_public'
      | 'origin'
      | 'cover_image'
    >
  >

export interface HomeContent {
  /** The account, "" for nobody. */
  owner: string
  collections: HomeCollection[]
  recent: RecentItem[]
  uncategorizedCount: number
}

/** Remembers the home of the library, so that the next visit shows it at once. */
export const useLibraryHomeStore = defineStore('libraryHome', () => {
  /** `live` while it shows what the server has, as far as this run knows. */
  const current = shallowRef<(HomeContent & { live: boolean }) | null>(null)
  /** The account whose stored home was looked up. */
  const checked = ref<string | null>(null)
  /** Goes up with every game that the server knows to be read, or may know. */
  const reads = ref(0)
  let hiddenAt = Date.now()
  /** When the accounts' homes were asked for. */
  const visits = new Map<string, number>()
  const restores = latestOnly()

  async function restore(owner: string): Promise<void> {
    const isCurrent = restores.begin()
    if (current.value?.owner !== owner && checked.value !== owner) {
      const stored = await readSnapshot(owner)
      if (!isCurrent()) return
      if (stored && current.value?.owner !== owner) current.value = { ...stored, live: false }
    }
    checked.value = owner
  }

  function remember(content: HomeContent): void {
    current.value = { ...content, live: true }
    checked.value = content.owner
    void writeSnapshot(content)
  }

  /** The next user must not find the titles. A native shell keeps one home for each account. */
  function forget(): void {
    restores.cancel()
    current.value = null
    checked.value = null
    removeStored(SNAPSHOT_KEY)
  }

  /** What it shows has changed: the next visit loads it anew. */
  function outdate(): void {
    if (current.value) current.value = { ...current.value, live: false }
  }

  /** The server hears of a game some time after it was opened. Its reader may be back here by then. */
  function noteRead(): void {
    outdate()
    reads.value += 1
  }

  /** Another device may have read on meanwhile. To go on from the old place here would undo that. */
  function followPage(): void {
    if (document.visibilityState === 'hidden') hiddenAt = Date.now()
    else if (isLongAgo(hiddenAt)) noteRead()
  }
  if (typeof document !== 'undefined') document.addEventListener('visibilitychange', followPage)

  /** Whether this is the account's first visit since the application was opened, or for an hour. */
  function beginVisit(owner: string): boolean {
    const last = visits.get(owner)
    // The device's clock may have been set back.
    if (last !== undefined && Math.abs(Date.now() - last) < FRESH_MS) return false
    visits.set(owner, Date.now())
    outdate()
    return true
  }

  return { current, checked, restore, remember, forget, outdate, reads, noteRead, beginVisit }
})

async function readSnapshot(owner: string): Promise<HomeContent | null> {
  const files = platform.nativeRecordFiles
  const stored = files
    ? await files.read(snapshotFile(owner)).catch(() => null)
    : readStoredJson(SNAPSHOT_KEY)
  return parseSnapshot(stored, owner)
}

async function writeSnapshot(content: HomeContent): Promise<void> {
  const files = platform.nativeRecordFiles
  const snapshot = toSnapshot(content)
  if (files) await files.write(snapshotFile(content.owner), snapshot).catch(() => {})
  else writeStoredJson(SNAPSHOT_KEY, snapshot)
}

const snapshotFile = (owner: string) =>
  `library-home-${owner.replace(/[^A-Za-z0-9_-]/g, '_') || 'guest'}.json`

/** The beginning of the lists, and of each item only what the home shows. */
function toSnapshot({ owner, collections, recent, uncategorizedCount }: HomeContent) {
  return {
    v: SNAPSHOT_VERSION,
    owner,
    collections: collections.slice(0, MOST_STORED).map(toStoredCollection),
    recent: recent.slice(0, MOST_STORED).map(({ record, ...item }) => ({
      ...item,
      record: record && { ...record, content: undefined },
    })),
    uncategorizedCount: readWhole(uncategorizedCount),
    savedAt: new Date().toISOString(),
  }
}

function toStoredCollection(collection: HomeCollection): HomeCollection {
  const { id, title, kind, item_count, due_count, children_count } = collection
  const { is_public, origin, cover_image } = collection
  const description = collection.description?.slice(0, LONGEST_DESCRIPTION)
  const shown = { id, title, kind, description, item_count, due_count, children_count }
  return { ...shown, is_public, origin, cover_image, parent_id: null }
}

function parseSnapshot(stored: unknown, owner: string): HomeContent | null {
  if (!isJsonObject(stored) || stored.v !== SNAPSHOT_VERSION || stored.owner !== owner) return null
  const { collections, recent, uncategorizedCount } = stored
  if (!Array.isArray(collections) || !Array.isArray(recent)) return null
  return {
    owner,
    collections: collections.filter(isHomeCollection),
    recent: recent.filter(isRecentItem),
    uncategorizedCount: readWhole(uncategorizedCount),
  }
}

// Only this store writes these lists, so an id stands for the whole shape.
const hasId = (value: unknown) =>
  isJsonObject(value) && typeof value.id === 'string' && value.id !== ''
const isHomeCollection = (value: unknown): value is HomeCollection => hasId(value)
const isRecentItem = (value: unknown): value is RecentItem => hasId(value)
