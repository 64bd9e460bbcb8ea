// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type ReadRecord, readTextRecords } from '@/core/formats/readRecordFile'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import type { Collection } from '@/core/records/collection'
import type { RecordFields } from '@/core/records/gameRecord'
import { LARGEST_CONTENT, LONGEST_META, LONGEST_TEXT } from '@/core/records/recordLimits'
import { applyLocale } from '@/locales'
import { HttpError } from '@/services/httpRequest'
import { LibraryError } from '@/services/records/libraryError'
import { useAuthStore } from '@/stores/auth'
import { PartlySavedError } from '@/stores/library/newItems'
import type { ImportEntry } from './importEntry'
import { importResultText } from './importResultText'
import { runLibraryImport } from './runLibraryImport'

// What an import leaves unfinished is remembered in localStorage, so without clearing it one test
// would go on with the collections of another. The locale is fixed because some tests compare
// whole phrases.
beforeEach(() => {
  setActivePinia(createPinia())
  applyLocale('en-US')
  localStorage.clear()
})
// Put here rather than at the end of a test, so that the real timers also come back after a
// failure.
afterEach(() => void vi.useRealTimers())

/** Keeps what it is given, and names every collection by its path. */
function standInLibrary(
  present: Pick<Collection, 'id' | 'title' | 'parent_id' | 'client_id'>[] = [],
) {
  const records: RecordFields[] = []
  const made: string[] = []
  // The same array that the caller gave, not a copy. New collections are pushed into it, where a
  // later import looks for unfinished ones.
  const collections = present as Collection[]
  return {
    records,
    made,
    collections,
    ensureCollectionsLoaded: async () => {},
    catchUp: async () => {},
    createCollection: vi.fn(
      async (
        fields: Pick<Collection, 'title'> & {
          parent_id?: string | null
          client_id?: string | null
        },
      ) => {
        const { title, parent_id = null } = fields
        // The title x under mine/2 gives mine/2/x, so the list of ids shows the whole tree and the
        // order in which it was made.
        const id = parent_id ? `${parent_id}/${title}` : title
        made.push(id)
        // The fields keep their client_id, by which a second import recognizes a collection that
        // it may go on with.
        const collection = { ...fields, id, parent_id } as Collection
        collections.push(collection)
        return collection
      },
    ),
    createRecords: vi.fn(async (batch: readonly RecordFields[]) => {
      records.push(...batch)
      // One duplicate is reported for each request, however many games it holds, so the sum of
      // duplicates tells how many requests were made.
      return { saved: batch.length, pending: 0, duplicates: 1 }
    }),
  }
}

/**
 * Made anew on each call, so that a test can change one node without touching the others.
 */
const node = () => stepListToNode('', ['h2e2'])

function game(name: string, directories: string[] = [], info = {}): ImportEntry {
  const parsed: ReadRecord = { type: 'game', node: node(), info }
  // Reading again fails, so a game can only arrive through what is already parsed.
  return { name, directories, parsed, read: () => Promise.reject(new Error('unreadable')) }
}

/**
 * With nothing parsed, the import has to read the file, which fails.
 */
const broken = (): ImportEntry => ({ ...game('broken.xqf'), parsed: null })

it('makes the same tree of collections, each folder once, in the order of the names', async () => {
  const library = standInLibrary([{ id: 'mine', title: 'Mine', parent_id: null }])
  const entries = [
    game('10', ['2', 'x']),
    broken(),
    game('1', ['10', 'x']),
    game('9', ['2', 'x']),
    game('Last'),
  ]
  expect(await runLibraryImport(library, entries, { collectionId: 'mine' })).toMatchObject({
    imported: 4,
    failed: ['broken.xqf'],
    duplicates: 1,
  })
  // Folder 2 comes before 10 although 10 would be first by its characters, and x is made once
  // under each of them. The collection mine was there before and isn't made again.
  expect(library.made).toEqual(['mine/2', 'mine/2/x', 'mine/10', 'mine/10/x'])
  // Games follow the same order by number within a folder, 9 before 10, and the one that lies in
  // no folder comes after all folders.
  expect(library.records.map(({ title, collection_id }) => [title, collection_id])).toEqual([
    ['9', 'mine/2/x'],
    ['10', 'mine/2/x'],
    ['1', 'mine/10/x'],
    ['Last', 'mine'],
  ])
})

