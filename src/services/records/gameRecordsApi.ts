import type {
  GameRecord,
  RecordFields,
  RecordKind,
  ServerRecordPatch,
} from '@/core/records/gameRecord'
import { apiClient } from '../apiClient'

const BATCH_TIMEOUT_MS = 60_000
/** The server reads every game of a batch. */
const IMPORT_TIMEOUT_MS = 120_000

export interface RecordPage {
  items: GameRecord[]
  total: number
}

/** What a list may be narrowed by; absent values ask for everything. */
export type RecordListParams = {
  page?: number
  page_size?: number
  collection_id?: string | null
  search?: string
  tag?: string | null
  uncategorized?: boolean
  exclude_ids?: string[]
  sort?: string
  kind?: RecordKind | null
  /** One position or up to 50 of them. */
  fen?: string | string[]
}

export interface BatchDetailItem {
  id: string
  status: 'ok' | 'unavailable'
  record?: GameRecord
}

/** What became of one record of a batch. */
export interface CreatedRecord {
  id: string | null
  version?: number
  /** It was uploaded before. */
  existing?: boolean
  /** The record that already held the same game. */
  duplicate_of?: string | null
  /** "deleted": it was uploaded before and deleted since. */
  error?: string
}

export interface BatchCreateReply {
  results?: CreatedRecord[]
  ids: string[]
  duplicate_count: number
}

export interface MembershipsReply {
  /** The collections of each record. */
  items: Record<string, string[]>
  /** The length of each game. Not every server tells it. */
  move_counts?: Record<string, number>
}

export type ExportedRecord = Omit<GameRecord, 'content'> & { move_tree: string }

export interface BatchExportReply {
  records: ExportedRecord[]
  skipped: { id: string; reason: 'forked' | 'not_owner' | 'not_found' }[]
}

export interface SyncReply {
  items: GameRecord[]
  deleted_ids: string[]
  synced_at: string
}

/** The game records on the server. Each call answers the server's reply as it came. */
export const gameRecordsApi = {
  list: (params: RecordListParams) => apiClient.get<RecordPage>('/game-records/list', { params }),
  batchDetail: (ids: readonly string[]) =>
    apiClient.post<{ items: BatchDetailItem[] }>('/game-records/batch-detail', { ids }),
  detail: (id: string) => apiClient.get<GameRecord>('/game-records/detail', { params: { id } }),
  create: (record: RecordFields) => apiClient.post<GameRecord>('/game-records/create', record),
  update: (patch: ServerRecordPatch) => apiClient.post<GameRecord>('/game-records/update', patch),
  delete: (id: string) => apiClient.post('/game-records/delete', { id }),
  batchDelete: (ids: readonly string[]) =>
    apiClient.post('/game-records/batch-delete', { ids }, { timeoutMs: BATCH_TIMEOUT_MS }),
  /** Where each record stands; one that no longer exists is absent. */
  memberships: (ids: readonly string[]) =>
    apiClient.post<MembershipsReply>(
      '/game-records/memberships',
      { ids },
      { timeoutMs: BATCH_TIMEOUT_MS },
    ),
  batchCreate: (
    records: readonly RecordFields[],
    collectionId: string | null = null,
    { dedupe = true } = {},
  ) =>
    apiClient.post<BatchCreateReply>(
      '/game-records/batch-create',
      { records, collection_id: collectionId ?? undefined, dedupe },
      { timeoutMs: IMPORT_TIMEOUT_MS },
    ),
  batchExport: (ids: readonly string[]) =>
    apiClient.post<BatchExportReply>(
      '/game-records/batch-export',
      { ids },
      { timeoutMs: BATCH_TIMEOUT_MS },
    ),
  getShared: (token: string) =>
    apiClient.get<GameRecord>('/game-records/shared', { params: { token } }),
  sync: (since: string) => apiClient.get<SyncReply>('/game-records/sync', { params: { since } }),
}
