import type { Xiangqi } from '@/core/game/xiangqi'
import { classifyMoveTree } from '@/core/evaluation/classifyMoveTree'
import { promotePath } from '@/core/tree/moveTreeNode'
import { OPEN_RECORD_KEY } from '@/services/boardTexts'
import { hasBoardOfOthers, readKeptText, takeKeptBoard, type Visitor } from '@/services/keptBoards'
import { contentTexts } from '../record/recordContent'
import { draftOf } from '../record/recordInfo'
import { readStoredRecord, type StoredCloudRecord } from '../record/storedRecord'
import { type BoardMarks, restoreSavedBoard, setUnreadableAside } from '../saving/savedBoard'
import { NO_GAME } from '../saving/useLastKept'
import { type BoardTarget, loadFen } from './boardAddress'
import type { GameState } from './useGameState'

/** The game that a visit begins with. */
export interface FirstBoard extends BoardMarks {
  /** The record that it belongs to. */
  record: StoredCloudRecord | null
  /** Somebody would miss it, so the address has to ask before it is followed. */
  isAtStake: boolean
  /** The tab showed a game of somebody else before. */
  hasChangedHands: boolean
}

/**
 * Shows the position of the address, else the game of the last visit. One that somebody would miss comes
 * first, whatever the address says: that is followed as any other while somebody works.
 */
export function openFirstBoard(
  state: GameState,
  target: BoardTarget,
  visitor: Visitor = {},
): FirstBoard {
  const { game } = state
  const hasChangedHands = hasBoardOfOthers(visitor)
  const recordId = target.kind === 'record' ? target.spec.recordId : null
  const isAtStake = takeKeptBoard(target.kind !== 'nothing', visitor, recordId)
  const isGone = (owner?: string | null) => Boolean(owner && visitor.deleted?.includes(owner))
  if (target.kind === 'position' && !isAtStake && loadFen(game, target.fen)) {
    return { record: null, isAtStake, hasChangedHands }
  }
  const first: BoardMarks & Pick<FirstBoard, 'record'> =
    restoreRecord(game) ?? restoreSavedBoard(game)
  promotePath(game.moveTree)
  classifyMoveTree(game.moveTree.getRoot())
  state.onMoveTreeChange()
  const { record } = first
  if (record && isGone(record.owner)) {
    const draft = draftOf(record.meta)
    return { record: null, draft, boardBaseline: NO_GAME, isAtStake, hasChangedHands }
  }
  const owner = isGone(first.owner) ? undefined : first.owner
  return { ...first, owner, isAtStake, hasChangedHands }
}

function restoreRecord(game: Xiangqi): Pick<FirstBoard, 'record'> | null {
  const record = readStoredRecord()
  if (record && game.openStoredGame(...contentTexts(record.content))) return { record }
  if (readKeptText(OPEN_RECORD_KEY) !== null) setUnreadableAside([OPEN_RECORD_KEY])
  return null
}
