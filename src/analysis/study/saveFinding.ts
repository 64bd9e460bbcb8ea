import { samePosition } from '@/core/board/position'
import type { ServerRecordPatch } from '@/core/records/gameRecord'
import { apiData } from '@/services/records/apiData'
import type { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { cardFromRecord, type StudyCard } from './studyCard'

type CardRecords = Pick<typeof gameRecordsApi, 'detail' | 'update'>

/**
 * Adds to a card what was found out about its position. The search took a while, and another device may have
 * changed the card since: so the finding goes into the card as it is now. Answers what was written.
 */
export async function saveFinding<Change extends ServerRecordPatch>(
  records: CardRecords,
  { id, fen }: { id: string; fen: string | null },
  addTo: (card: StudyCard) => Change | null,
): Promise<Change> {
  let lastVersion: number | null = null
  let refusal: unknown
  while (true) {
    const record = await apiData(records.detail(id))
    // Nobody else has changed it: there is another reason.
    if (record.version === lastVersion) throw refusal
    const card = cardFromRecord(record)
    const change = !card.broken && samePosition(card.fen, fen) ? addTo(card) : null
    if (!change) throw new Error('The card doesn’t show this position any more')
    try {
      await apiData(records.update({ ...change, version: record.version }))
      return change
    } catch (error) {
      lastVersion = record.version
      refusal = error
    }
  }
}
