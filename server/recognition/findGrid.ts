import { type GridNetwork, PLACES, VIEW } from './gridNetwork'
import {
  type Homography,
  type Pair,
  type Point,
  fitHomography,
  joinMoves,
  movePoint,
  moveRectangle,
  scaleAndShift,
  turnBack,
} from './homography'
import { type Scales, samplePicture } from './picture'

/** Pixels that the picture keeps for each one of a view, along a line: with more, lines are left out. */
const SHARPNESS = 1.5
/** In the second look a square of the board has this many pixels. */
const UNIT = 21
const LEAST_PLACES = 20
/** The first one may be far off, where a board is small or seen from its corner. */
const MOST_LOOKS = 3
/** A board seen at 50° from above is squeezed by as much. */
const MOST_SQUEEZED = 1.55
/** Of a square: a place that is further off speaks for another board, or for none. */
const NEAR = 0.15

export interface Grid {
  /** From columns and rows to the picture. */
  toPicture: Homography
  /** How many of a whole board's places agree on where it is: 0 to 1. */
  agreement: number
}

/**
 * Finds the lines of a board in a view of the picture, at whatever angle it was taken. Each look starts from
 * what the last one found, as long as it helps.
 */
export function findGrid(network: GridNetwork, scales: Scales, view: Homography): Grid | null {
  let grid = locate(network, scales, view)
  for (let look = 2; grid && look <= MOST_LOOKS; look++) {
    const next = locate(network, scales, joinMoves(grid.toPicture, STRAIGHT_TO_BOARD))
    if (look > 2 && (next?.agreement ?? 0) < grid.agreement) break
    grid = next
  }
  return grid && isSquare(grid.toPicture) ? grid : null
}

/** Half a board looks to the network like a whole one that was squeezed, as no camera sees it. */
function isSquare(toPicture: Homography): boolean {
  const [above, right, below, left] = squareSides(toPicture)
  const shape = (above + below) / (left + right)
  return Math.max(shape, 1 / shape) < MOST_SQUEEZED
}

/** How long a square is in the picture, along each edge of the board from the upper one on. */
export function squareSides(toPicture: Homography): number[] {
  const corners = moveRectangle(toPicture, [0, 0], [8, 9])
  return corners.map(([x, y], i) => {
    const [nextX, nextY] = corners[(i + 1) % 4]
    return Math.hypot(nextX - x, nextY - y) / (i % 2 === 0 ? 8 : 9)
  })
}

/** A view in which the board stands upright in the middle. */
const STRAIGHT_TO_BOARD = scaleAndShift(1 / UNIT, 4 - VIEW / 2 / UNIT, 4.5 - VIEW / 2 / UNIT)

function locate(network: GridNetwork, scales: Scales, viewToPicture: Homography): Grid | null {
  const view = new Float32Array(VIEW * VIEW * 3)
  const pixel = Math.sqrt(areaOf(moveRectangle(viewToPicture, [0, 0], [VIEW, VIEW]))) / VIEW
  const sharp = scales.at(pixel / SHARPNESS)
  samplePicture(sharp, viewToPicture, { left: 0.5, top: 0.5, step: 1, size: VIEW }, 'black', view)
  const pairs = pairsOf(network.look(view))
  if (pairs.length < LEAST_PLACES) return null
  const fitted = fitMost(pairs)
  if (!fitted) return null
  const toView = joinMoves(scaleAndShift(VIEW, VIEW / 2, VIEW / 2), turnBack(fitted.toBoard))
  const boardToView = joinMoves(toView, scaleAndShift(1, -4, -4.5))
  return {
    toPicture: joinMoves(viewToPicture, boardToView),
    agreement: fitted.agreeing / Math.max(pairs.length, placesOf(boardToView)),
  }
}

/** From places of the view, its middle being 0 and its side 1, to the board, whose middle is 0 too. */
function pairsOf(answer: Float32Array): Pair[] {
  const pairs: Pair[] = []
  for (let place = 0; place < PLACES * PLACES; place++) {
    const [column, row, sure] = answer.subarray(3 * place)
    if (sure <= 0) continue
    const x = ((place % PLACES) + 0.5) / PLACES - 0.5
    const y = (Math.floor(place / PLACES) + 0.5) / PLACES - 0.5
    pairs.push({ from: [x, y], to: [column, row] })
  }
  return pairs
}

/** Weighs places less the further they are off, until most agree. */
function fitMost(pairs: Pair[]) {
  const weights = new Float64Array(pairs.length).fill(1)
  let toBoard: Homography | null = null
  let agreeing = 0
  for (let round = 0; round < 6; round++) {
    toBoard = fitHomography(pairs, weights)
    if (!toBoard) return null
    agreeing = 0
    for (const [i, { from, to }] of pairs.entries()) {
      const [x, y] = movePoint(toBoard, from)
      const distance = Math.hypot(x - to[0], y - to[1])
      const depth = toBoard[6] * from[0] + toBoard[7] * from[1] + 1
      weights[i] = 1 / (1 + (distance / NEAR) ** 2) / depth ** 2
      if (distance < NEAR) agreeing++
    }
  }
  return toBoard && { toBoard, agreeing }
}

/** How many places a board of half a square more on every side covers. */
function placesOf(toView: Homography): number {
  return areaOf(moveRectangle(toView, [-0.5, -0.5], [8.5, 9.5])) / (VIEW / PLACES) ** 2
}

function areaOf(corners: readonly Point[]): number {
  const doubled = corners.reduce((sum, [x, y], i) => {
    const [nextX, nextY] = corners[(i + 1) % corners.length]
    return sum + x * nextY - nextX * y
  }, 0)
  return Math.abs(doubled) / 2
}
