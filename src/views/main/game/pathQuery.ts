import { makeMove, uciMoveToMoveCord } from '@/core/board/moves'
import { boardField, boardToFen, fenToBoard, getPiece } from '@/core/board/position'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { walkPreOrder } from '@/core/tree/treeWalk'

/**
 * The node that moves from the start lead to. Where the game has changed since, any node with the
 * same pieces in the same places.
 */
export function findNodeByPath(root: MoveTreeNode, moves: readonly string[]): MoveTreeNode | null {
  let node: MoveTreeNode | null = root
  for (const move of moves) node = node?.getChildByUciMove(move) ?? null
  return node ?? findNodeByPlacement(root, replayBoard(root, moves))
}

/** The board after the moves, as a position text; null when there is no piece to move. */
function replayBoard(root: MoveTreeNode, moves: readonly string[]): string | null {
  let board = fenToBoard(root.getFen() ?? '')
  for (const move of moves) {
    const moveCord = uciMoveToMoveCord(move)
    if (getPiece(board, moveCord[0]) === 0) return null
    board = makeMove(board, moveCord)
  }
  return boardField(boardToFen(board))
}

function findNodeByPlacement(root: MoveTreeNode, placement: string | null): MoveTreeNode | null {
  for (const node of walkPreOrder(root)) {
    if (boardField(node.getFen() ?? '') === placement) return node
  }
  return null
}
