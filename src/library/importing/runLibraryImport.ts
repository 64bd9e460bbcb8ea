import { storeToRefs } from 'pinia'
import { type ReadBook, readRecordFile } from '@/core/formats/readRecordFile'
import { createBreather } from '@/core/longWork'
import { MAX_COLLECTION_DEPTH, flattenCollectionTree } from '@/core/records/collectionTree'
import type { RecordDestination, RecordFields } from '@/core/records/gameRecord'
import { LARGEST_CONTENT } from '@/core/records/recordLimits'
import type { PlainMoveNode } from '@/core/types'
import { translate } from '@/locales'
import { randomRef } from '@/services/randomRef'
import { accountTicket } from '@/services/records/accountTicket'
import { isUnanswered, libraryError } from '@/services/records/libraryError'
import { jsonSize, MAX_BATCH_BYTES, MAX_BATCH_COUNT } from '@/services/records/splitIntoBatches'
import { useAuthStore } from '@/stores/auth'
import type { useLibraryStore } from '@/stores/library'
import { PartlySavedError } from '@/stores/library/newItems'
import { type ImportEntry, entryDepth, sortEntries } from './importEntry'
import {
  bookCollectionFields,
  bookGameRecord,
  buildImportRecord,
  cutTitle,
  numberedTitle,
} from './importedFields'
import { forgetUnfinished, noteUnfinished, unfinishedCollections } from './unfinishedImport'

type Library = Pick<
  ReturnType<typeof useLibraryStore>,
  'collections' | 'ensureCollectionsLoaded' | 'catchUp' | 'createCollection' | 'createRecords'
>
type NewCollection = Parameters<Library['createCollection']>[0]

const CLIENT_ID_LENGTH = 32
/** How long to wait before each further try when the network is gone. */
const RETRIES_MS = [1000, 4000, 15_000]
const STOP_POLL_MS = 250

export interface ImportOptions {
  /** Where everything goes; null for the top level. */
  collectionId?: string | null
  /** Whether folders become collections. */
  keepStructure?: boolean
  destination?: RecordDestination
  onProgress?: (done: number, total: number) => void
  /** Games of the book that is being imported. */
  onBookProgress?: (done: number, total: number) => void
  shouldStop?: () => boolean
}

export interface ImportResult {
  /** Saved games, the duplicates among them. */
  imported: number
  /** The names of files and of games in them that couldn't be read. */
  failed: string[]
  /** Games with a move that can't be played, where most of them end. */
  cutShort: { title: string; move: string }[]
  /** Games that wait on this device for their upload. */
  pending: number
  /** Games that the library had already. */
  duplicates: number
  /** What a stopped import left out. Of a single file its games are counted. */
  missingFiles: number
  missingGames: number
  /** Why the last of the failed ones failed, where its reader said so. */
  reason?: unknown
}

/**
 * Imports games, books and folders of them. What can't be read is counted and left out. A failure to
 * save ends the import with a `PartlySavedError`. Nothing is kept of a game once it is sent.
 */
