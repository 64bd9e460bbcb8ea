// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { toSkinDescriptor } from '@/services/skinRecord'
import { useSettingsStore } from '@/stores/settings'
import type { LocalSkinMeta } from './localSkin'
import { localSkinDb } from './localSkinDb'
import { localSkinDescriptor } from './localSkinRecord'
import { useLocalSkinsStore } from './localSkins'

// Vitest moves this call above the imports, so the store gets this in-memory database. Its two
// collections outlive a single test: skins saved by one are still there in the next, though
// beforeEach provides a fresh store.
vi.mock('./localSkinDb', () => {
  const skins = new Map<string, LocalSkinMeta>()
  const prepared = new Set<string>()
  return {
    localSkinDb: {
      list: async () => [...skins.values()],
      save: vi.fn(async (meta: LocalSkinMeta) => {
        skins.set(meta.id, meta)
        return meta
      }),
      remove: async (id: string) => void skins.delete(id),
      isPrepared: (id: string) => prepared.has(id),
      prepare: async (id: string) => {
        if (skins.has(id)) prepared.add(id)
        return skins.has(id)
      },
      urlOf: () => null,
    },
  }
})

beforeEach(() => setActivePinia(createPinia()))

/**
 * The id gets the prefix "local-", the title doesn't: skin('board') has the id "local-board",
 * which the pairId further down relies on.
 */
function skin(id: string, fields: Partial<LocalSkinMeta> = {}): LocalSkinMeta {
  return {
    id: `local-${id}`,
    type: 'board',
    title: id,
    author: '',
    source: 'custom',
    ext: 'webp',
    assets: ['board'],
    params: null,
    createdAt: 0,
    updatedAt: 0,
    ...fields,
  }
}

const withoutFiles = (meta: LocalSkinMeta) => ({ meta, files: new Map() })

test('a chosen skin that is gone from the device gives way to the built-in one, the other stays', async () => {
  const { uiSettings } = useSettingsStore()
  const pieces = skin('pieces', { type: 'piece' })
  await localSkinDb.save(pieces, new Map())
  // Chosen but never saved, so neither prepare nor list finds it when the store starts.
  uiSettings.boardSkin = toSkinDescriptor(localSkinDescriptor(skin('gone')))
  uiSettings.pieceSkin = toSkinDescriptor(localSkinDescriptor(pieces))

  await useLocalSkinsStore().start()
  expect(uiSettings.boardSkin.name).toBe('default')
  expect(uiSettings.pieceSkin.name).toBe(pieces.id)
})

test('when storage is refused, the skins that were stored before are listed', async () => {
  const localSkins = useLocalSkinsStore()
  // The first save succeeds without reaching the map, the second fails. The store must still list
  // the first and pass the error on.
  vi.mocked(localSkinDb.save)
    .mockImplementationOnce(async (meta) => meta)
    .mockRejectedValueOnce(new Error('full'))
  const adding = localSkins.add([skin('stored'), skin('refused')].map(withoutFiles))
  await expect(adding).rejects.toThrow('full')
  expect(localSkins.skins.map(({ title }) => title)).toEqual(['stored'])
})

test('a changed skin that is in use changes the board, and deleting it brings the built-in one', async () => {
  const { uiSettings } = useSettingsStore()
  const localSkins = useLocalSkinsStore()
  const [board] = await localSkins.add([
    withoutFiles(skin('board')),
    withoutFiles(skin('pieces', { type: 'piece', pairId: 'local-board' })),
  ])
  if (!board) throw new Error('Nothing was added')
  await localSkins.select(board)
  // The skin was selected before, so update also writes the new title into the settings, where it
  // appears as text.
  await localSkins.update({ ...board, title: 'Renamed' }, new Map())
  expect(uiSettings.boardSkin.text).toBe('Renamed')

  await localSkins.remove(board.id)
  expect(uiSettings.boardSkin.name).toBe('default')
  // Removing the board also clears the link of the piece skin that pointed to it.
  expect(localSkins.skins).toMatchObject([{ title: 'pieces', pairId: null }])
})

test('a skin that another page brought and chose is fetched', async () => {
  const { uiSettings } = useSettingsStore()
  const localSkins = useLocalSkinsStore()
  // The watcher on the chosen skins does nothing until the first loading is over.
  await localSkins.start()
  const foreign = skin('foreign')
  // Saved past the store, as another page would do it; the store learns of it only through the
  // setting below.
  await localSkinDb.save(foreign, new Map())
  uiSettings.boardSkin = toSkinDescriptor(localSkinDescriptor(foreign))
  // Watcher and loading run asynchronously. Loading prepares the chosen skin before it lists, so
  // once byId finds it the check below holds.
  await vi.waitFor(() => expect(localSkins.byId(foreign.id)).not.toBeNull())
  expect(localSkinDb.isPrepared(foreign.id)).toBe(true)
})
