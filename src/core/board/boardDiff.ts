/*
 * Compares two boards point by point, collects what vanished and what appeared, and then pairs the
 * two lists into moves. Both pairing passes change the same diff object, so what is left in its
 * lists at the end really came or went.
 */
import type { BoardArray } from '@/core/types'
import { ChessPieceSide, COVERED_BIT } from './pieces'
import { BOARD_FILES } from './position'

export interface PlacedPiece {
  piece: number
  x: number
  y: number
}

export interface MovedPiece {
  piece: number
  fromX: number
  fromY: number
  toX: number
  toY: number
  /** The code before a covered piece was turned. */
  flipFrom?: number
}

export interface BoardDiff {
  newPieces: PlacedPiece[]
  removedPieces: PlacedPiece[]
  movedPieces: MovedPiece[]
  diffCount: number
}

function isSamePiece(removed: PlacedPiece, added: PlacedPiece): boolean {
  return removed.piece === added.piece
}

function isTurnedPiece(removed: PlacedPiece, added: PlacedPiece): boolean {
  // XOR leaves the bits that differ: the side must be equal and the covered bit must not, while
  // the kind is free. A covered red rook (18) turned into a red pawn (7) gives 21, which has bit
  // 16 but not bit 8.
  const change = removed.piece ^ added.piece
  return (change & ChessPieceSide.BLACK) === 0 && (change & COVERED_BIT) !== 0
}

function toMovedPiece(removed: PlacedPiece, added: PlacedPiece): MovedPiece {
  return {
    piece: added.piece,
    fromX: removed.x,
    fromY: removed.y,
    toX: added.x,
    toY: added.y,
    ...(removed.piece !== added.piece && { flipFrom: removed.piece }),
  }
}

/** Moves each removed piece that finds its first match among the new ones over to `movedPieces`. */
function pairPieces(
  diff: BoardDiff,
  matches: (removed: PlacedPiece, added: PlacedPiece) => boolean,
): void {
  diff.removedPieces = diff.removedPieces.filter((removed) => {
    const index = diff.newPieces.findIndex((added) => matches(removed, added))
    if (index < 0) return true
    // Taken out of the list, so that a second removed piece can't claim the same new one.
    const [added] = diff.newPieces.splice(index, 1)
    diff.movedPieces.push(toMovedPiece(removed, added))
    return false
  })
}

/** What changed between two boards, told as pieces that moved, came and went. */
export function getBoardDiff(oldBoard: BoardArray, newBoard: BoardArray): BoardDiff {
  const diff: BoardDiff = { newPieces: [], removedPieces: [], movedPieces: [], diffCount: 0 }
  for (const [index, piece] of newBoard.entries()) {
    const oldPiece = oldBoard[index]
    if (oldPiece === piece) continue
    const x = index % BOARD_FILES
    const y = Math.floor(index / BOARD_FILES)
    diff.diffCount += 1
    if (piece !== 0) diff.newPieces.push({ piece, x, y })
    // A capture fills both lists at one point. When a red rook (2) takes a black pawn (15), the
    // pawn stays in `removedPieces`, the rook becomes one move and `diffCount` is 2.
    if (oldPiece !== 0) diff.removedPieces.push({ piece: oldPiece, x, y })
  }
  // Exact matches go first; otherwise a covered piece that left the board could claim a piece that
  // merely moved.
  pairPieces(diff, isSamePiece)
  pairPieces(diff, isTurnedPiece)
  return diff
}
