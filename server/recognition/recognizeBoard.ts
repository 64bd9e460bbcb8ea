import { type Grid, findGrid } from './findGrid'
import { GridNetwork, VIEW } from './gridNetwork'
import { type Homography, joinMoves, scaleAndShift } from './homography'
import { type Picture, Scales } from './picture'
import { PieceNetwork } from './pieceNetwork'
import { cutSquares, joinReadings, readSquares, readTurnedSquares } from './readSquares'
import { type Reading, settlePosition } from './settlePosition'
import { viewsOf } from './viewsOf'
import { Weights } from './weights'

export interface Recognition extends Reading {
  /** Nobody needs to look it over: right on every square, as far as thousands of drawn pictures tell. */
  isSure: boolean
}

/** Below this, what looked like a board was something else. */
const LEAST_AGREEMENT = 0.75
/** Such a board is where it seems to be, and nowhere else. */
const ENOUGH_AGREEMENT = 0.95
/** Grids that differ by no more are told apart by what stands on them. */
const RIVALRY = 0.1
const SURE = { agreement: 0.95, certainty: 0.98 }
/**
 * What is hidden in part, as by an arrow, may be taken for something else with much certainty, but seldom for the
 * same from a little beside: so much of a square to the right and down.
 */
const BESIDE = [
  [0.05, 0.05],
  [-0.05, -0.05],
  [0.05, -0.05],
  [-0.05, 0.05],
]

const UPRIGHT: Homography = [1, 0, 0, 0, 1, 0, 0, 0, 1]
/** Players may sit to the left and right. */
const ASIDE: Homography = [0, 1, 0, -1, 0, VIEW, 0, 0, 1]

/** The position that a picture shows; nothing when there is no board in it. */
export function recognizeBoard(picture: Picture): Recognition | null {
  const weights = Weights.ofFile()
  const [gridNetwork, pieceNetwork] = [new GridNetwork(weights), new PieceNetwork(weights)]
  const scales = new Scales(picture)
  const boards: (Recognition & Grid)[] = []
  for (const views of viewsOf(picture)) {
    for (const turn of [UPRIGHT, ASIDE]) {
      const grids = views.map((view) => findGrid(gridNetwork, scales, joinMoves(view, turn)))
      const grid = surestOf(grids)
      if (!grid || grid.agreement < LEAST_AGREEMENT) continue
      const board = { ...grid, ...readBoard(pieceNetwork, scales, grid) }
      // Nobody sits below a board that lies on its side: it is shown from Red's, as any other position.
      if (turn === ASIDE) board.perspective = 'w'
      if (board.isSure) return board
      boards.push(board)
    }
    if (boards.some(({ agreement }) => agreement >= ENOUGH_AGREEMENT)) break
  }
  return likeliestOf(boards)
}

function readBoard(network: PieceNetwork, scales: Scales, grid: Grid): Recognition {
  const squares = cutSquares(scales, grid.toPicture)
  const upright = readSquares(network, squares)
  const reading = settlePosition(upright)
  const isSure =
    grid.agreement >= SURE.agreement &&
    reading.certainty >= SURE.certainty &&
    BESIDE.every((shift) => {
      const beside = settlePosition(readBeside(network, scales, grid, shift))
      return beside.fen === reading.fen && beside.certainty >= SURE.certainty
    })
  if (isSure) return { ...reading, isSure }
  const turned = readTurnedSquares(network, squares, upright)
  const besides = BESIDE.slice(0, 2).map((shift) => readBeside(network, scales, grid, shift))
  return { ...settlePosition(joinReadings([turned, upright, ...besides], [3, 1, 1, 1])), isSure }
}

function readBeside(network: PieceNetwork, scales: Scales, grid: Grid, [right, down]: number[]) {
  const toPicture = joinMoves(grid.toPicture, scaleAndShift(1, right, down))
  return readSquares(network, cutSquares(scales, toPicture))
}

function surestOf(grids: readonly (Grid | null)[]): Grid | null {
  return grids.reduce((best, grid) =>
    (grid?.agreement ?? 0) > (best?.agreement ?? 0) ? grid : best,
  )
}

function likeliestOf<T extends Grid & Reading>(boards: readonly T[]): T | null {
  const most = Math.max(...boards.map(({ agreement }) => agreement))
  const rivals = boards.filter(({ agreement }) => agreement > most - RIVALRY)
  return rivals.toSorted((one, other) => other.likelihood - one.likelihood).at(0) ?? null
}
