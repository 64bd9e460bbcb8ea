import { advisorDelta, castle, kingDelta, knightDelta } from './geometry'
import type { Situation } from './situation'

type Cells = Readonly<Situation>

/** Where the piece can go by its own way of moving, in the order that callers rely on. */
export function pieceTargets(cells: Cells, from: number): number[] {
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
