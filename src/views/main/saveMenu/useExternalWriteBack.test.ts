// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { showFailToast } from 'vant'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { writeCbl } from '@/core/formats/cbl'
import { exportPgnText } from '@/core/formats/recordExport'
import { Xiangqi } from '@/core/game/xiangqi'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { plainToMoveTree } from '@/core/tree/moveTreeNode'
import { useExternalRecordStore } from '@/library/files/externalRecord'
import { openExternalRecordFile, readBook } from '@/library/files/openDeviceFile'
import { takePendingBookSession } from '@/library/importing/bookSession'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import { confirmed } from '@/ui/popups/confirmed'
import { memoryFolders } from '../../../../tests/support/memoryFolders'
import { useExternalWriteBack } from './useExternalWriteBack'

// With spy the real functions stay in place and their calls are recorded, so a test replaces only
// the answer that it needs.
vi.mock('vant', { spy: true })
vi.mock('@/ui/popups/confirmed', { spy: true })

/**
 * Stands for the folder on the device. It isn't emptied between tests; openGame overwrites the
 * name that it uses.
 */
const files = new Map<string, Uint8Array>()

beforeEach(() => {
  setActivePinia(createPinia())
  platform.nativeFolderAccess = memoryFolders(files)
  // Set anew for each test, since the last one puts in an answer that clears the store.
  vi.mocked(confirmed).mockResolvedValue(true)
})
afterEach(() => {
  platform.nativeFolderAccess = null
})

/** A game of a file, as the board opens it. */
async function openGame(name: string, bytes: Uint8Array<ArrayBuffer>, index = 0) {
  // The bytes have to be in the folder under the same path as in the location, because the write
  // goes there and not to the File object.
  files.set(name, bytes)
  const location = { root: 'root', path: name, parent: '', name, folder: '', revision: '0' }
  await openExternalRecordFile(new File([bytes], name), location)
  const session = takePendingBookSession()?.session
  if (!session?.external) throw new Error('nothing was opened')
  const { book, external } = session
  const store = useExternalRecordStore()
  // The index says which game of the book is replaced. Attaching comes before any save, as
  // saveExternal returns false without a source.
  store.attach({ ...external, book, index, onSaved: () => {} })
  const game = new Xiangqi()
  const { node } = book.books[index]
  // The board stands at the root of the tree, so a move that a test makes next is a first move
  // beside those of the file. Without a node the game stays at the usual start.
  if (node) game.moveTree = plainToMoveTree(node)
  const onSaved = vi.fn()
  const getInfo = () => ({ title: 'Named by the board', red: 'Hu' })
  return {
    game,
    store,
    onSaved,
    ...useExternalWriteBack({ t: translate, getGame: () => game, getInfo, onSaved }),
  }
}

const line = (...moves: string[]) => stepListToNode('', moves)
/**
 * Three games with a different first move each, so that a write to the wrong one would show.
 */
const book = () =>
  writeCbl({
    info: { name: 'Ends' },
    books: ['h2e2', 'b2e2', 'c3c4'].map((move) => ({ info: {}, node: line(move) })),
  })
const pgn = () => new TextEncoder().encode(exportPgnText(plainToMoveTree(line('h2e2'))))

/**
 * Parses the stored bytes again instead of asking the store, so it shows what really reached the
 * file. For each game it gives the title and the first moves, variations included, but nothing
 * deeper.
 */
async function movesOf(name: string) {
  const read = await readBook(new File([new Uint8Array(files.get(name) ?? [])], name))
  return read.book.books.map(({ node, info }) => [
    info.title ?? '',
    node?.next.map(({ move }) => move),
  ])
}

it('replaces one game of a book, again and again', async () => {
  const { game, saveExternal, onSaved } = await openGame('a.cbl', book(), 1)
  game.moveTree.getRoot().next[0].comment = 'A note'
  expect(await saveExternal()).toBe(true)
  // The second save works from the book and revision that the first one attached to the store.
  // With the old revision it would be refused as a conflict.
  game.makeMoveByString('h2e2')
  expect(await saveExternal()).toBe(true)
  // A CBL takes variations too, so both saves count as whole and report back, even the second with
  // its two first moves.
  expect(onSaved).toHaveBeenCalledTimes(2)
  expect(await movesOf('a.cbl')).toEqual([
    ['', ['h2e2']],
    ['', ['h2e2', 'b2e2']],
    ['', ['c3c4']],
  ])
})

it('leaves a file alone that another program has changed', async () => {
  const { saveExternal, store } = await openGame('a.pgn', pgn())
  const { source } = store
  // Only the revision differs from the one the file was opened with. The write then fails with the
  // code CONFLICT, which picks the toast about a changed file.
  if (source) store.attach({ ...source, revision: '7' })
  expect(await saveExternal()).toBe(false)
  expect(showFailToast).toHaveBeenLastCalledWith(translate('library.fileChanged'))
  expect(files.get('a.pgn')).toEqual(pgn())
})

it('goes on guarding variations that a PGN does not take', async () => {
  const { game, saveExternal, onSaved } = await openGame('a.pgn', pgn())
  // b2e2 becomes a variation beside h2e2. The file is written and the answer is true, but onSaved
  // stays silent, so the board isn't taken as wholly kept.
  game.makeMoveByString('b2e2')
  expect(await saveExternal()).toBe(true)
  expect(onSaved).not.toHaveBeenCalled()
})

it('writes nothing when another game took the board during the question', async () => {
  const { saveExternal, store } = await openGame('a.pgn', pgn())
  vi.mocked(confirmed).mockImplementation(async () => {
    // The source was read before the question. Once the store is cleared the two no longer match,
    // and write returns before it touches the file.
    store.clear()
    return true
  })
  expect(await saveExternal()).toBe(false)
  expect(files.get('a.pgn')).toEqual(pgn())
})
