import type { Xiangqi } from '@/core/game/xiangqi'
import { classifyMoveTree } from '@/core/evaluation/classifyMoveTree'
import { promotePath } from '@/core/tree/moveTreeNode'
import { readStoredText } from '@/services/keyValueStorage'
import { OPEN_RECORD_KEY } from '@/stores/recordChanges'
import { contentTexts } from '../record/recordContent'
import { readStoredRecord, type StoredCloudRecord } from '../record/storedRecord'
import { type BoardMarks, restoreSavedBoard, setUnreadableAside } from '../saving/savedBoard'
import { loadFen } from './boardAddress'
import type { GameState } from './useGameState'

/** The game that a visit begins with. */
export interface FirstBoard extends BoardMarks {
  /** The record that it belongs to. */
  record: StoredCloudRecord | null
}

/**
 * Shows the position of the address, else the game of the last visit. A record with changes that aren't
 * saved comes first, whatever the address says: it is opened as any other while somebody works.
 */
export function openFirstBoard(state: GameState, addressFen: string, userId?: string): FirstBoard {
  const { game } = state
  const record = readStoredRecord()
  if (addressFen && !record?.dirty && loadFen(game, addressFen)) {
    return { boardEdited: false, record: null }
  }
  const first = restoreRecord(game, record, userId) ?? { ...restoreSavedBoard(game), record: null }
  promotePath(game.moveTree)
  classifyMoveTree(game.moveTree.getRoot())
  state.onMoveTreeChange()
  return first
}

/** To another user the moves are left, but not the record. */
function restoreRecord(
  game: Xiangqi,
  record: StoredCloudRecord | null,
  userId?: string,
): FirstBoard | null {
  if (record && game.openStoredGame(...contentTexts(record.content))) {
    const isOwn = !userId || !record.owner || record.owner === userId
    return { boardEdited: false, record: isOwn ? record : null }
  }
  if (readStoredText(OPEN_RECORD_KEY) !== null) setUnreadableAside([OPEN_RECORD_KEY])
  return null
}
