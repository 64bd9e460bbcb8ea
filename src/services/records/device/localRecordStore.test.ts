/*
 * Runs the whole device store over files held in a map, so that tests can look at the stored text,
 * damage it, or start a second store over the same files. Time is faked, so the delayed write of
 * the index happens only when a test advances the clock or when `list` flushes. The cases cover
 * the index and its counter, failed writes, fields that callers can't set, batch deletion, and
 * deleting collections with and without their records.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { NativeRecordFiles } from '@/services/platform/adapter'
import { memoryRecordFiles } from '../../../../tests/support/memoryRecordFiles'
import { type LocalRecordStore, createLocalRecordStore } from './localRecordStore'

const INDEX = 'records-index.json'
const COUNTER = 'records-index-dirty.json'

let texts: Map<string, string>
let files: NativeRecordFiles
let store: LocalRecordStore

beforeEach(() => {
  vi.useFakeTimers()
  texts = new Map()
  files = memoryRecordFiles(texts)
  store = createLocalRecordStore(files)
})

const content = {
  v: 2,
  moveTree: 'tree',
  ptr: { fen: '', move: '', flipBoard: false, flipHorizontal: false },
}
const add = (title: string, fields: object = {}) => store.create({ title, content, ...fields })
const titles = async (from = store) => (await from.list()).map((record) => record.title)
const stored = (name: string) => JSON.parse(texts.get(name) ?? 'null')

/** The application as it starts again over the same files. */
const restart = () => createLocalRecordStore(files)

describe('the index', () => {
  it('is written once for many changes, with the counter that was raised before the first', async () => {
    // The first list creates the index in memory and writes it with seq 0. Without it there would
    // be no index for the later flush to write.
    await store.list()
    const write = vi.spyOn(files, 'write')
    for (const title of ['a', 'b', 'c']) await add(title)
    expect(stored(COUNTER)).toBe(1)
    // The counter is at 1 while the index still says 0. That difference marks the index as out of
    // date until the flush.
    expect(stored(INDEX)).toMatchObject({ seq: 0, records: {} })

    await vi.advanceTimersByTimeAsync(400)
    expect(stored(INDEX)).toMatchObject({ v: 1, seq: 1 })
    expect(write.mock.calls.filter(([name]) => name === COUNTER)).toHaveLength(1)
    expect(write.mock.calls.filter(([name]) => name === INDEX)).toHaveLength(1)

    const read = vi.spyOn(files, 'read')
    // The clock stands still between the three additions, so `updated_at` is equal and the order
    // of the list tells nothing.
    expect((await titles(restart())).toSorted()).toEqual(['a', 'b', 'c'])
    // Counter and index agree at 1, so the new store opens no record file.
    expect(read.mock.calls).toEqual([[COUNTER], [INDEX]])
  })

  it('is made anew when the application ended before it was written', async () => {
    await store.list()
    const { id } = await add('kept')
    await store.update({ id, title: 'renamed' })
    // The timer never ran: the counter says 1, the index 0, and the new store reads the title from
    // the record's own file.
    expect(await titles(restart())).toEqual(['renamed'])
  })

  it('passes over files that hold no record, until they are gone', async () => {
    const { id } = await add('damaged')
    texts.set(`${id}.json`, '"no record"')
    texts.set('notes.json', '{}')
    expect(await titles(restart())).toEqual([])
    // Only the damaged file with a local id is remembered. 'notes.json' has no such id and is
    // passed over.
    expect(stored(INDEX).gone).toEqual([id])
    texts.delete(`${id}.json`)
    expect(await titles(restart())).toEqual([])
    expect(stored(INDEX).gone).toEqual([])
  })
})

