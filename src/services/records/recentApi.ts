import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { apiClient } from '../apiClient'

/** Something that the user read lately. */
export interface RecentItem {
  id: string
  /** "collection", or anything else for a single record. */
  type: string
  collection?: Pick<Collection, 'id' | 'title' | 'kind' | 'item_count'>
  record?: Pick<GameRecord, 'id' | 'title' | 'red_player' | 'black_player'>
  /** Where reading through the collection stopped. */
  resume_index?: number | null
  resume_record_id?: string | null
  viewed_at: string
}

export type RecentEntry =
  | { record_id: string }
  | { collection_id: string; resume_index: number; resume_record_id: string }

/** The list of what was read lately. Each call answers the server's reply as it came. */
export const recentApi = {
  list: (limit = 50) =>
    apiClient.get<{ items: RecentItem[] }>('/recent/list', { params: { limit } }),
  touch: (entry: RecentEntry) => apiClient.post('/recent/touch', entry),
  remove: (id: string) => apiClient.post('/recent/delete', { id }),
  clear: () => apiClient.post('/recent/clear'),
}
