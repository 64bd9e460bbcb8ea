import { advisorDelta, castleB, castleR, kingDelta, knightCheckDelta, s2i } from './geometry'
import { pieceTargets } from './pieceTargets'
import { movePiece, type Situation } from './situation'
import { toCells, type Position } from './toCells'

/** From and to, as cells of the grid. */
export type MovePair = [from: number, to: number]

/** True when the side to move is in check. */
export function checkThreat(position: Position): boolean {
  const cells = toCells(position)
  if (!cells) return false
  const red = cells[0] === 1
  const king = (red ? castleR : castleB).find((cell) => cells[cell] === (red ? 21 : 37))
  if (king === undefined) return false

  const foe = red ? 32 : 16
  return (
    isAttackedOnLine(cells, king, foe) ||
    isAttackedByKnight(cells, king, foe) ||
    [king - 1, king + 1, red ? king - 16 : king + 16].some((cell) => cells[cell] === foe + 7)
  )
}

export function hasLegalMove(position: Position): boolean {
  return !legalMoves(position).next().done
}

export function legalList(position: Position): MovePair[] {
  return [...legalMoves(position)]
}

/** The legal moves as coordinate texts, square by square from a9 to i0. */
export function legalMoveList(position: Position): string[] {
  return legalList(position).map(([from, to]) => `${s2i[from]}${s2i[to]}`)
}

function* legalMoves(position: Position): Generator<MovePair, void> {
  const cells = toCells(position)
  if (!cells) return
  for (let from = 51; from <= 203; from++) {
    if (cells[from] >> 4 !== cells[0]) continue
    for (const to of pieceTargets(cells, from)) {
      if (!checkThreat(movePiece(cells, from, to))) yield [from, to]
    }
  }
}

/** Rook, cannon, and the other king across an open file. */
function isAttackedOnLine(cells: Readonly<Situation>, king: number, foe: number): boolean {
  return kingDelta.some((step) => {
    const first = nextPiece(cells, king, step)
    if (cells[first] === foe + 1 || cells[first] === foe + 5) return true
    return cells[first] !== 0 && cells[nextPiece(cells, first, step)] === foe + 6
  })
}

function isAttackedByKnight(cells: Readonly<Situation>, king: number, foe: number): boolean {
  return advisorDelta.some(
    (leg, index) =>
      cells[king + leg] === 1 &&
      knightCheckDelta[index].some((step) => cells[king + step] === foe + 2),
  )
}

/** The first cell on the line that isn't an empty square: a piece, or the rim. */
function nextPiece(cells: Readonly<Situation>, from: number, step: number): number {
  let cell = from + step
  while (cells[cell] === 1) cell += step
  return cell
}
