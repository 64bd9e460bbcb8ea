import type { GameRecord, RecordPatch, ServerRecordPatch } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { HttpError, type HttpResponse } from '@/services/httpRequest'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { LibraryError, libraryError } from '@/services/records/libraryError'
import type { ServerReply } from '@/services/serverReply'
import { useAuthStore } from '@/stores/auth'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { useRecordChangesStore } from '@/stores/recordChanges'

export type RecordReply = HttpResponse<ServerReply<GameRecord>>

/**
 * One record wherever it is kept, on the server or on this device. Each call answers as the server
 * does. A record of this device that was uploaded is read and changed there, and comes back under its
 * id there.
 */
export const libraryRecordsApi = {
  async detail(id: string): Promise<RecordReply> {
    if (!isLocalId(id)) return gameRecordsApi.detail(id)
    const record = await readOwn(id)
    return record.uploaded_id ? gameRecordsApi.detail(record.uploaded_id) : replyWith(record)
  },

  /** By the ids that were asked for. Those of which the server says nothing are missing. */
  async batchDetail(ids: readonly string[]): Promise<Map<string, RecordReply>> {
    const replies = new Map<string, RecordReply>()
    /** The ids that the server knows the records by. */
    const serverIds = new Map<string, string>()
    await Promise.all(
      ids.map(async (id) => {
        const record = isLocalId(id) ? await readOwn(id) : null
        if (record && !record.uploaded_id) replies.set(id, replyWith(record))
        else serverIds.set(id, record?.uploaded_id ?? id)
      }),
    )
    const found = await readFromServer(new Set(serverIds.values()))
    for (const [id, serverId] of serverIds) {
      const reply = found.get(serverId)
      if (reply) replies.set(id, reply)
    }
    return replies
  },

  async update(patch: ServerRecordPatch): Promise<RecordReply> {
    const reply = await (isLocalId(patch.id) ? updateOnDevice(patch) : gameRecordsApi.update(patch))
    const { code, data: record } = reply.data
    if (code === 0 && record) useRecordChangesStore().publish(record, patch)
    return reply
  },

  async delete(id: string): Promise<HttpResponse<ServerReply>> {
    const reply = await (isLocalId(id) ? deleteOnDevice(id) : gameRecordsApi.delete(id))
    if (reply.data.code === 0) useRecordChangesStore().removed([id])
    return reply
  },
}

const UNAVAILABLE: RecordReply = { status: 200, data: { code: 1, msg: 'Unavailable', data: null } }

function replyWith<Data>(data: Data): HttpResponse<ServerReply<Data>> {
  return { status: 200, data: { code: 0, msg: '', data } }
}

/** Several accounts may keep records on one device. */
async function readOwn(id: string): Promise<GameRecord> {
  const record = await useLocalLibraryStore().detail(id)
  const { isLoggedIn, user } = useAuthStore()
  const isOwn = !record.account_id || (isLoggedIn && record.account_id === user?.id)
  if (!isOwn) throw libraryError('loginOriginal', translate)
  return record
}

async function readFromServer(ids: ReadonlySet<string>): Promise<Map<string, RecordReply>> {
  const replies = new Map<string, RecordReply>()
  if (ids.size === 0) return replies
  const response = await gameRecordsApi.batchDetail([...ids]).catch(withoutBatchReads)
  if (!response) return replies
  const { code, msg, data } = response.data
  if (code !== 0) throw new LibraryError(msg, { fallback: 'Batch read failed' })
  for (const { id, status, record } of data?.items ?? []) {
    if (status === 'ok' && record) replies.set(id, replyWith(record))
    else if (status === 'unavailable') replies.set(id, UNAVAILABLE)
  }
  return replies
}

/** Older servers read only one record at a time. */
function withoutBatchReads(error: unknown): null {
  const status = error instanceof HttpError ? error.response?.status : undefined
  if (status === 404 || status === 405) return null
  throw error
}

async function updateOnDevice(patch: RecordPatch): Promise<RecordReply> {
  const local = useLocalLibraryStore()
  const { id } = patch
  const { uploaded_id, upload_version } = await readOwn(id)
  if (!uploaded_id) return replyWith(await local.update(patch))
  const reply = await gameRecordsApi.update({ ...patch, id: uploaded_id, version: upload_version })
  const { code, data: saved } = reply.data
  // The next change builds on this one.
  if (code === 0 && saved) await local.update({ id, upload_version: saved.version })
  return reply
}

async function deleteOnDevice(id: string): Promise<HttpResponse<ServerReply>> {
  const local = useLocalLibraryStore()
  await local.delete(id)
  await local.reload()
  return replyWith(null)
}