it('joins letters to their marks in the names of files and folders', async () => {
  const library = standInLibrary()
  // NFD splits a letter from its marks, so these names are longer than they look. The expected
  // ones hold whole letters.
  await runLibraryImport(library, [game('ván.xqf'.normalize('NFD'), ['Cờ'.normalize('NFD')])])
  expect([library.made, library.records[0].title]).toEqual([['Cờ'], 'ván'])
})

it('says that there is nothing new only where no collection has got the games', async () => {
  const library = standInLibrary([{ id: 'mine', title: 'Mine', parent_id: null }])
  // The library answers one saved and one duplicate every time, so the wording can differ only by
  // where the games went.
  const importTo = async (collectionId: string | null, folders: string[] = []) =>
    importResultText(await runLibraryImport(library, [game('1', folders)], { collectionId }))
  expect(await importTo(null)).toMatch('Nothing new')
  expect(await importTo('mine')).toMatch('Saved 1')
  library.createRecords.mockRejectedValueOnce(new Error('Offline'))
  await expect(importTo(null, ['2026'])).rejects.toThrow('Offline')
  // The folder was made by the try that failed, so this one makes no collection. It must still
  // count as having put the games into one.
  expect(await importTo(null, ['2026'])).toMatch('Saved 1')
})

it('writes nothing when only one of the folders would lie too deep', async () => {
  const library = standInLibrary()
  const deep = Array.from({ length: 12 }, (_, level) => String(level))
  const book = { ...game('book.cbl', deep) }
  // The game by itself goes through below, so it is the entry named like a book that asks for a
  // level too many. As no record was sent, the depth is checked for all entries before the first
  // request.
  await expect(runLibraryImport(library, [game('1', deep), book])).rejects.toThrow('12')
  expect(library.records).toEqual([])
  await expect(runLibraryImport(library, [game('1', deep)])).resolves.toMatchObject({ imported: 1 })
})

it('names the games that end in front of a move that can not be played', async () => {
  // The horse can't step two files sideways past the elephant next to it, so the third move fails
  // and the game ends after two.
  const parsed = readTextRecords('1. 炮二平五 马8进7 2. 马二进四 车9平8')
  const entry = { ...game('cut.txt'), parsed }
  expect(await runLibraryImport(standInLibrary(), [entry])).toMatchObject({
    imported: 1,
    cutShort: [{ title: 'cut', unplayed: '马二进四' }],
  })
})

it('numbers untitled games by their place in the book, also when some are left out', async () => {
  const library = standInLibrary()
  const titles = ['First', '', '', 'Last']
  const books = titles.map((title) => ({
    info: { title },
    node: title === 'First' ? null : node(),
  }))
  const parsed: ReadRecord = { type: 'cbl', book: { info: { name: 'Openings' }, books } }
  // The second game is left out. The third still becomes game 3, since its place is counted in the
  // whole book and not among the chosen ones.
  const entry = { ...game('file.cbl'), parsed, games: [0, 2, 3] }
  const onBookProgress = vi.fn()
  expect(await runLibraryImport(library, [entry], { onBookProgress })).toMatchObject({
    imported: 2,
    failed: ['First'],
  })
  expect(library.made).toEqual(['Openings'])
  expect(library.records.map(({ title }) => title)).toEqual(['Openings – game 3', 'Last'])
  // Three were chosen out of four, and the one that failed counts as done too.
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
  // The file gives no collection called club, unlike a book of type cbl; its games go straight
  // into the folder.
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
  // The comment alone reaches the limit, and the rest of the content takes it beyond. The check of
  // the type is there to narrow it for TypeScript.
  if (huge.parsed?.type === 'game') huge.parsed.node.comment = 'x'.repeat(LARGEST_CONTENT)
  // A single one of these texts already fills the room for the metadata, before any key or quote
  // is counted.
  const info = { title: long, red: long, event: long, remark: long, date: '2026' }
  const result = await runLibraryImport(library, [game('1', [], info), huge])
  // A game that was read but is too large is listed by its title, whereas an unreadable file is
  // listed by its full name.
  expect(result).toMatchObject({ imported: 1, failed: ['huge'] })
  const [{ title, red_player, meta }] = library.records
  expect([title?.length, red_player?.length]).toEqual([LONGEST_TEXT, LONGEST_TEXT])
  expect(JSON.stringify(meta).length).toBeLessThanOrEqual(LONGEST_META)
  // Shortening takes the ends off long texts and drops no key, so short values come through whole.
  expect(meta).toMatchObject({ date: '2026', source_file: '1' })
})

