import type { GameRecord } from '@/core/records/gameRecord'
import { apiClient } from '../apiClient'

export interface StudyPage {
  /** Whole records: the next card is shown without another request. */
  items: GameRecord[]
  total: number
  total_due: number
}

/** The practice of position cards. Each call answers the server's reply as it came. */
export const studyApi = {
  due: (
    collectionId: string | null = null,
    limit = 20,
    {
      mode = 'due',
      offset = 0,
      sort,
    }: { mode?: 'due' | 'all'; offset?: number; sort?: string } = {},
  ) =>
    apiClient.get<StudyPage>('/study/due', {
      params: { collection_id: collectionId, mode, limit, offset, sort },
    }),
  summary: (collectionId: string | null = null) =>
    apiClient.get<{ due: number }>('/study/summary', { params: { collection_id: collectionId } }),
  /** An answer that had to wait says how long: the clocks of two devices differ. */
  answer: (recordId: string, correct: boolean, secondsAgo?: number) =>
    apiClient.post('/study/answer', { record_id: recordId, correct, seconds_ago: secondsAgo }),
}