export async function runLibraryImport(
  library: Library,
  entries: readonly ImportEntry[],
  {
    collectionId = null,
    keepStructure = true,
    destination = 'local',
    onProgress = () => {},
    onBookProgress = () => {},
    shouldStop = () => false,
  }: ImportOptions = {},
): Promise<ImportResult> {
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)
  await library.ensureCollectionsLoaded()
  checkDepth(library, entries, collectionId, keepStructure)
  const unfinished = unfinishedCollections()
  // An earlier import may have made some without hearing of it.
  if (unfinished.size > 0) await library.catchUp()

  const result: ImportResult = {
    imported: 0,
    failed: [],
    cutShort: [],
    pending: 0,
    duplicates: 0,
    missingFiles: 0,
    missingGames: 0,
  }
  const breathe = createBreather()
  /** The collections of this import by their places, and what it named them. */
  const collections = new Map<string, string>()
  const clientIds = new Set<string>()
  let batch: { record: RecordFields; entry: ImportEntry }[] = []
  let batchBytes = 0
  /** Of a batch that couldn't be sent whole. A later try may have come less far. */
  let savedOfBatch = 0

  window.addEventListener('beforeunload', askBeforeLeaving)
  try {
    const waiting = sortEntries(entries)
    let leftGames = 0
    while (waiting.length > 0 && !shouldStop()) {
      leftGames = await importEntry(waiting[0])
      if (leftGames > 0) break
      waiting.shift()
      onProgress(entries.length - waiting.length, entries.length)
    }
    if (!shouldStop()) await flush()
    tellMissing(waiting, leftGames)
    return result
  } catch (error) {
    throw new PartlySavedError(result.imported + savedOfBatch, error)
  } finally {
    window.removeEventListener('beforeunload', askBeforeLeaving)
  }

  /** After a stop something may be left. What came to its end isn't gone on with later. */
  function tellMissing(files: readonly ImportEntry[], games: number): void {
    const unsent = batch.length
    if (files.length + unsent === 0) forgetUnfinished(clientIds)
    else if (entries.length === 1 && games + unsent > 0) result.missingGames = games + unsent
    else result.missingFiles = new Set([...files, ...batch.map(({ entry }) => entry)]).size
  }

  /** Answers how many games of a book were left out by a stop. */
  async function importEntry(entry: ImportEntry): Promise<number> {
    const parsed = await readEntry(entry).catch((error: unknown) => {
      result.reason = error
      return null
    })
    if (!parsed) {
      result.failed.push([...entry.directories, entry.name].join('/'))
      return 0
    }
    const folder = keepStructure ? await makeFolders(entry.directories) : collectionId
    if (parsed.type !== 'game') return importBook(parsed, entry, folder)
    const title = entry.name.replace(/\.[^.]*$/, '')
    const record = buildImportRecord(parsed.node, parsed.info, entry.name, title)
    await add({ ...record, collection_id: folder }, entry, parsed.node)
    return 0
  }

  async function importBook(
    { type, book }: ReadBook,
    entry: ImportEntry,
    folder: string | null,
  ): Promise<number> {
    const { name, games = book.books.map((_, index) => index) } = entry
    const isCollection = type === 'cbl'
    const collection_id = isCollection
      ? await makeCollection({ ...bookCollectionFields(book, name), parent_id: folder })
      : folder
    await flush()
    for (const [done, index] of games.entries()) {
      if (shouldStop()) return games.length - done
      const { info, node } = book.books[index]
      if (node) {
        const record = isCollection
          ? bookGameRecord({ info, node }, index + 1, book, name)
          : buildImportRecord(node, info, name, numberedTitle(book, index + 1, name))
        await add({ ...record, collection_id }, entry, node)
      } else {
        result.failed.push(info.title?.trim() || numberedTitle(book, index + 1, name))
      }
      onBookProgress(done + 1 - batch.length, games.length)
    }
    if (shouldStop()) return 0
    await flush()
    onBookProgress(games.length, games.length)
    return 0
  }

  async function add(
    fields: RecordFields,
    entry: ImportEntry,
    { unplayed }: PlainMoveNode,
  ): Promise<void> {
    await breathe()
    const record = { ...fields, client_id: randomRef(CLIENT_ID_LENGTH) }
    const bytes = jsonSize(record)
    if (bytes > LARGEST_CONTENT && jsonSize(record.content) > LARGEST_CONTENT) {
      result.failed.push(record.title ?? entry.name)
      return
    }
    if (unplayed) result.cutShort.push({ title: record.title ?? entry.name, move: unplayed })
    if (batchBytes + bytes > MAX_BATCH_BYTES) await flush()
    batch.push({ record, entry })
    batchBytes += bytes
    if (batch.length >= MAX_BATCH_COUNT) await flush()
  }

  async function flush(): Promise<void> {
    const records = batch.map(({ record }) => record)
    batch = []
    batchBytes = 0
    if (records.length === 0) return
    const { saved, pending, duplicates } = await insist(() => send(records))
    savedOfBatch = 0
    result.imported += saved
    result.pending += pending
    result.duplicates += duplicates
  }

  async function send(records: readonly RecordFields[]) {
    try {
      return await library.createRecords(records, destination)
    } catch (error) {
      const saved = error instanceof PartlySavedError ? error.saved : 0
      savedOfBatch = Math.max(savedOfBatch, saved)
      throw error
    }
  }

  /** Each folder becomes one collection, however many games it holds. */
  async function makeFolders(names: readonly string[]): Promise<string | null> {
    let parent_id = collectionId
    let path = ''
    for (const name of names) {
      path += `/${name}`
      const known = collections.get(path)
      parent_id = known ?? (await makeCollection({ title: cutTitle(name), parent_id }))
      collections.set(path, parent_id)
    }
    return parent_id
  }

  async function makeCollection(fields: NewCollection): Promise<string> {
    const begun = takeUnfinished(fields)
    if (begun) return begun
    const client_id = randomRef(CLIENT_ID_LENGTH)
    clientIds.add(client_id)
    noteUnfinished(client_id)
    const named = { ...fields, client_id }
    return (await insist(() => library.createCollection(named, destination))).id
  }

  /** A collection of this name that an earlier import left unfinished at the same place. */
  function takeUnfinished({ title, parent_id = null }: NewCollection): string | null {
    if (unfinished.size === 0) return null
    const begun = library.collections.find(
      (item) =>
        unfinished.has(item.client_id ?? '') &&
        item.parent_id === parent_id &&
        item.title === title.trim(),
    )
    if (!begun?.client_id) return null
    unfinished.delete(begun.client_id)
    clientIds.add(begun.client_id)
    return begun.id
  }

  /** Tries again while the network is gone. Nothing is made twice, since all of it has a `client_id`. */
  async function insist<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    for (const wait of RETRIES_MS) {
      checkAccount()
      try {
        return await ask()
      } catch (error) {
        if (!isUnanswered(error)) throw error
        await pause(wait)
        if (shouldStop()) throw error
      }
    }
    checkAccount()
    return ask()
  }

  async function pause(wait: number): Promise<void> {
    for (let left = wait; left > 0 && !shouldStop(); left -= STOP_POLL_MS) {
      await new Promise((resolve) => setTimeout(resolve, STOP_POLL_MS))
    }
  }
}

/** The browser asks its own question. Older ones do so for the value only. */
function askBeforeLeaving(event: BeforeUnloadEvent): void {
  event.preventDefault()
  event.returnValue = true
}

/** Before anything is written: half a tree of folders would help nobody. */
function checkDepth(
  { collections }: Library,
  entries: readonly ImportEntry[],
  collectionId: string | null,
  keepStructure: boolean,
): void {
  const target = flattenCollectionTree(collections).find(({ id }) => id === collectionId)
  const base = target ? target.depth + 1 : 0
  if (entries.some((entry) => base + entryDepth(entry, keepStructure) > MAX_COLLECTION_DEPTH)) {
    throw libraryError('maxDepth', translate, { max: MAX_COLLECTION_DEPTH })
  }
}

async function readEntry({ parsed, read }: ImportEntry) {
  return parsed ?? readRecordFile(await read())
}
