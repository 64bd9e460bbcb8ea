import { type GridNetwork, PLACES, VIEW } from './gridNetwork'
import {
  type Homography,
  type Pair,
  type Point,
  fitHomography,
  joinMoves,
  movePoint,
  turnBack,
} from './homography'
import { type Picture, samplePicture, shrink } from './picture'

/** The first look sees the whole picture, scaled down to this length first. */
const LONGEST_SIDE = 400
/** In the second look a square of the board has this many pixels. */
const UNIT = 21
const LOOKS = 2
const LEAST_PLACES = 20
/** Of a square: a place that is further off speaks for another board, or for none. */
const NEAR = 0.15

export interface Grid {
  /** From columns and rows to the picture. */
  toPicture: Homography
  /** How much of a whole board's places agree on where it is: 0 to about 1. */
  agreement: number
}

/** Finds the lines of a board, at whatever angle it was taken. */
export function findGrid(network: GridNetwork, picture: Picture): Grid | null {
  const factor = Math.max(picture.width, picture.height) / LONGEST_SIDE
  const small = shrink(picture, factor)
  const isSmaller = small !== picture
  const scale = isSmaller ? factor : 1
  const whole = Math.max(small.width, small.height) / VIEW
  let toSmall: Homography = [whole, 0, 0, 0, whole, 0, 0, 0, 1]
  let found: Grid | null = null
  for (let look = 0; look < LOOKS; look++) {
    const board = locate(network, small, toSmall)
    if (!board) return null
    found = { ...board, toPicture: joinMoves(toSmall, board.toPicture) }
    toSmall = joinMoves(found.toPicture, STRAIGHT_TO_BOARD)
  }
  return (
    found && {
      ...found,
      toPicture: joinMoves([scale, 0, 0, 0, scale, 0, 0, 0, 1], found.toPicture),
    }
  )
}

/** A view in which the board stands upright in the middle. */
const STRAIGHT_TO_BOARD: Homography = [
  1 / UNIT,
  0,
  4 - VIEW / 2 / UNIT,
  0,
  1 / UNIT,
  4.5 - VIEW / 2 / UNIT,
  0,
  0,
  1,
]

/** Answers where the view shows the board. */
function locate(network: GridNetwork, picture: Picture, toPicture: Homography): Grid | null {
  const view = new Float32Array(VIEW * VIEW * 3)
  samplePicture(picture, toPicture, { left: 0.5, top: 0.5, step: 1, size: VIEW }, 'black', view)
  const pairs = pairsOf(network.look(view))
  if (pairs.length < LEAST_PLACES) return null
  const fitted = fitMost(pairs)
  if (!fitted) return null
  const toView = joinMoves(
    [VIEW, 0, VIEW / 2, 0, VIEW, VIEW / 2, 0, 0, 1],
    turnBack(fitted.toBoard),
  )
  const fromCorner: Homography = [1, 0, -4, 0, 1, -4.5, 0, 0, 1]
  const board = joinMoves(toView, fromCorner)
  return { toPicture: board, agreement: fitted.agreeing / placesOf(board) }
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
  const corners = (
    [
      [-0.5, -0.5],
      [8.5, -0.5],
      [8.5, 9.5],
      [-0.5, 9.5],
    ] as const
  ).map((corner) => movePoint(toView, corner))
  return areaOf(corners) / (VIEW / PLACES) ** 2
}

export function areaOf(corners: readonly Point[]): number {
  const doubled = corners.reduce((sum, [x, y], i) => {
    const [nextX, nextY] = corners[(i + 1) % corners.length]
    return sum + x * nextY - nextX * y
  }, 0)
  return Math.abs(doubled) / 2
}
