import { isMoveText, uciMoveToMoveCord } from '@/core/board/moves'
import { CharToPieceMap, PieceToCharMap } from '@/core/board/pieces'
import { adoptFen, readBoard } from '@/core/board/position'
import { canPlay } from '@/core/evaluation/legalMoves'
import { fenMovePiece } from '@/core/kestrune/position/position'
import type { Point } from '@/core/types'

/** Counted as a position text reads: row 0 is Black's back rank. */
interface Square {
  col: number
  row: number
}

interface PlacedPiece extends Square {
  /** As in a position text. */
  letter: string
}

/** Where a piece stands, or stood when it was taken. */
export interface LineSquare extends Square {
  alive: boolean
}

/** The board after some moves of a line. */
export interface LineFrame {
  fen: string
  /** The move that led here. */
  lastMove: string | null
  movedId: number | null
  capturedId: number | null
  /** By piece id. */
  squares: readonly LineSquare[]
}

export interface LineFrames {
  /** Letters of a position text. A piece's place is its id. */
  pieces: readonly string[]
  /** Those that can be played. */
  moves: readonly string[]
  /** The start and one for each move; none when the position can't be read. */
  frames: readonly LineFrame[]
}

/** The pieces of a position text, read strictly: null unless it has ten ranks of nine squares. */
export function parseFenPlacement(fen: string): PlacedPiece[] | null {
  const pieces: PlacedPiece[] = []
  const isWhole = readBoard(adoptFen(fen), CharToPieceMap, (piece, col, row) => {
    pieces.push({ letter: PieceToCharMap[piece], col, row })
  })
  return isWhole ? pieces : null
}

/** Plays a line up to its first move that can't be played. */
export function buildLineFrames(
  fen: string,
  moves: readonly string[],
  lastMove: string | null,
): LineFrames {
  const placed = parseFenPlacement(fen)
  if (!placed) return { pieces: [], moves: [], frames: [] }

  let frame: LineFrame = {
    fen: adoptFen(fen),
    lastMove: lastMove && isMoveText(lastMove) ? lastMove : null,
    movedId: null,
    capturedId: null,
    squares: placed.map(({ col, row }) => ({ col, row, alive: true })),
  }
  const frames = [frame]
  for (const move of moves) {
    const next = frameAfter(frame, move)
    if (!next) break
    frames.push(next)
    frame = next
  }
  return {
    pieces: placed.map(({ letter }) => letter),
    moves: moves.slice(0, frames.length - 1),
    frames,
  }
}

function frameAfter({ fen, squares }: LineFrame, move: string): LineFrame | null {
  if (!isMoveText(move) || !canPlay(fen, move)) return null
  const [from, to] = uciMoveToMoveCord(move)
  const movedId = pieceOn(squares, from)
  const capturedId = pieceOn(squares, to)
  if (movedId === null) return null

  const after = [...squares]
  if (capturedId !== null) after[capturedId] = { ...after[capturedId], alive: false }
  after[movedId] = { col: to[0], row: to[1], alive: true }
  return { fen: fenMovePiece(fen, move), lastMove: move, movedId, capturedId, squares: after }
}

function pieceOn(squares: readonly LineSquare[], [x, y]: Point): number | null {
  const id = squares.findIndex(({ col, row, alive }) => alive && col === x && row === y)
  return id < 0 ? null : id
}
