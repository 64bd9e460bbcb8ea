/*
 * Runs the list engine against an in-memory server to check how device and server rows merge,
 * which pages are requested and when kept answers are dropped. The fake API reads one mutable
 * array on each call, so a test can change the collection between two reads. The last table checks
 * separately where a collection may be placed among its parents.
 */
import { expect, it, vi } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { checkCollectionParent } from './collectionParent'
import type { RecordListParams } from './gameRecordsApi'
import { createRecordListEngine } from './recordListEngine'

const ON_DEVICE = 'local-0b5c1d9e-3f0a-4b1c-8d2e-5f6a7b8c9d0e'

function record(id: string, fields: Partial<GameRecord> = {}): GameRecord {
  return {
    id,
    kind: 'game',
    title: id,
    red_player: '',
    black_player: '',
    result: '',
    tags: [],
    visibility: 'private',
    share_token: null,
    is_owner: true,
    version: 1,
    meta: {},
    created_at: '2024-01-01T00:00:00.000Z',
    updated_at: '2024-01-01T00:00:00.000Z',
    cover_fen: '',
    move_count: 0,
    ...fields,
  }
}

/** A collection of the server with so many records, and one record of this device in it. */
function openCollection(count: number) {
  // Ids double as titles and ascend, so the fake server's rows are already in title order although
  // its list ignores sort.
  const onServer = Array.from({ length: count }, (_, place) => record(String(1000 + place)))
  const api = {
    list: vi.fn(async ({ page = 1, page_size = 20 }: RecordListParams) => ({
      items: onServer.slice((page - 1) * page_size, page * page_size),
      total: onServer.length,
    })),
    itemsIndex: vi.fn(async () => ({
      items: onServer.map(({ id, kind, title }) => ({ id, kind, title })),
      truncated: false,
      owner_only: true,
      sort: 'manual',
      kind: 'folder',
      title: '',
    })),
    reorderRecords: vi.fn(async () => {}),
  }
  const engine = createRecordListEngine({
    records: { value: [record(ON_DEVICE, { title: '1050 b', collection_ids: ['c'] })] },
    collections: { value: [] },
    accountId: { value: 'user' },
    api,
    local: { updateCollection: async () => {} },
    refresh: async () => {},
  })
  const idsOf = async (options: Parameters<typeof engine.list>[0]) => {
    const { items, total } = await engine.list({ collectionId: 'c', ...options })
    return { ids: items.map(({ id }) => id), total }
  }
  const askedPages = () => api.list.mock.calls.map(([query]) => query.page)
  return { onServer, api, idsOf, askedPages }
}

it('shows the records of this device first, and fetches only the pages that a window needs', async () => {
  // Page 41 of 5 is the window 200 to 205. The device row takes place 0, so '1199' is server place
  // 199 on page 2, and the rest begin page 3.
  const { idsOf, askedPages } = openCollection(250)
  expect(await idsOf({ page: 41, pageSize: 5 })).toEqual({
    ids: ['1199', '1200', '1201', '1202', '1203'],
    total: 251,
  })
  expect(askedPages()).toEqual([2, 3])
  expect(await idsOf({ pageSize: 2 })).toEqual({ ids: [ON_DEVICE, '1000'], total: 251 })
})

it('reads a collection anew when its pages no longer agree with its order', async () => {
  const { onServer, idsOf, api } = openCollection(150)
  // This window holds only the device row, so the index is kept but no page is fetched.
  await idsOf({ pageSize: 1 })
  onServer.unshift(record('new'))
  // Page 1 now reports 151 rows against 150 in the kept index, so the engine drops what it kept
  // and reads all rows without an index: 151 + 1 = 152.
  expect(await idsOf({ pageSize: 3 })).toEqual({ ids: [ON_DEVICE, 'new', '1000'], total: 152 })
  // The fresh rows have no index yet, so this read causes the second request for it.
  await idsOf({ pageSize: 3 })
  expect(api.itemsIndex).toHaveBeenCalledTimes(2)
})

it('chooses all as they are now, without a record that another device took out', async () => {
  const { onServer, idsOf } = openCollection(3)
  const everything = { pageSize: Infinity, complete: true }
  await idsOf(everything)
  onServer.shift()
  // Without complete, the rows kept from the first read would still include '1000'.
  expect(await idsOf(everything)).toEqual({ ids: [ON_DEVICE, '1001', '1002'], total: 3 })
})

it('sorts the records of both places together', async () => {
  const { idsOf, askedPages } = openCollection(250)
  // The window is 50 to 52, so the first 52 server rows are enough, and one page of 100 covers
  // them. '1050 b' sorts right after '1050', at place 51.
  expect(await idsOf({ sort: 'title_asc', page: 26, pageSize: 2 })).toEqual({
    ids: ['1050', ON_DEVICE],
    total: 251,
  })
  expect(askedPages()).toEqual([1])
})

// Length counts the existing chain: 11 collections leave room for a twelfth, 12 do not. Moving c0
// under c2 closes a circle, because c2 descends from c0.
it.each([
  ['a chain of twelve', 11, 'c10', null, null],
  ['a chain of thirteen', 12, 'c11', null, 'maxDepth {"max":12}'],
  ['a circle', 3, 'c2', 'c0', 'moveIntoSelf'],
  ['no such parent', 3, 'gone', 'c0', 'parentMissing'],
])('checks where a collection may stand: %s', (_name, length, parent, ownId, error) => {
  const chain = Array.from({ length }, (_, place) => ({
    id: `c${place}`,
    parent_id: place === 0 ? null : `c${place - 1}`,
  }))
  const check = () => checkCollectionParent(chain, parent, ownId)
  if (error) expect(check).toThrow(`recordsUi.errors.${error}`)
  else expect(check).not.toThrow()
})
