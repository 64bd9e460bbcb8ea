// @vitest-environment happy-dom
import { unzipSync } from 'fflate'
import { createPinia, setActivePinia } from 'pinia'
import { showFailToast, showToast } from 'vant'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { readCbl } from '@/core/formats/cbl'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { memoryRecordFiles } from '../../../tests/support/memoryRecordFiles'
import { exportCollection } from './exportCollection'

// With spy, the real toasts still run while their calls are recorded, so the tests can read what
// the user was told.
vi.mock('vant', { spy: true })

const downloadBlob = vi.fn<typeof platform.downloadBlob>()

beforeEach(() => {
  // The platform object is shared by the whole module graph, so the record files are replaced for
  // each test and taken away again afterwards. The new Pinia gives each test stores without the
  // data of the one before.
  platform.nativeRecordFiles = memoryRecordFiles()
  platform.downloadBlob = downloadBlob
  setActivePinia(createPinia())
})
afterEach(() => {
  platform.nativeRecordFiles = null
})

const ptr = { fen: '', move: '', flipBoard: false, flipHorizontal: false }
const moveTree = '[DhtmlXQ]\n[DhtmlXQ_movelist]77477062[/DhtmlXQ_movelist]\n[/DhtmlXQ]'

/** A collection with a game, and in it an empty one and one that holds the same game. */
async function fillLibrary(content = { v: 2, moveTree, ptr }) {
  const local = useLocalLibraryStore()
  const top = await local.createCollection({ title: 'Openings: A', author: 'Li' })
  const inner = await local.createCollection({ title: 'constructor', parent_id: top.id })
  // Nothing of this title survives as a file name, so its folder should get the text for untitled
  // collections.
  await local.createCollection({ title: '?', parent_id: top.id })
  await local.reload()
  const cannon = await local.create({ title: 'Cannon', content, collection_id: top.id })
  // Cannon now lies in both collections. The book must hold it once, while the archive must hold a
  // copy in each folder.
  await local.update({ id: cannon.id, collection_ids: [top.id, inner.id] })
  await local.create({ title: 'Horse', content, collection_id: inner.id })
  return top
}

async function lastFile() {
  // If nothing was downloaded, an empty file without a name comes back, and the test fails at its
  // own checks instead of here.
  const [file, name] = downloadBlob.mock.lastCall ?? [new Blob(), '']
  return { name, bytes: new Uint8Array(await file.arrayBuffer()) }
}

test('a collection goes out as one book with each game once', async () => {
  await exportCollection(await fillLibrary(), 'cbl', { recursive: true })
  const { name, bytes } = await lastFile()
  const book = readCbl(bytes)
  expect(name).toBe('Openings_ A.cbl')
  expect(book?.info).toMatchObject({ name: 'Openings: A', creator: 'Li' })
  expect(book?.books.map(({ info }) => info.title)).toEqual(['Cannon', 'Horse'])
  // Looks at the moves and not only the titles: the first move must be followed by exactly one
  // other.
  expect(book?.books[0].node?.next[0].next).toHaveLength(1)
})

test('a collection goes out as folders of files', async () => {
  await exportCollection(await fillLibrary(), 'pgn', { recursive: true })
  const { name, bytes } = await lastFile()
  expect(name).toBe('Openings_ A.zip')
  const files = unzipSync(bytes)
  // Both sides are sorted, so the order of entries in the archive doesn't matter. Numbers start
  // again in each folder, which makes Horse number 2 beside the second copy of Cannon.
  // "constructor" is also a key that ordinary objects inherit, so it checks that such a title
  // works as a folder.
  expect(Object.keys(files).toSorted()).toEqual(
    [
      'Openings_ A/',
      'Openings_ A/1 Cannon.pgn',
      `Openings_ A/${translate('library.exportUntitledCollection')}/`,
      'Openings_ A/constructor/',
      'Openings_ A/constructor/1 Cannon.pgn',
      'Openings_ A/constructor/2 Horse.pgn',
    ].toSorted(),
  )
  expect(new TextDecoder().decode(files['Openings_ A/1 Cannon.pgn'])).toContain('Cannon')
})

test('files of main lines alone say so where the games have more', async () => {
  // The pattern below ends in a bracket and so passes over the closing tag of the move list. The
  // variation therefore lands at the end of the text.
  const variation = '[DhtmlXQ_move_0_1_1]1747[/DhtmlXQ_move_0_1_1]'
  const content = { v: 2, moveTree: moveTree.replace('[/DhtmlXQ]', variation), ptr }
  const top = await fillLibrary(content)
  // A function, because the last call is a different one after each export. The toast gets an
  // object here, so the whole call is searched as text.
  const said = () => JSON.stringify(vi.mocked(showToast).mock.lastCall)
  await exportCollection(top, 'pgn', {})
  expect(said()).toContain(translate('gui.pgnMainLineOnly'))
  // The same games go out again in a format that isn't reported as shortened, so the note must
  // come from the format and not from the variations alone.
  await exportCollection(top, 'xqf', {})
  expect(said()).not.toContain(translate('gui.pgnMainLineOnly'))
})

test('nothing is saved of an empty collection, nor of one with a broken game', async () => {
  // The last check is that this test downloads nothing, so calls counted before must not remain.
  downloadBlob.mockClear()
  const local = useLocalLibraryStore()
  const empty = await local.createCollection({ title: 'Empty' })
  await local.reload()
  await exportCollection(empty, 'xqf', {})
  // The exact text is expected, so a note about skipped games would fail the test.
  expect(showToast).toHaveBeenLastCalledWith(translate('library.exportEmpty'))

  // An unreadable game must fail the whole export instead of being left out like one that isn't
  // found.
  await exportCollection(await fillLibrary({ v: 2, moveTree: 'broken', ptr }), 'cbl', {})
  expect(showFailToast).toHaveBeenLastCalledWith(translate('library.exportFailed'))
  expect(downloadBlob).not.toHaveBeenCalled()
})
