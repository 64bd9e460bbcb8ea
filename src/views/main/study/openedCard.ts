import type { RecordMeta } from '@/core/records/gameRecord'
import type { RecordIdentity } from '../record/useRecordIdentity'

/** What a study card on the board asks for; null for any other game. */
export function openedCardMeta({
  currentRecordId,
  currentRecordMeta,
}: Pick<RecordIdentity, 'currentRecordId' | 'currentRecordMeta'>): RecordMeta | null {
  const meta = currentRecordId.value ? currentRecordMeta.value?.meta : null
  if (!meta || (meta.side !== 'w' && meta.side !== 'b')) return null
  const asks = meta.played_move || meta.best_move || Array.isArray(meta.accept_moves)
  return asks ? meta : null
}
