import type { BoardSound } from '@/board/sounds/boardSound'
import { fenToBoard, getPiece } from '@/core/board/position'
import { getMoveType } from '@/core/game/rules'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { MoveType } from '@/core/types'

export function moveSoundKinds(isCapture: boolean, moveType: MoveType | null): BoardSound[] {
  const sound = isCapture ? 'capture' : 'move'
  if (moveType === MoveType.CHECK) return [sound, 'check']
  const isOver = moveType === MoveType.CHECKMATE || moveType === MoveType.STALEMATE
  return isOver ? [sound, 'checkmate'] : [sound]
}

/** The sound of the move that led to a node. */
export function nodeMoveSoundKinds({ parent, moveCord }: MoveTreeNode): BoardSound[] {
  if (!parent) return []
  const board = fenToBoard(parent.getFen() ?? '')
  return moveSoundKinds(getPiece(board, moveCord[1]) !== 0, getMoveType(board, moveCord))
}

/** A step back sounds like the move that it takes back, any other step like the move that it reaches. */
export function navigationSoundKinds(previous: MoveTreeNode, current: MoveTreeNode): BoardSound[] {
  if (current === previous) return []
  const kinds = nodeMoveSoundKinds(previous.parent === current ? previous : current)
  return kinds.length > 0 ? kinds : ['move']
}
