import { mayStandOn } from '@/core/board/engineSupport'
import { makeMove, moveCordToUciMove } from '@/core/board/moves'
import { getSide, oppositeSide } from '@/core/board/pieces'
import { getPiece, isOnBoard } from '@/core/board/position'
import { type BoardArray, type MoveCord, MoveType, type Side } from '@/core/types'
import { isKing, listReach } from './reach'
import { toIndex, toPoint } from './steps'

/** Walks the moves of a side until one passes the test. King safety isn't asked. */
function someMove(
  board: BoardArray,
  side: Side,
  test: (from: number, to: number) => boolean,
): boolean {
  for (let from = 0; from < board.length; from++) {
    if (!isOwnPiece(board[from], side)) continue
    for (const to of listReach(board, side, from)) {
      if (!isOwnPiece(board[to], side) && test(from, to)) return true
    }
  }
  return false
}

function isOwnPiece(piece: number, side: Side): boolean {
  return piece !== 0 && getSide(piece) === side
}

/** All moves of a side by from point, then by to point; those that lose the king are among them. */
export function getAllPossibleMoveCords(board: BoardArray, side: Side): MoveCord[] {
  const moves: [from: number, to: number][] = []
  someMove(board, side, (from, to) => {
    moves.push([from, to])
    return false
  })
  return moves
    .toSorted((a, b) => a[0] - b[0] || a[1] - b[1])
    .map(([from, to]) => [toPoint(from), toPoint(to)])
}

export function getAllPossibleUciMoves(board: BoardArray, side: Side): string[] {
  return getAllPossibleMoveCords(board, side).map(moveCordToUciMove)
}

export function isInCheck(board: BoardArray, side: Side): boolean {
  return someMove(board, oppositeSide(side), (_, to) => isKing(board[to]))
}

/** Whether a side could take the other's king now, so that the position can't stand with it to move. */
export function isKingCapturable(board: BoardArray, side: Side): boolean {
  return isInCheck(board, oppositeSide(side))
}

/** Whether a side has no legal move. Being in check isn't asked. */
export function isStalemated(board: BoardArray, side: Side): boolean {
  return !someMove(
    board,
    side,
    (from, to) => !isInCheck(makeMove(board, [toPoint(from), toPoint(to)]), side),
  )
}

export function isCheckmated(board: BoardArray, side: Side): boolean {
  return isInCheck(board, side) && isStalemated(board, side)
}

/** Exactly one king a side, each in its palace, red's at the bottom. */
export function isKingPosValid(board: BoardArray): boolean {
  const kings = [...board.entries()].filter(([, piece]) => isKing(piece))
  const sides = new Set(kings.map(([, piece]) => getSide(piece)))
  return (
    kings.length === 2 &&
    sides.size === 2 &&
    kings.every(([index, piece]) => mayStandOn(piece, ...toPoint(index)))
  )
}

/**
 * What a move does: quiet, capture, check, mate, stalemate, or the loss of the own king. It doesn't
 * ask whether the piece can move that way.
 */
export function getMoveType(board: BoardArray, [from, to]: MoveCord): MoveType {
  const piece = getPiece(board, from)
  if (piece === 0 || !isOnBoard(...to)) return MoveType.INVALID
  const mover = getSide(piece)
  const opponent = oppositeSide(mover)
  const after = makeMove(board, [from, to])

  if (isInCheck(after, mover)) {
    return isInCheck(board, mover) ? MoveType.NO_RESPOND_TO_CHECK : MoveType.SUICIDE
  }
  const isWithoutMove = isStalemated(after, opponent)
  if (isInCheck(after, opponent)) return isWithoutMove ? MoveType.CHECKMATE : MoveType.CHECK
  if (isWithoutMove) return MoveType.STALEMATE
  return getPiece(board, to) === 0 ? MoveType.NORMAL : MoveType.CAPTURE
}

/** Whether a piece of the side gets to the point by its way of moving. */
function isInReach(board: BoardArray, side: Side, [from, to]: MoveCord): boolean {
  return (
    isOwnPiece(getPiece(board, from), side) &&
    !isOwnPiece(getPiece(board, to), side) &&
    listReach(board, side, toIndex(from)).includes(toIndex(to))
  )
}

/**
 * The verdict on a move that somebody wants to play: that of `getMoveType`, and invalid where no piece
 * of the side to move reaches the point.
 */
export function judgeMove(board: BoardArray, side: Side, move: MoveCord): MoveType {
  return isInReach(board, side, move) ? getMoveType(board, move) : MoveType.INVALID
}

/** Whether a position can stand with the side to move, and the move is legal in it. */
export function canFollow(board: BoardArray, side: Side, move: MoveCord): boolean {
  return (
    isInReach(board, side, move) &&
    !isKingCapturable(board, side) &&
    !isInCheck(makeMove(board, move), side)
  )
}
