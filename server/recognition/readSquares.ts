import { squareSides } from './findGrid'
import type { Homography } from './homography'
import { type Scales, samplePicture } from './picture'
import { KINDS, type PieceNetwork, SQUARES, SQUARE_SIDE, SQUARE_VALUES } from './pieceNetwork'

/** The network sees more than one square: thick and carelessly laid pieces reach beyond their own. */
const PIXELS_A_SQUARE = 30
const QUARTER_TURNS = 4

/** The pictures of all squares, row by row as they stand on the picture. */
export function cutSquares(scales: Scales, toPicture: Homography): Float32Array {
  const sharp = scales.at(Math.floor(Math.max(...squareSides(toPicture)) / PIXELS_A_SQUARE))
  const squares = new Float32Array(SQUARES * SQUARE_VALUES)
  const step = 1 / PIXELS_A_SQUARE
  for (let square = 0; square < SQUARES; square++) {
    const left = (square % 9) + (0.5 - SQUARE_SIDE / 2) * step
    const top = Math.floor(square / 9) + (0.5 - SQUARE_SIDE / 2) * step
    const window = { left, top, step, size: SQUARE_SIDE }
    samplePicture(sharp, toPicture, window, 'edge', squares, square * SQUARE_VALUES)
  }
  return squares
}

/** How likely each kind is on each square. */
export function readSquares(network: PieceNetwork, squares: Float32Array): Float32Array[] {
  const chances = network.read(squares)
  return Array.from({ length: SQUARES }, (_, square) =>
    chances.subarray(square * KINDS.length, (square + 1) * KINDS.length),
  )
}

/**
 * The same for pieces that lie as they were put down: each square is read four times, turned by a quarter,
 * and the surest answer counts. Most pieces of a board may still stand the same way, so a turn
 * in which more of them are read is trusted more.
 */
export function readTurnedSquares(network: PieceNetwork, squares: Float32Array): Float32Array[] {
  const turns: Float32Array[][] = []
  let turned = squares
  for (let turn = 0; turn < QUARTER_TURNS; turn++) {
    turns.push(readSquares(network, turned))
    turned = turnSquares(turned)
  }
  const surest = turns[0].map((_, square) => indexOfMost(turns.map((turn) => most(turn[square]))))
  const pieces = surest.filter((turn, square) => turns[turn][square][0] < 0.5)
  const trust = turns.map((_, turn) => {
    const share =
      (1 + pieces.filter((other) => other === turn).length) / (QUARTER_TURNS + pieces.length)
    return share ** 0.25
  })
  return surest.map((_, square) => {
    const sureness = turns.map((turn, i) => most(turn[square]) * trust[i])
    return turns[indexOfMost(sureness)][square]
  })
}

const most = (numbers: ArrayLike<number>) => Math.max(...Array.from(numbers))
const indexOfMost = (numbers: number[]) => numbers.indexOf(most(numbers))

function turnSquares(squares: Float32Array): Float32Array {
  const turned = new Float32Array(squares.length)
  for (let start = 0; start < squares.length; start += SQUARE_VALUES) {
    for (let y = 0; y < SQUARE_SIDE; y++) {
      for (let x = 0; x < SQUARE_SIDE; x++) {
        const from = start + (y * SQUARE_SIDE + x) * 3
        const to = start + (x * SQUARE_SIDE + SQUARE_SIDE - 1 - y) * 3
        for (let colour = 0; colour < 3; colour++) turned[to + colour] = squares[from + colour]
      }
    }
  }
  return turned
}
