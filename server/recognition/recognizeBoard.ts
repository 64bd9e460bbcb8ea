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
const BESIDE: readonly [number, number][] = [
  [0.05, 0.05],
  [-0.05, -0.05],
  [0.05, -0.05],
  [-0.05, 0.05],
]

const UPRIGHT: Homography = [1, 0, 0, 0, 1, 0, 0, 0, 1]
/** Players may sit to the left and right. */
const ASIDE: Homography = [0, 1, 0, -1, 0, VIEW, 0, 0, 1]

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
  for (const views of viewsOf(picture)) {
    for (const turn of [UPRIGHT, ASIDE]) {
      const grids = views.map((view) => findGrid(gridNetwork, scales, joinMoves(view, turn)))
      const grid = surestOf(grids)
      if (!grid || grid.agreement < LEAST_AGREEMENT) continue
      const look = { ...lookAtBoard(pieceNetwork, scales, grid), isAside: turn === ASIDE }
      if (look.isSure) return recognitionOf(look, look.reading)
      looks.push(look)
    }
    if (looks.some(({ agreement }) => agreement >= ENOUGH_AGREEMENT)) break
  }
  return likeliestOf(looks)
}

function lookAtBoard(network: PieceNetwork, scales: Scales, grid: Grid): Omit<Look, 'isAside'> {
  const squares = cutSquares(scales, grid.toPicture)
  const upright = readSquares(network, squares)
  const reading = settlePosition(upright)
  const besides: Float32Array[][] = []
  const readBeside = (place: number) => {
    const toPicture = joinMoves(grid.toPicture, scaleAndShift(1, ...BESIDE[place]))
    return (besides[place] ??= readSquares(network, cutSquares(scales, toPicture)))
  }
  const isSure =
    grid.agreement >= SURE.agreement &&
    reading.certainty >= SURE.certainty &&
    BESIDE.every((_, place) => {
      const beside = settlePosition(readBeside(place))
      return beside.fen === reading.fen && beside.certainty >= SURE.certainty
    })
  const readAgain = () => {
    const turned = readTurnedSquares(network, squares, upright)
    return settlePosition(
      joinReadings([turned, upright, readBeside(0), readBeside(1)], [3, 1, 1, 1]),
    )
  }
  return { ...grid, reading, isSure, readAgain }
}

function surestOf(grids: readonly (Grid | null)[]): Grid | null {
  return grids.reduce((best, grid) =>
    (grid?.agreement ?? 0) > (best?.agreement ?? 0) ? grid : best,
  )
}

function likeliestOf(looks: readonly Look[]): Recognition | null {
  const most = Math.max(...looks.map(({ agreement }) => agreement))
  const rivals = looks.filter(({ agreement }) => agreement > most - RIVALRY)
  const boards = rivals.map((look) => recognitionOf(look, look.readAgain()))
  return boards.toSorted((one, other) => other.likelihood - one.likelihood).at(0) ?? null
}

function recognitionOf({ isSure, isAside }: Look, reading: Reading): Recognition {
  // Nobody sits below a board that lies on its side: it is shown from Red's, as any other position.
  return { ...reading, isSure, perspective: isAside ? 'w' : reading.perspective }
}
