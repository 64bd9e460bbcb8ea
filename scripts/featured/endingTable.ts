import { makeMove, moveCordToUciMove } from '@/core/board/moves'
import { oppositeSide } from '@/core/board/pieces'
import { fenToBoard, fenToTurn, getPiece } from '@/core/board/position'
import { getAllPossibleMoveCords, isInCheck } from '@/core/game/rules'
import type { BoardArray, Side } from '@/core/types'

interface Successor {
  move: string
  takes: boolean
  /** Among all positions. */
  place: number
}

export interface EndingPosition {
  successors: Successor[]
  /**
   * Half-moves to the end with best play: an even number when the side to move loses, an odd one when
   * it wins, nothing when neither side can force the end.
   */
  distance: number | undefined
}

/**
 * All positions that can come from one, each judged exactly, from the ends backwards. For few pieces, of
 * which only one side's can attack: rules on repeated checks and chases are left out.
 */
export function solveEnding(fen: string): readonly EndingPosition[] {
  const positions = listPositions(fenToBoard(fen), fenToTurn(fen))
  for (let distance = 0, found = true; found || distance < 2; distance += 1) {
    found = false
    for (const position of positions) {
      if (position.distance !== undefined || !endsIn(distance, position, positions)) continue
      position.distance = distance
      found = true
    }
  }
  return positions
}

/** Whoever can reach a lost position of the other side wins; whoever only reaches won ones loses. */
function endsIn(
  distance: number,
  { successors }: EndingPosition,
  positions: EndingPosition[],
): boolean {
  const distances = successors.map(({ place }) => positions[place].distance)
  return distance % 2 === 1
    ? distances.includes(distance - 1)
    : distances.every((other) => other !== undefined && other % 2 === 1)
}

function listPositions(start: BoardArray, turn: Side): EndingPosition[] {
  const positions: EndingPosition[] = []
  const boards = [{ board: start, side: turn }]
  const places = new Map([[keyOf(start, turn), 0]])
  for (const { board, side } of boards) {
    const other = oppositeSide(side)
    const successors: Successor[] = []
    for (const move of getAllPossibleMoveCords(board, side)) {
      const after = makeMove(board, move)
      if (isInCheck(after, side)) continue
      const key = keyOf(after, other)
      const place = places.get(key) ?? boards.push({ board: after, side: other }) - 1
      places.set(key, place)
      successors.push({
        move: moveCordToUciMove(move),
        takes: getPiece(board, move[1]) !== 0,
        place,
      })
    }
    positions.push({ successors, distance: undefined })
  }
  return positions
}

function keyOf(board: BoardArray, side: Side): string {
  let key: string = side
  for (const [point, piece] of board.entries()) {
    if (piece !== 0) key += String.fromCharCode(point * 16 + piece)
  }
  return key
}
