import { type ReadBook, readRecordFile } from '@/core/formats/readRecordFile'
import { createBreather } from '@/core/longWork'
import { MAX_COLLECTION_DEPTH, flattenCollectionTree } from '@/core/records/collectionTree'
import type { RecordDestination, RecordFields } from '@/core/records/gameRecord'
import type { PlainMoveNode } from '@/core/types'
import { translate } from '@/locales'
import { libraryError } from '@/services/records/libraryError'
import type { useLibraryStore } from '@/stores/library'
import { PartlySavedError } from '@/stores/library/newItems'
import { type ImportEntry, entryDepth, sortEntries, sourceOf } from './importEntry'
import {
  bookCollectionFields,
  bookGameRecord,
  buildImportRecord,
  numberedTitle,
} from './importedFields'
import { importedCollections } from './importedCollections'
import { importedGames } from './importedGames'
import { insistUntil } from './importRequests'
import type { MissingMoves } from './missingMoves'

type Library = Pick<
  ReturnType<typeof useLibraryStore>,
  'collections' | 'ensureCollectionsLoaded' | 'catchUp' | 'createCollection' | 'createRecords'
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
}

export interface ImportResult {
  /** Saved games, the duplicates among them. */
  imported: number
  /** The names of files and of games in them that couldn't be read. */
  failed: string[]
  /** Games with a move that can't be played, where most of them end. */
  cutShort: ({ title: string } & MissingMoves)[]
  /** Games that wait on this device for their upload. */
  pending: number
  /** Games that the library had already. */
  duplicates: number
  /** The games lie in collections now, also those that the library had already. */
  isFiled: boolean
  /** What a stopped import left out. Of a single file its games are counted. */
  missingFiles: number
  missingGames: number
  /** Why the last of the failed ones failed, where its reader said so. */
  reason?: unknown
}

/**
 * Imports games, books and folders of them. What can't be read is counted and left out. A failure to
 * save ends the import with a `PartlySavedError`.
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
  const insist = insistUntil(shouldStop)
  await library.ensureCollectionsLoaded()
  checkDepth(library, entries, collectionId, keepStructure)
  const source = await sourceOf(entries)
  const collections = await importedCollections(library, source, destination, insist)
  const games = importedGames(library, destination, insist)
  const result: Omit<ImportResult, keyof typeof games.counts | 'isFiled'> = {
    failed: [],
    cutShort: [],
    missingFiles: 0,
    missingGames: 0,
  }
  const breathe = createBreather()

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
    if (!shouldStop()) await games.flush()
    tellMissing(waiting, leftGames)
    const isFiled = collectionId !== null || collections.hasAny()
    return { ...result, ...games.counts, isFiled }
  } catch (error) {
    throw new PartlySavedError(games.countSaved(), error)
  } finally {
    window.removeEventListener('beforeunload', askBeforeLeaving)
  }

  /** After a stop something may be left. What came to its end isn't gone on with later. */
  function tellMissing(files: readonly ImportEntry[], gamesOfBook: number): void {
    const unsent = games.unsent()
    const missing = gamesOfBook + unsent.length
    if (files.length + unsent.length === 0) collections.finish()
    else if (entries.length === 1 && missing > 0) result.missingGames = missing
    else result.missingFiles = new Set([...files, ...unsent]).size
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
    const folder = keepStructure
      ? await collections.makeFolders(entry.directories, collectionId)
      : collectionId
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
    const { name, games: chosen = book.books.map((_, index) => index) } = entry
    const isCollection = type === 'cbl'
    const collection_id = isCollection
      ? await collections.make({ ...bookCollectionFields(book, name), parent_id: folder })
      : folder
    await games.flush()
    for (const [done, index] of chosen.entries()) {
      if (shouldStop()) return chosen.length - done
      const { info, node } = book.books[index]
      if (node) {
        const record = isCollection
          ? bookGameRecord({ info, node }, index + 1, book, name)
          : buildImportRecord(node, info, name, numberedTitle(book, index + 1, name))
        await add({ ...record, collection_id }, entry, node)
      } else {
        result.failed.push(info.title?.trim() || numberedTitle(book, index + 1, name))
      }
      onBookProgress(done + 1 - games.unsent().length, chosen.length)
    }
    if (shouldStop()) return 0
    await games.flush()
    onBookProgress(chosen.length, chosen.length)
    return 0
  }

  async function add(
    record: RecordFields,
    entry: ImportEntry,
    { unplayed, isCut }: PlainMoveNode,
  ): Promise<void> {
    await breathe()
    const title = record.title ?? entry.name
    if (!(await games.add(record, entry))) result.failed.push(title)
    else if (unplayed || isCut) result.cutShort.push({ title, unplayed, isCut })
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
