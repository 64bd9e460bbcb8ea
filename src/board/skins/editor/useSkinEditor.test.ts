// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { SkinImageRunner } from '../images/skinImageOperations'
import type { LocalSkin, LocalSkinMeta, SkinFiles } from '../localSkin'
import { localSkinDb } from '../localSkinDb'
import { useLocalSkinsStore } from '../localSkins'
import { PIECE_ASSET_NAMES } from '../skinAssets'
import { cornersOf, withCorners } from './boardDraft'
import { openSkin } from './openSkin'
import { withMeta, withShadow } from './skinDraft'
import { useSkinEditor } from './useSkinEditor'

// A map in memory takes the place of the database. It lasts for the whole test file, so skins
// saved by one test are still listed in the next, even with a new Pinia.
vi.mock('../localSkinDb', () => {
  const skins = new Map<string, LocalSkin>()
  return {
    localSkinDb: {
      list: async () => Array.from(skins.values(), ({ meta }) => meta),
      save: vi.fn(async (meta: LocalSkinMeta, files: SkinFiles) => {
        skins.set(meta.id, { meta, files })
        return meta
      }),
      read: vi.fn(async (id: string, asset: string) => skins.get(id)?.files.get(asset) ?? null),
      isPrepared: () => true,
      prepare: async () => true,
      urlOf: () => null,
    },
  }
})

/**
 * The added text shows in a stored picture whether it was painted, and how many times.
 */
const paint = vi.fn(async (plain: Blob) => ({ blob: new Blob([plain, ' with shadow']), scale: 1 }))
const operations: Record<string, (...args: never[]) => Promise<unknown>> = {
  canEncodeWebp: async () => true,
  reencode: async (picture: Blob) => picture,
  addPieceShadow: paint,
  processBoardImage: async () => ({
    blob: new Blob(['board']),
    params: { offsetX: 80, offsetY: 90, gridWidth: 40, gridHeight: 41, pieceScale: 1 },
    confidence: 0.4,
    sourceWidth: 800,
    sourceHeight: 900,
  }),
}
/**
 * The operation is looked up at each call, so a test can replace one while an editor is open. An
 * unknown name answers undefined.
 */
const runner = {
  run: async (name: string, ...args: never[]) => operations[name]?.(...args),
} as unknown as SkinImageRunner

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(localSkinDb.save).mockClear()
  // The answer holds the requested address as its text, which lets a test recognize a default
  // picture by its content.
  vi.stubGlobal('fetch', async (url: string) => new Response(url))
})

async function open(id: string, type: 'board' | 'piece' = 'piece') {
  const opened = await openSkin(id, type, runner)
  if (typeof opened === 'string') throw new Error(opened)
  // The scope stands in for a component. Stopping it after the test ends the watchers and runs the
  // `onScopeDispose` callbacks.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const editor = scope.run(() => useSkinEditor(opened, runner, () => {}))
  if (!editor) throw new Error('The scope has ended')
  return editor
}

test('a shadow goes into all pieces or none, once, and comes off again', async () => {
  const editor = await open('new')
  const { draft } = editor
  draft.value = withShadow(draft.value, { dx: 0.05, dy: 0.05, blur: 0, opacity: 0.5 })
  // Only the first painting fails. That is enough to reject the `Promise.all` in `bakeShadow`, so
  // nothing may reach the database.
  paint.mockImplementationOnce(async () => {
    throw new Error('broken')
  })
  expect(await editor.save()).toBe(false)
  expect(localSkinDb.save).not.toHaveBeenCalled()

  expect(await editor.save()).toBe(true)
  const stored = useLocalSkinsStore().byId(editor.id)
  // Each piece is stored twice, once painted and once without its shadow.
  expect(stored?.assets).toHaveLength(2 * PIECE_ASSET_NAMES.length)
  expect(stored?.params).toMatchObject({ imageScale: 1.1, shadow: { baseScale: 1 } })

  // On reopening, `draftOf` pairs each plain picture with its painted one, so a save that changes
  // only the title finds them all in `shadowed`.
  paint.mockClear()
  const reopened = await open(editor.id)
  reopened.draft.value = withMeta(reopened.draft.value, { title: 'Renamed' })
  await reopened.save()
  expect(paint).not.toHaveBeenCalled()

  // Without a shadow `bakeShadow` returns the draft as it is, and `draftOf` has already taken out
  // the extra plain pictures, so only the pieces remain.
  reopened.draft.value = withShadow(reopened.draft.value, null)
  await reopened.save()
  expect(useLocalSkinsStore().byId(editor.id)).toMatchObject({
    title: 'Renamed',
    assets: PIECE_ASSET_NAMES,
    params: { pieceWidth: 50 },
  })
  const file = await localSkinDb.read(editor.id, 'wk', 'webp')
  expect(await file?.text()).toBe('/skins/default-v3/wk.png')
})