it('goes on in the collections of an import that broke off, until one has ended', async () => {
  const library = standInLibrary()
  const parsed: ReadRecord = {
    type: 'cbl',
    book: { info: {}, books: [{ info: {}, node: node() }] },
  }
  // Fresh entries each time, as when the user picks the same files again. Both books have the same
  // name and folder.
  const chooseAgain = () => [1, 2].map(() => ({ ...game('Book.cbl', ['a']), parsed }))
  library.createRecords.mockRejectedValueOnce(new Error('Offline'))
  await expect(runLibraryImport(library, chooseAgain())).rejects.toThrow('Offline')
  await runLibraryImport(library, chooseAgain())
  // Two runs together make each collection once. The books still get one each, because an
  // unfinished collection is no longer on offer after one book has taken it.
  const once = ['a', 'a/Book', 'a/Book']
  expect(library.made).toEqual(once)
  await runLibraryImport(library, chooseAgain())
  // The second run ended well and so forgot its collections; the third has nothing to go on with
  // and makes all three again.
  expect(library.made).toEqual([...once, ...once])

  // Another folder may have the same name, and its files the same size.
  const folder = (...contents: string[]) =>
    contents.map((text) => ({ ...game(text, ['2026']), file: new File([text], text) }))
  library.createRecords.mockRejectedValueOnce(new Error('Offline'))
  await expect(runLibraryImport(library, folder('A', 'B'))).rejects.toThrow('Offline')
  await runLibraryImport(library, folder('C', 'D'))
  // C and D match A and B in folder and size, but not in content, so they get a collection of
  // their own.
  expect(library.made.slice(-2)).toEqual(['2026', '2026'])
  await runLibraryImport(library, folder('B', 'A'))
  // B and A are the files of the failed run in another order. They go on in its collection, so no
  // third 2026 is made.
  expect(library.made.slice(-3)).toEqual(['a/Book', '2026', '2026'])
})

it('goes on once with what an earlier version began, whatever the files are', async () => {
  const begun = { id: '2026', title: '2026', parent_id: null, client_id: 'begun' }
  const library = standInLibrary([begun])
  // A bare list of client_ids that says nothing about the files they belong to, so it has to fit
  // any import.
  localStorage.setItem('qvo.import.unfinished', JSON.stringify([begun.client_id]))
  library.createRecords.mockRejectedValueOnce(new Error('Offline'))
  await expect(runLibraryImport(library, [game('1', ['2026'])])).rejects.toThrow('Offline')
  await runLibraryImport(library, [game('1', ['2026'])])
  // Even the failed run had taken over the collection, and noted it again for its own files. That
  // is how the second run finds it.
  expect(library.made).toEqual([])
  await runLibraryImport(library, [game('1', ['2026'])])
  expect(library.made).toEqual(['2026'])
})

