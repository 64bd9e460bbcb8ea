import { type Grid, findGrid } from './findGrid'
import { GridNetwork } from './gridNetwork'
import { type Homography, type Point, joinMoves, movePoint, turnBack } from './homography'
import { type Picture, Scales } from './picture'
import { type Chances, PieceNetwork } from './pieceNetwork'
import { SquareReader } from './readSquares'
import { type Reading, settlePosition } from './settlePosition'
import { ASIDE, viewsOf } from './viewsOf'
import { Weights } from './weights'

export interface Recognition extends Reading {
  /** Nobody needs to look it over: right on every square, as far as thousands of drawn pictures tell. */
  isSure: boolean
}

/** With less agreement, what looked like a board was something else. */
const LEAST_AGREEMENT = 0.75
/** With so much agreement, or pieces that are read so well, no other board is searched. */
const ENOUGH_AGREEMENT = 0.95
const ENOUGH_LIKELIHOOD = -5
/** Grids that differ by no more are told apart by what stands on them. */
const RIVALRY = 0.1
/** Each takes a quarter of a second. */
const MOST_RIVALS = 2
const SURE = { agreement: 0.95, certainty: 0.993, besides: 0.98 }
/**
 * What is hidden in part, as by an arrow, may be taken for something else with much certainty, but seldom for the
 * same from a little beside: so much of a square to the right and down.
 */
const BESIDE: readonly [number, number][] = [
  [0.05, 0.05],
  [-0.05, -0.05],
  [0.05, -0.05],
  [-0.05, 0.05],
]

const FIRST_SQUARE: Point = [0, 0]
const LAST_SQUARE: Point = [8, 9]

/** A board as it was first read. */
interface Look extends Grid {
  reading: Reading
  isSure: boolean
  isAside: boolean
  /** What it looks like in other turns, and from a little beside, tells more but takes its time. */
  readAgain: () => Reading
}

/** The position that a picture shows; nothing when there is no board in it. */
export function recognizeBoard(picture: Picture): Recognition | null {
  const weights = Weights.ofFile()
  const [gridNetwork, pieceNetwork] = [new GridNetwork(weights), new PieceNetwork(weights)]
  const scales = new Scales(picture)
  const looks: Look[] = []
  for (const { views, turns } of viewsOf(picture)) {
    let isFound = false
    for (const turn of turns) {
      const grid = searchGrid(gridNetwork, scales, views, turn)
      if (!grid) continue
      const look = { ...lookAtBoard(pieceNetwork, scales, grid), isAside: turn === ASIDE }
      if (look.isSure) return recognitionOf(look, look.reading)
      isFound ||= isClear(look) || looks.some((other) => isSamePlace(other, look))
      looks.push(look)
    }
    if (isFound) break
  }
  return likeliestOf(looks)
}

/** The surest one of all views. */
function searchGrid(
  network: GridNetwork,
  scales: Scales,
  views: readonly Homography[],
  turn: Homography,
): Grid | null {
  let best: Grid | null = null
  for (const view of views) {
    const grid = findGrid(network, scales, joinMoves(view, turn))
    if (!grid || grid.agreement < (best?.agreement ?? LEAST_AGREEMENT)) continue
    best = grid
    if (grid.agreement >= ENOUGH_AGREEMENT) break
  }
  return best
}

/** Where lines or pieces leave no doubt, no other board is searched. */
const isClear = ({ agreement, reading }: Look) =>
  agreement >= ENOUGH_AGREEMENT || reading.likelihood >= ENOUGH_LIKELIHOOD

/** Whether two grids lie on the same board, the same way up. */
function isSamePlace(one: Grid, other: Grid): boolean {
  const toOther = joinMoves(turnBack(other.toPicture), one.toPicture)
  return [FIRST_SQUARE, LAST_SQUARE].every((square) => {
    const [x, y] = movePoint(toOther, square)
    return Math.hypot(x - square[0], y - square[1]) < 0.5
  })
}

function lookAtBoard(network: PieceNetwork, scales: Scales, grid: Grid): Omit<Look, 'isAside'> {
  const reader = new SquareReader(network, scales, grid.toPicture)
  const { upright } = reader
  const reading = settlePosition(upright)
  const besides: Chances[] = []
  const readBeside = (place: number) => (besides[place] ??= reader.readBeside(...BESIDE[place]))
  const isSure =
    grid.agreement >= SURE.agreement &&
    reading.certainty >= SURE.certainty &&
    BESIDE.every((_, place) => {
      const beside = settlePosition(readBeside(place))
      return beside.fen === reading.fen && beside.certainty >= SURE.besides
    })
  const readAgain = () => {
    const turned = reader.readTurned()
    if (turned.isUpright) {
      const all = BESIDE.map((_, place) => readBeside(place))
      return settlePosition(reader.joinReadings([upright, ...all]))
    }
    const some = [turned.chances, upright, readBeside(0), readBeside(1)]
    return settlePosition(reader.joinReadings(some, [3, 1, 1, 1]))
  }
  return { ...grid, reading, isSure, readAgain }
}

function likeliestOf(looks: readonly Look[]): Recognition | null {
  const most = Math.max(...looks.map(({ agreement }) => agreement))
  const rivals = looks
    .filter(({ agreement }) => agreement > most - RIVALRY)
    .toSorted((one, other) => other.reading.likelihood - one.reading.likelihood)
    .slice(0, MOST_RIVALS)
  const boards = rivals.map((look) => recognitionOf(look, look.readAgain()))
  return boards.toSorted((one, other) => other.likelihood - one.likelihood).at(0) ?? null
}

function recognitionOf({ isSure, isAside }: Look, reading: Reading): Recognition {
  // Nobody sits below a board that lies on its side: it is shown from Red's, as any other position.
  return { ...reading, isSure, perspective: isAside ? 'w' : reading.perspective }
}