it('goes on after a failed write, and reads that file again', async () => {
  const { id } = await add('old')
  await store.list()
  // Writes under other names succeed but store nothing, so the record's file keeps its old text.
  vi.spyOn(files, 'write').mockImplementation(async (name) => {
    if (name.startsWith('local-')) throw new Error('disk full')
  })
  const failing = store.update({ id, title: 'new' })
  // Called before the update has settled, to show that a task behind a failed one still runs. The
  // failure took the record out of the index, so this list reads the file again.
  const following = store.list()
  await expect(failing).rejects.toThrow('disk full')
  expect(await following).toMatchObject([{ title: 'old' }])
})

it('changes neither identity nor age of a record, and shares none', async () => {
  const record = await add('mine', { visibility: 'public', collection_id: 'folder' })
  expect(record).toMatchObject({ visibility: 'private', collection_ids: ['folder'] })
  const patch = {
    created_at: '1999',
    visibility: 'link',
    share_token: 'x',
    red_player: null,
  } as const
  expect(await store.update({ ...patch, id: record.id })).toMatchObject({
    created_at: record.created_at,
    visibility: 'private',
    share_token: null,
    red_player: '',
  })
  await expect(store.create({ title: 'empty' })).rejects.toThrow('Missing record content')
  await expect(store.detail('../secret')).rejects.toThrow('Invalid local record id')
})

it('tells how far it is with many deletions, and which failed', async () => {
  const ids = (await store.createMany(Array.from({ length: 44 }, () => ({ content })))).records.map(
    ({ id }) => id,
  )
  const progress = vi.fn()
  // 45 distinct ids give a report after 20, after 40 and at the end. 'invalid' isn't a local id:
  // it is counted as done, but listed as failed.
  const result = await store.deleteMany([...ids, 'invalid'], progress)
  expect(result).toEqual({ deleted: ids, failed: ['invalid'] })
  expect(progress.mock.calls).toEqual([
    [20, 45],
    [40, 45],
    [45, 45],
  ])
})

describe('deleting a collection', () => {
  /** A tree of two collections, another one, and records in them. */
  async function fill() {
    const outer = await store.createCollection('outer')
    const inner = await store.createCollection({ title: 'inner', parent_id: outer.id })
    const other = await store.createCollection({ title: 'other', kind: 'study' })
    await add('only inside', { collection_id: inner.id })
    const both = await add('elsewhere too', { collection_id: inner.id })
    // Creation takes a single `collection_id`, so the second membership needs an update.
    await store.update({ id: both.id, collection_ids: [inner.id, other.id] })
    const uploaded = await add('uploaded', { collection_id: inner.id })
    await store.update({ id: uploaded.id, uploaded_id: 'server' })
    await add('of another account', { collection_id: inner.id, account_id: 'b' })
    return { outer, inner, other }
  }

  it('leaves what was inside when it goes alone', async () => {
    const { outer, inner } = await fill()
    await store.deleteCollection(outer.id)
    expect(await store.collections()).toMatchObject([
      { title: 'inner', parent_id: null },
      { title: 'other', kind: 'folder' },
    ])
    await store.deleteCollection(inner.id)
    const memberships = (await store.list()).map((record) => record.collection_ids?.length)
    // Only 'elsewhere too' keeps a membership, the one in `other`. No record was deleted.
    expect(memberships.toSorted()).toEqual([0, 0, 0, 1])
  })

  it('takes the records that nothing else holds, but none that belong elsewhere', async () => {
    const { outer, other } = await fill()
    // Outer and inner go, 'only inside' is deleted and 'elsewhere too' is kept. The uploaded
    // record and that of account b only lose their membership, and count as neither.
    const counts = { collections: 2, records: 1, kept: 1 }
    expect(await store.deleteCollectionPreview(outer.id, { account: 'a' })).toEqual(counts)
    const result = await store.deleteCollection(outer.id, { withRecords: true, account: 'a' })
    expect(result).toMatchObject(counts)
    const rows = await store.list()
    expect(Object.fromEntries(rows.map((row) => [row.title, row.collection_ids]))).toEqual({
      'elsewhere too': [other.id],
      uploaded: [],
      'of another account': [],
    })
    await expect(store.deleteCollectionPreview(outer.id)).rejects.toThrow('not found')
  })
})
