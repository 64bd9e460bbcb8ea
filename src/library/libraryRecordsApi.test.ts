// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { HttpError } from '@/services/httpRequest'
import { platform } from '@/services/platform'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { memoryRecordFiles } from '../../tests/support/memoryRecordFiles'
import { useRecordChangesStore } from '@/stores/recordChanges'
import { libraryRecordsApi } from './libraryRecordsApi'

const ptr = { fen: '', move: '', flipBoard: false, flipHorizontal: false }
const content = { v: 2, moveTree: '[DhtmlXQ]\n[/DhtmlXQ]', ptr }

// Record files live in memory and the stores start anew, so no record of one test shows up in the
// next.
beforeEach(() => {
  platform.nativeRecordFiles = memoryRecordFiles()
  setActivePinia(createPinia())
})
// `platform` is shared by the whole module, and spies on the API outlast a test unless they are
// restored.
afterEach(() => {
  platform.nativeRecordFiles = null
  vi.restoreAllMocks()
})

/**
 * Creates a record on the device and answers its id; given fields, such as `uploaded_id`, are laid
 * over the plain content.
 */
async function newLocalId(fields: Partial<GameRecord> = {}): Promise<string> {
  return (await useLocalLibraryStore().create({ content, ...fields })).id
}

/**
 * The shape of a good server reply: the status of the request outside, the code 0 with its data
 * inside.
 */
const success = <Data>(data: Data) => ({ status: 200, data: { code: 0, msg: '', data } })

it('asks the server once for a record that two of the device became', async () => {
  const record = await useLocalLibraryStore().create({ content })
  // The server answers for two of the ids it gets and says nothing about 'unknown'.
  const batch = vi.spyOn(gameRecordsApi, 'batchDetail').mockResolvedValue(
    success({
      items: [
        { id: 'server', status: 'ok', record: { ...record, id: 'server' } },
        { id: 'gone', status: 'unavailable' },
      ],
    }),
  )
  // Two local records point to the same one on the server, so both ids must be answered from a
  // single item.
  const uploads = [
    await newLocalId({ uploaded_id: 'server' }),
    await newLocalId({ uploaded_id: 'server' }),
  ]
  const replies = await libraryRecordsApi.batchDetail([...uploads, record.id, 'gone', 'unknown'])
  // One call with three ids: 'server' appears once, and the record that was never uploaded isn't
  // asked for. Sorting keeps the order of the ids out of the test.
  expect(batch.mock.calls.map(([ids]) => ids.toSorted())).toEqual([['gone', 'server', 'unknown']])
  // Five ids went in; 'unknown' has no reply because the server gave none.
  expect(replies.size).toBe(4)
  const told = [...uploads, record.id, 'gone'].map((id) => replies.get(id)?.data)
  expect(told.map((reply) => reply?.data?.id)).toEqual(['server', 'server', record.id, undefined])
  // An unavailable record still gets a reply, with an error code and no data, which tells it apart
  // from one without an answer.
  expect(told[3]?.code).toBe(1)
})

it('answers what it has itself where the server knows no batches', async () => {
  const id = await newLocalId()
  const batch = vi.spyOn(gameRecordsApi, 'batchDetail')
  // A 404 means that the batch call itself doesn't exist there, so the local record is answered
  // alone and the server's id is left out.
  batch.mockRejectedValue(new HttpError('ERR_STATUS', '', { status: 404, data: undefined }))
  expect([...(await libraryRecordsApi.batchDetail([id, 'server'])).keys()]).toEqual([id])
  // A network failure says nothing about the records, so the whole call fails, even though one of
  // them lies on the device.
  batch.mockRejectedValue(new HttpError('ERR_NETWORK', ''))
  await expect(libraryRecordsApi.batchDetail([id, 'server'])).rejects.toThrow()
})

it('changes an uploaded record on the server, each time from the version it made before', async () => {
  const record = await useLocalLibraryStore().create({ content })
  const id = await newLocalId({ uploaded_id: 'server', upload_version: 3 })
  // The mock raises whatever version it is sent by one: 3 comes back as 4.
  const update = vi
    .spyOn(gameRecordsApi, 'update')
    .mockImplementation(async ({ version = 0 }) => success({ ...record, version: version + 1 }))
  await libraryRecordsApi.update({ id, content })
  await libraryRecordsApi.update({ id, content })
  // The second update must send 4, the version that the first reply brought, though the caller
  // passes only the local id both times. Sending 3 again would mean that the new version wasn't
  // kept.
  expect(update.mock.calls.map(([patch]) => [patch.id, patch.version])).toEqual([
    ['server', 3],
    ['server', 4],
  ])
})

it('leaves alone what another account keeps on the device', async () => {
  // No account is signed in here, so a record with an `account_id` belongs to somebody else.
  const id = await newLocalId({ account_id: 'somebody', title: 'Theirs' })
  await expect(libraryRecordsApi.update({ id, title: 'Mine' })).rejects.toThrow('请登录原账号')
  // The refusal has to come before the write: the title on the device is unchanged.
  expect((await useLocalLibraryStore().detail(id)).title).toBe('Theirs')
})

it('tells all screens of a new name', async () => {
  const id = await newLocalId()
  await libraryRecordsApi.update({ id, title: 'Final' })
  // The change carries the id and the patch, so screens that show the record can follow without
  // loading it again.
  expect(useRecordChangesStore().change).toMatchObject({ id, patch: { title: 'Final' } })
})
