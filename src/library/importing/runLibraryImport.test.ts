// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import type { ReadRecord } from '@/core/formats/readRecordFile'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import type { Collection } from '@/core/records/collection'
import type { RecordFields } from '@/core/records/gameRecord'
import { LARGEST_CONTENT, LONGEST_META, LONGEST_TEXT } from '@/core/records/recordLimits'
import { applyLocale } from '@/locales'
import { useAuthStore } from '@/stores/auth'
import { PartlySavedError } from '@/stores/library/newItems'
import type { ImportEntry } from './importEntry'
import { runLibraryImport } from './runLibraryImport'

beforeEach(() => {
  setActivePinia(createPinia())
  applyLocale('en-US')
})

/** Keeps what it is given, and names every collection by its path. */
function standInLibrary(collections: Pick<Collection, 'id' | 'title' | 'parent_id'>[] = []) {
  const records: RecordFields[] = []
  const made: string[] = []
  return {
    records,
    made,
    collections: collections as Collection[],
    ensureCollectionsLoaded: async () => {},
    createCollection: vi.fn(
      async ({ title, parent_id }: { title: string; parent_id?: string | null }) => {
        const id = parent_id ? `${parent_id}/${title}` : title
        made.push(id)
        return { id } as Collection
      },
    ),
    createRecords: vi.fn(async (batch: readonly RecordFields[]) => {
      records.push(...batch)
      return { saved: batch.length, pending: 0, duplicates: 1 }
    }),
  }
}

const node = () => stepListToNode('', ['h2e2'])

function game(name: string, directories: string[] = [], info = {}): ImportEntry {
  const parsed: ReadRecord = { type: 'game', node: node(), info }
  return { name, directories, parsed, read: () => Promise.reject(new Error('unreadable')) }
}

const broken = (): ImportEntry => ({ ...game('broken.xqf'), parsed: null })

it('makes the same tree of collections, each folder once', async () => {
  const library = standInLibrary([{ id: 'mine', title: 'Mine', parent_id: null }])
  const entries = [game('1', ['a', 'x']), broken(), game('2', ['b', 'x']), game('3', ['a', 'x'])]
  expect(await runLibraryImport(library, entries, { collectionId: 'mine' })).toMatchObject({
    imported: 3,
    failed: 1,
    duplicates: 1,
  })
  expect(library.made).toEqual(['mine/a', 'mine/a/x', 'mine/b', 'mine/b/x'])
  expect(library.records.map(({ title, collection_id }) => [title, collection_id])).toEqual([
    ['1', 'mine/a/x'],
    ['2', 'mine/b/x'],
    ['3', 'mine/a/x'],
  ])
})

it('writes nothing when only one of the folders would lie too deep', async () => {
  const library = standInLibrary()
  const deep = Array.from({ length: 12 }, (_, level) => String(level))
  const book = { ...game('book.cbl', deep) }
  await expect(runLibraryImport(library, [game('1', deep), book])).rejects.toThrow('12')
  expect(library.records).toEqual([])
  await expect(runLibraryImport(library, [game('1', deep)])).resolves.toMatchObject({ imported: 1 })
})

it('numbers untitled games by their place in the book, also when some are left out', async () => {
  const library = standInLibrary()
  const titles = ['First', '', '', 'Last']
  const books = titles.map((title) => ({
    info: { title },
    node: title === 'First' ? null : node(),
  }))
  const parsed: ReadRecord = { type: 'cbl', book: { info: { name: 'Openings' }, books } }
  const entry = { ...game('file.cbl'), parsed, games: [0, 2, 3] }
  const onBookProgress = vi.fn()
  expect(await runLibraryImport(library, [entry], { onBookProgress })).toMatchObject({
    imported: 2,
    failed: 1,
  })
  expect(library.made).toEqual(['Openings'])
  expect(library.records.map(({ title }) => title)).toEqual(['Openings – game 3', 'Last'])
  expect(onBookProgress).toHaveBeenLastCalledWith(3, 3)
})

it('puts the games of a text where single ones go', async () => {
  const library = standInLibrary()
  const books = [{ title: 'First' }, { red: 'A', black: 'B' }, {}].map((info) => ({
    info,
    node: node(),
  }))
  const parsed: ReadRecord = { type: 'games', book: { info: {}, books } }
  await runLibraryImport(library, [{ ...game('club.pgn', ['a']), parsed }])
  expect(library.made).toEqual(['a'])
  expect(library.records.map(({ title, collection_id }) => [title, collection_id])).toEqual([
    ['First', 'a'],
    ['A vs B', 'a'],
    ['club – game 3', 'a'],
  ])
})

it('cuts what the server would refuse together with its whole batch', async () => {
  const library = standInLibrary()
  const long = '长'.repeat(LONGEST_META)
  const huge = game('huge.xqf')
  if (huge.parsed?.type === 'game') huge.parsed.node.comment = 'x'.repeat(LARGEST_CONTENT)
  const info = { title: long, red: long, event: long, remark: long, date: '2026' }
  const result = await runLibraryImport(library, [game('1', [], info), huge])
  expect(result).toMatchObject({ imported: 1, failed: 1 })
  const [{ title, red_player, meta }] = library.records
  expect([title?.length, red_player?.length]).toEqual([LONGEST_TEXT, LONGEST_TEXT])
  expect(JSON.stringify(meta).length).toBeLessThanOrEqual(LONGEST_META)
  expect(meta).toMatchObject({ date: '2026', source_file: '1' })
})

it('makes no other collections when it is tried again', async () => {
  const library = standInLibrary()
  const parsed: ReadRecord = {
    type: 'cbl',
    book: { info: {}, books: [{ info: {}, node: node() }] },
  }
  const entries = [1, 2].map(() => ({ ...game('Book.cbl', ['a']), parsed }))
  const madeCollections = new Map<string, string>()
  library.createRecords.mockRejectedValueOnce(new Error('Offline'))
  await expect(runLibraryImport(library, entries, { madeCollections })).rejects.toThrow('Offline')
  await runLibraryImport(library, entries, { madeCollections })
  expect(library.made).toEqual(['a', 'a/Book', 'a/Book'])
})

it('sends nothing more once it is stopped, and tells what was saved before a failure', async () => {
  const entries = Array.from({ length: 1100 }, (_, index) => game(String(index)))
  const library = standInLibrary()
  const shouldStop = () => library.records.length > 0
  expect(await runLibraryImport(library, entries, { shouldStop })).toMatchObject({ imported: 500 })

  library.createRecords.mockRejectedValueOnce(new PartlySavedError(100, new Error('Offline')))
  const failing = runLibraryImport(library, entries)
  await expect(failing).rejects.toMatchObject({ saved: 100, message: 'Offline' })
})

it('brings nothing more to the library of who signs in meanwhile', async () => {
  const entries = Array.from({ length: 1100 }, (_, index) => game(String(index)))
  const library = standInLibrary()
  library.createRecords.mockImplementationOnce(async ({ length }) => {
    useAuthStore().applyLoginResponse({ access_token: 'b', refresh_token: 's', user: { id: 'b' } })
    return { saved: length, pending: 0, duplicates: 0 }
  })
  await expect(runLibraryImport(library, entries)).rejects.toMatchObject({ saved: 500 })
  expect(library.records).toEqual([])
})