test('all pictures change to PNG together where the browser can’t write WebP', async () => {
  const { id, draft, save } = await open('new')
  draft.value = withShadow(draft.value, { dx: 0.05, dy: 0.05, blur: 0, opacity: 0.5 })
  await save()

  // The callback runs after the test, when `written` on the next line has long been set.
  onTestFinished(() => void Object.assign(operations, written))
  const written = { ...operations }
  operations.canEncodeWebp = async () => false
  operations.reencode = async (picture: Blob, ext: string) => new Blob([picture, ` as ${ext}`])
  operations.processSquareImage = async () => ({ blob: new Blob(['new']) })
  const editor = await open(id)
  await editor.replacePicture('wr', new File([], 'wr.png'))
  await editor.save()
  expect(useLocalSkinsStore().byId(id)?.ext).toBe('png')
  const textOf = async (asset: string) => (await localSkinDb.read(id, asset, 'png'))?.text()
  expect(await textOf('wr')).toBe('new with shadow')
  // The plain picture was converted but not painted. The painted one below ends in both marks, in
  // the order of the steps: first converted, then painted.
  expect(await textOf('orig-wk')).toMatch(/ as png$/)
  expect(await textOf('wk')).toMatch(/ as png with shadow$/)
})

test('what is changed while a skin is being saved stays, unsaved', async () => {
  const editor = await open('new', 'board')
  // Not awaited, so that the title changes while the save is still under way. The save must store
  // the draft it started with, and the editor must still count as dirty afterwards.
  const saving = editor.save()
  editor.draft.value = withMeta(editor.draft.value, { title: 'Later' })
  await saving
  expect(editor.isDirty.value).toBe(true)
  expect(useLocalSkinsStore().byId(editor.id)?.title).not.toBe('Later')
  await editor.save()
  expect(editor.isDirty.value).toBe(false)
  expect(useLocalSkinsStore().byId(editor.id)?.title).toBe('Later')
})

test('the lines go with the picture, and need no second look once the user has placed them', async () => {
  const editor = await open('new', 'board')
  const { draft } = editor
  const before = cornersOf(draft.value)
  await editor.replacePicture('board', new File(['photo'], 'board.png'))
  expect(draft.value.meta).toMatchObject({ gridConfidence: 0.4, params: { offsetX: 80 } })
  draft.value = withCorners(draft.value, { left: 82 })
  expect(draft.value.meta).toMatchObject({ gridConfidence: 1, params: { offsetX: 82 } })

  editor.resetPicture('board')
  // A new draft starts with `NEW_BOARD_PARAMS`, and removing the board picture puts the same
  // values back.
  expect(cornersOf(draft.value)).toEqual(before)
  expect(draft.value.meta.gridConfidence).toBeUndefined()
})

test.each([
  ['fails', () => Promise.reject(new Error('refused'))],
  ['finds nothing', () => Promise.resolve(null)],
])('a skin is not opened when reading its pictures %s', async (_, read) => {
  const editor = await open('new', 'board')
  await editor.replacePicture('board', new File(['photo'], 'board.png'))
  await editor.save()
  // The board is the skin's only picture, so a single read without a result leaves no files while
  // `meta.assets` still lists one, and `readSkin` answers null.
  vi.mocked(localSkinDb.read).mockImplementationOnce(read)
  expect(await openSkin(editor.id, 'board', runner)).toBe('unreadable')
})

test('a skin can be imported again once it has lost a picture, not while only its lines have moved', async () => {
  const { id, draft, save, resetPicture } = await open('new', 'board')
  const { hashIndex } = useLocalSkinsStore()
  draft.value = withMeta(draft.value, { sourceHash: 'pack' })
  // `withCorners` changes only `params` and `gridConfidence`, so the hash survives.
  draft.value = withCorners(draft.value, { left: 40 })
  await save()
  expect(hashIndex().get('pack')?.id).toBe(id)
  // The draft never had a picture of its own for `to`, yet `withPicture` clears `sourceHash` on
  // every call.
  resetPicture('to')
  await save()
  expect(hashIndex().size).toBe(0)
})
