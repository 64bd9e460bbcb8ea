import { storeToRefs } from 'pinia'
import { type ReadBook, readRecordFile } from '@/core/formats/readRecordFile'
import { createBreather } from '@/core/longWork'
import { MAX_COLLECTION_DEPTH, flattenCollectionTree } from '@/core/records/collectionTree'
import type { RecordDestination, RecordFields } from '@/core/records/gameRecord'
import { LARGEST_CONTENT } from '@/core/records/recordLimits'
import { translate } from '@/locales'
import { accountTicket } from '@/services/records/accountTicket'
import { libraryError } from '@/services/records/libraryError'
import { jsonSize, MAX_BATCH_BYTES, MAX_BATCH_COUNT } from '@/services/records/splitIntoBatches'
import { useAuthStore } from '@/stores/auth'
import type { useLibraryStore } from '@/stores/library'
import { PartlySavedError } from '@/stores/library/newItems'
import { type ImportEntry, entryDepth } from './importEntry'
import {
  bookCollectionFields,
  bookGameRecord,
  buildImportRecord,
  cutTitle,
  numberedTitle,
} from './importedFields'

type Library = Pick<
  ReturnType<typeof useLibraryStore>,
  'collections' | 'ensureCollectionsLoaded' | 'createCollection' | 'createRecords'
>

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
  /** Those that the import makes, by their places. Who tries it again hands them in, and gets no others. */
  madeCollections?: Map<string, string>
}

export interface ImportResult {
  /** Saved games, the duplicates among them. */
  imported: number
  /** What couldn't be read. */
  failed: number
  /** Games that wait on this device for their upload. */
  pending: number
  /** Games that the library had already. */
  duplicates: number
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
    madeCollections = new Map(),
  }: ImportOptions = {},
): Promise<ImportResult> {
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)
  await library.ensureCollectionsLoaded()
  checkDepth(library, entries, collectionId, keepStructure)

  const result: ImportResult = { imported: 0, failed: 0, pending: 0, duplicates: 0 }
  const breathe = createBreather()
  let batch: RecordFields[] = []
  let batchBytes = 0

  try {
    for (const [index, entry] of entries.entries()) {
      if (shouldStop()) return result
      await importEntry(entry, index)
      onProgress(index + 1, entries.length)
    }
    if (!shouldStop()) await flush()
    return result
  } catch (error) {
    const saved = error instanceof PartlySavedError ? error.saved : 0
    throw new PartlySavedError(result.imported + saved, error)
  }

  async function importEntry(entry: ImportEntry, index: number): Promise<void> {
    const parsed = await readEntry(entry).catch((error: unknown) => {
      result.reason = error
      return null
    })
    if (!parsed) {
      result.failed += 1
      return
    }
    const folder = keepStructure ? await makeFolders(entry.directories) : collectionId
    if (parsed.type !== 'game') {
      await importBook(parsed, entry, folder, `${folder}#${index}`)
      return
    }
    const title = entry.name.replace(/\.[^.]*$/, '')
    await add({
      ...buildImportRecord(parsed.node, parsed.info, entry.name, title),
      collection_id: folder,
    })
  }

  async function importBook(
    { type, book }: ReadBook,
    { name, games = book.books.map((_, index) => index) }: ImportEntry,
    folder: string | null,
    place: string,
  ): Promise<void> {
    const isCollection = type === 'cbl'
    const collection_id = isCollection
      ? await makeCollection(place, { ...bookCollectionFields(book, name), parent_id: folder })
      : folder
    await flush()
    for (const [done, index] of games.entries()) {
      if (shouldStop()) return
      const { info, node } = book.books[index]
      if (node) {
        const record = isCollection
          ? bookGameRecord({ info, node }, index + 1, book, name)
          : buildImportRecord(node, info, name, numberedTitle(book, index + 1, name))
        await add({ ...record, collection_id })
      } else {
        result.failed += 1
      }
      onBookProgress(done + 1 - batch.length, games.length)
    }
    if (shouldStop()) return
    await flush()
    onBookProgress(games.length, games.length)
  }

  async function add(record: RecordFields): Promise<void> {
    await breathe()
    const bytes = jsonSize(record)
    if (bytes > LARGEST_CONTENT && jsonSize(record.content) > LARGEST_CONTENT) {
      result.failed += 1
      return
    }
    if (batchBytes + bytes > MAX_BATCH_BYTES) await flush()
    batch.push(record)
    batchBytes += bytes
    if (batch.length >= MAX_BATCH_COUNT) await flush()
  }

  async function flush(): Promise<void> {
    const records = batch
    batch = []
    batchBytes = 0
    if (records.length === 0) return
    checkAccount()
    const { saved, pending, duplicates } = await library.createRecords(records, destination)
    result.imported += saved
    result.pending += pending
    result.duplicates += duplicates
  }

  /** Each folder becomes one collection, however many games it holds. */
  async function makeFolders(names: readonly string[]): Promise<string | null> {
    let parent_id = collectionId
    let path = `${collectionId}`
    for (const name of names) {
      path += `/${name}`
      parent_id = await makeCollection(path, { title: cutTitle(name), parent_id })
    }
    return parent_id
  }

  async function makeCollection(
    place: string,
    fields: Parameters<Library['createCollection']>[0],
  ): Promise<string> {
    const known = madeCollections.get(place)
    if (known) return known
    checkAccount()
    const { id } = await library.createCollection(fields, destination)
    madeCollections.set(place, id)
    return id
  }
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
