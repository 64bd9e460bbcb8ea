import {
  advisorDelta,
  castle,
  castleB,
  castleR,
  i2s,
  kingDelta,
  knightCheckDelta,
  knightDelta,
  s2i,
} from '../position/geometry'
import {
  fenChangePlayer,
  fenMovePiece,
  fenToSituation,
  isPositionText,
  movePiece,
  playMove,
  type Situation,
  trustedFen,
} from '../position/position'

type Cells = Readonly<Situation>

/** A position text or its grid; every rule takes either. */
export type Position = string | Cells

/** The grid of a position, or null for an unreadable text. */
export function toCells(position: Position): Cells | null {
  if (typeof position !== 'string') return position
  return isPositionText(position) ? fenToSituation(position) : null
}

/** Tests one move without listing the others: long games are replayed move by move. */
export function isLegalMove(fen: string, move: string): boolean {
  const cells = toCells(fen)
  return cells !== null && playLegalMove(cells, move) !== null
}

/** The position after a move; null when it isn't legal. */
export function playLegalMove(cells: Cells, move: string): Situation | null {
  const from = i2s[move.slice(0, 2)]
  const to = i2s[move.slice(2)]
  const isPossible =
    from !== undefined &&
    to !== undefined &&
    cells[from] >> 4 === cells[0] &&
    pieceTargets(cells, from).includes(to) &&
    !checkThreat(movePiece(cells, from, to))
  return isPossible ? playMove(cells, from, to) : null
}

export function hasLegalMove(position: Position): boolean {
  return !legalMoves(position).next().done
}

/** From and to, as cells of the grid. */
type MovePair = [from: number, to: number]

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

/** Rook, cannon, and the other king across an open file. */
function isAttackedOnLine(cells: Cells, king: number, foe: number): boolean {
  return kingDelta.some((step) => {
    const first = nextPiece(cells, king, step)
    if (cells[first] === foe + 1 || cells[first] === foe + 5) return true
    return cells[first] !== 0 && cells[nextPiece(cells, first, step)] === foe + 6
  })
}

function isAttackedByKnight(cells: Cells, king: number, foe: number): boolean {
  return advisorDelta.some(
    (leg, index) =>
      cells[king + leg] === 1 &&
      knightCheckDelta[index].some((step) => cells[king + step] === foe + 2),
  )
}

/** The first cell on the line that isn't an empty square: a piece, or the rim. */
function nextPiece(cells: Cells, from: number, step: number): number {
  let cell = from + step
  while (cells[cell] === 1) cell += step
  return cell
}

/** True when the side to move can mate at once. */
export function hasKillMove(position: Position): boolean {
  const cells = toCells(position)
  return cells !== null && legalList(cells).some(([from, to]) => isMate(playMove(cells, from, to)))
}

/** The moves that mate at once. */
export function killMove(fen: string): string[] {
  const start = trustedFen(fen)
  return legalMoveList(start).filter((move) => isMate(fenMovePiece(start, move)))
}

/** True when the last move threatens mate: the side to move isn't in check but would be mated next. */
export function checkKill(fen: string): boolean {
  const start = trustedFen(fen)
  return !checkThreat(start) && hasKillMove(fenChangePlayer(start))
}

function isMate(position: Position): boolean {
  return checkThreat(position) && !hasLegalMove(position)
}

/** Where the piece can go by its own way of moving, in the order that callers rely on. */
function pieceTargets(cells: Cells, from: number): number[] {
  const side = cells[from] >> 4
  const isFree = (cell: number) => cells[cell] !== 0 && cells[cell] >> 4 !== side
  switch (cells[from] & 15) {
    case 1:
      return rookTargets(cells, from).filter(isFree)
    case 2:
      return knightTargets(cells, from).filter(isFree)
    case 3:
      return bishopTargets(cells, from).filter(isFree)
    case 4:
      return advisorDelta.map((step) => from + step).filter((to) => castle[to] && isFree(to))
    case 5:
      return kingDelta.map((step) => from + step).filter((to) => castle[to] && isFree(to))
    case 6:
      return cannonTargets(cells, from).filter(isFree)
    case 7:
      return pawnTargets(cells, from).filter(isFree)
    default:
      return []
  }
}

function rookTargets(cells: Cells, from: number): number[] {
  return kingDelta.flatMap((step) => {
    const { open, end } = walk(cells, from, step)
    return [...open, end]
  })
}

function cannonTargets(cells: Cells, from: number): number[] {
  return kingDelta.flatMap((step) => {
    const { open, end } = walk(cells, from, step)
    return cells[end] === 0 ? open : [...open, walk(cells, end, step).end]
  })
}

function knightTargets(cells: Cells, from: number): number[] {
  return kingDelta.flatMap((leg, index) =>
    cells[from + leg] === 1 ? knightDelta[index].map((step) => from + step) : [],
  )
}

function bishopTargets(cells: Cells, from: number): number[] {
  return advisorDelta
    .filter((step) => cells[from + step] === 1)
    .map((step) => from + 2 * step)
    .filter((to) => isHome(cells, from, to))
}

function pawnTargets(cells: Cells, from: number): number[] {
  const red = cells[from] >> 4 === 1
  const ahead = red ? from - 16 : from + 16
  if (isHome(cells, from, from)) return [ahead]
  return red ? [ahead, from + 1, from - 1] : [ahead, from - 1, from + 1]
}

/** True when the cell lies on the near side of the river, seen from the piece. */
function isHome(cells: Cells, piece: number, cell: number): boolean {
  return cells[piece] >> 4 === 1 ? cell > 127 : cell < 128
}

/** The empty squares along a line and the cell that ends it: a piece, or the rim. */
function walk(cells: Cells, from: number, step: number): { open: number[]; end: number } {
  const open: number[] = []
  let cell = from + step
  while (cells[cell] === 1) {
    open.push(cell)
    cell += step
  }
  return { open, end: cell }
}