it('tries again while the network is gone, so that everything is made once', async () => {
  vi.useFakeTimers()
  const library = standInLibrary()
  // The network error lies in the cause, and for records it is wrapped once more, so it must be
  // recognized at both depths.
  const offline = new LibraryError('Offline', { cause: new HttpError('ERR_NETWORK', 'Offline') })
  library.createCollection.mockRejectedValueOnce(offline)
  library.createRecords
    .mockRejectedValueOnce(new PartlySavedError(0, offline))
    .mockRejectedValueOnce(new PartlySavedError(0, offline))
  const importing = runLibraryImport(library, [game('1', ['a']), game('2', ['a'])])
  // Lets the pauses between the tries pass at once; otherwise the import would wait for a clock
  // that stands still.
  await vi.runAllTimersAsync()
  expect(await importing).toMatchObject({ imported: 2 })
  for (const request of [library.createCollection, library.createRecords]) {
    // A collection is sent as one object and games as a list; flattening makes both a list of
    // client_ids for each try.
    const names = request.mock.calls.map(([sent]) => [sent].flat().map((item) => item.client_id))
    // Every try must carry the ids of the first one, or the same game would look like a new one
    // when it is sent again.
    expect(names).toEqual(names.map(() => names[0]))
    expect(new Set(names[0]).size).toBe(names[0].length)
    // A single item without an id would pass both checks above.
    expect(names[0]).not.toContain(undefined)
  }

  // The one-time answer is used first: one game saved, then none on the later tries. The error
  // must still report 1, the most that any try had reached.
  library.createRecords
    .mockRejectedValue(new PartlySavedError(0, offline))
    .mockRejectedValueOnce(new PartlySavedError(1, offline))
  const again = runLibraryImport(library, [game('3'), game('4')])
  // The expectation is attached before the timers run, so that the rejection doesn't go unhandled
  // in the meantime.
  const failing = expect(again).rejects.toMatchObject({ saved: 1, message: 'Offline' })
  await vi.runAllTimersAsync()
  await failing
})

it('sends nothing more once it is stopped, and tells what is missing', async () => {
  const entries = Array.from({ length: 1100 }, (_, index) => game(String(index)))
  const library = standInLibrary()
  // Turns true as soon as the first full batch of 500 has arrived, which leaves 600 of the 1100.
  const shouldStop = () => library.records.length > 0
  expect(await runLibraryImport(library, entries, { shouldStop })).toMatchObject({
    imported: 500,
    missingFiles: 600,
  })
  // Emptied because shouldStop looks at this list and would otherwise stop the next import before
  // it has sent anything.
  library.records.length = 0
  const books = entries.map(() => ({ info: {}, node: node() }))
  const book = { ...game('a.pgn'), parsed: { type: 'games' as const, book: { info: {}, books } } }
  // The same number of games in a single file: what is left is counted in games here, not in
  // files.
  expect(await runLibraryImport(library, [book], { shouldStop })).toMatchObject({
    imported: 500,
    missingGames: 600,
  })

  // This error has no network failure as its cause, so it isn't tried again. The 100 games of the
  // broken batch still count as saved.
  library.createRecords.mockRejectedValueOnce(new PartlySavedError(100, new Error('Refused')))
  const failing = runLibraryImport(library, entries)
  await expect(failing).rejects.toMatchObject({ saved: 100, message: 'Refused' })
})

it('brings nothing more to the library of who signs in meanwhile', async () => {
  const entries = Array.from({ length: 1100 }, (_, index) => game(String(index)))
  const library = standInLibrary()
  library.createRecords.mockImplementationOnce(async ({ length }) => {
    // Another user signs in while the first batch is on its way. That batch still counts with its
    // 500 games, but the next one must not be sent.
    useAuthStore().applyLoginResponse({ access_token: 'b', refresh_token: 's', user: { id: 'b' } })
    return { saved: length, pending: 0, duplicates: 0 }
  })
  await expect(runLibraryImport(library, entries)).rejects.toMatchObject({ saved: 500 })
  // The replaced first answer stores nothing, so a record in this list could only come from a
  // later batch.
  expect(library.records).toEqual([])
})

it('has the browser ask before the page is closed, for as long as it runs', async () => {
  const library = standInLibrary()
  // dispatchEvent answers false when a listener has cancelled the event, which is how a page gets
  // the browser to ask.
  const isAsked = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  const asked: boolean[] = []
  library.createRecords.mockImplementation(async ({ length }) => {
    // Looked at in the middle of a request, when the import is surely running.
    asked.push(isAsked())
    return { saved: length, pending: 0, duplicates: 0 }
  })
  await runLibraryImport(library, [game('1')])
  // The second value is taken after the import has ended and shows that its listener is gone.
  expect([...asked, isAsked()]).toEqual([true, false])
})
