import type { GameRecord, RecordContent } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { HttpError } from '@/services/httpRequest'
import { apiData } from '@/services/records/apiData'
import { type BatchExportReply, gameRecordsApi } from '@/services/records/gameRecordsApi'
import { LibraryError } from '@/services/records/libraryError'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { libraryRecordsApi } from '../libraryRecordsApi'
import { ExportError } from './exportError'

export const EXPORT_BATCH_SIZE = 200

/** A record with as much of its game as a file needs. */
export type LoadedRecord = Omit<GameRecord, 'content'> & {
  content?: Partial<Pick<RecordContent, 'moveTree' | 'analysis'>>
}

type SkipReason = BatchExportReply['skipped'][number]['reason']

interface ExportLoaderOptions {
  batchExport: (ids: string[]) => Promise<BatchExportReply>
  localDetail: (id: string) => Promise<GameRecord>
  /** The server's id of a record of this device that was uploaded. */
  uploadedIdOf: (id: string) => string | undefined
  isLocal: (id: string) => boolean
  batchSize?: number
}

export type ExportLoader = ReturnType<typeof createExportLoader>

/** Hands out the records of an export one by one, and asks the server for many at once. */
export function createExportLoader({
  batchExport,
  localDetail,
  uploadedIdOf,
  isLocal,
  batchSize = EXPORT_BATCH_SIZE,
}: ExportLoaderOptions) {
  /** In the order in which they will be asked for. */
  const planned = new Set<string>()
  const loaded = new Map<string, LoadedRecord>()
  const refused = new Map<string, SkipReason>()
  const handedOut = new Set<string>()
  const skippedIds = new Map<string, SkipReason>()

  const serverIdOf = (id: string) => (isLocal(id) ? uploadedIdOf(id) : id)

  function plan(ids: readonly string[]): void {
    for (const id of ids) {
      const serverId = serverIdOf(id)
      if (serverId) planned.add(serverId)
    }
  }

  /** null for a record that the server doesn't hand out. */
  async function load(id: string): Promise<{ record: LoadedRecord } | null> {
    const serverId = serverIdOf(id)
    if (!serverId) return { record: await localDetail(id) }
    if (!loaded.has(serverId) && !refused.has(serverId)) await fetchFrom(serverId)

    const record = loaded.get(serverId)
    if (record) {
      loaded.delete(serverId)
      handedOut.add(serverId)
      return { record }
    }
    const reason = refused.get(serverId)
    if (!reason) throw new Error('Incomplete export batch')
    skippedIds.set(id, reason)
    return null
  }

  /** Of large games the server hands out fewer than it is asked for, but always the first. */
  async function fetchFrom(serverId: string): Promise<void> {
    const reply = await batchExport(nextBatch(serverId))
    for (const { move_tree, ...record } of reply.records) {
      loaded.set(record.id, { ...record, content: { moveTree: move_tree } })
    }
    for (const { id, reason } of reply.skipped) refused.set(id, reason)
  }

  function nextBatch(first: string): string[] {
    const batch = [first]
    let isBehind = false
    for (const id of planned) {
      if (batch.length === batchSize) break
      const isKnown = loaded.has(id) || refused.has(id) || handedOut.has(id)
      if (isBehind && !isKnown) batch.push(id)
      isBehind ||= id === first
    }
    return batch
  }

  /** How many of the records that were asked for the server kept back, by its reasons. */
  function skipped(): Record<SkipReason, number> {
    const counts = { forked: 0, not_owner: 0, not_found: 0 }
    for (const reason of skippedIds.values()) {
      counts[reason in counts ? reason : 'not_found'] += 1
    }
    return counts
  }

  return { plan, load, skipped }
}

/** Loads records of this device and of the server. */
export function createLibraryExportLoader(): ExportLoader {
  const uploadedIds = new Map(
    useLocalLibraryStore().records.map(({ id, uploaded_id }) => [id, uploaded_id]),
  )
  return createExportLoader({
    batchExport: batchExportRecords,
    localDetail: (id) => apiData(libraryRecordsApi.detail(id), 'Record unavailable'),
    uploadedIdOf: (id) => uploadedIds.get(id),
    isLocal: isLocalId,
  })
}

export async function batchExportRecords(ids: string[]): Promise<BatchExportReply> {
  try {
    return await apiData(gameRecordsApi.batchExport(ids), 'Batch export failed')
  } catch (error) {
    const cause = error instanceof LibraryError ? error.cause : null
    const isLimited = cause instanceof HttpError && cause.response?.status === 429
    throw isLimited ? new ExportError('RATE_LIMITED', 'Export rate limited', { cause }) : error
  }
}
