import type { BoardGuardRisk } from '@/stores/boardGuard'

/** Fewer moves than this are quickly played again. */
export const WORTH_ASKING_MOVES = 10

/** What the board holds when another game is to take its place. */
export interface BoardAtRisk {
  /** The user's own record that is open. */
  recordId: string | null
  /** Somebody else's record is open. */
  readonly: boolean
  moveCount: number
  /** The game is kept elsewhere: in a file of the device, in a book there, or where it was imported from. */
  external?: boolean
  localReading?: boolean
  importedDraft?: boolean
  /** The record is only saved on purpose. */
  manualSave: boolean
  treeChanged: boolean
  savedMoveCount: number
  /** Notes, removed moves, their order or the start position would be lost, not only moves. */
  protectiveEdit?: boolean
}

const NONE: BoardGuardRisk = { kind: 'none', moves: 0 }

/** What would be lost. Moves tried out on a game that is kept elsewhere don't count. */
export function classifyBoardRisk(board: BoardAtRisk): BoardGuardRisk {
  const { recordId, moveCount, savedMoveCount, protectiveEdit } = board
  if (board.readonly) return protectiveEdit ? { kind: 'readonly', moves: 0 } : NONE
  if (recordId) {
    if (!board.manualSave || !(protectiveEdit ?? board.treeChanged)) return NONE
    const added = Number.isFinite(savedMoveCount) ? moveCount - savedMoveCount : 0
    return { kind: 'imported', moves: Math.max(0, added) }
  }
  if (protectiveEdit) return { kind: 'unsaved', moves: 0, editing: true }
  const isKeptElsewhere = board.external || board.localReading || board.importedDraft
  return isKeptElsewhere || moveCount < WORTH_ASKING_MOVES
    ? NONE
    : { kind: 'unsaved', moves: moveCount }
}

/** Whether a file that is opened from outside has to ask before it takes the board. */
export function needsReplaceConfirm({
  riskKind,
  recordId,
  isDirty,
  hasDraft,
}: {
  /** The board's guard asks by itself where it sees a risk. */
  riskKind?: BoardGuardRisk['kind']
  recordId: string | null
  isDirty: boolean
  hasDraft: boolean
}): boolean {
  if (riskKind && riskKind !== 'none') return false
  return recordId ? isDirty : hasDraft
}
