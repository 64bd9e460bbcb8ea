import { squareSides } from './findGrid'
import type { Homography } from './homography'
import { softmax } from './layers'
import { type Scales, samplePicture } from './picture'
import { KINDS, type PieceNetwork, SQUARES, SQUARE_SIDE, SQUARE_VALUES } from './pieceNetwork'

/** The network sees more than one square: thick and carelessly laid pieces reach beyond their own. */
const PIXELS_A_SQUARE = 30
const QUARTER_TURNS = 4
/** On a board with so many of its pieces upright, all are. */
const MOSTLY = 0.65
const EMPTY = KINDS.indexOf('.')
/** A logarithm needs more than nothing. */
const LEAST_CHANCE = 1e-7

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
 * The same for pieces that lie as they were put down: each square is read four times, turned by a quarter, and
 * what is surest counts most. Many boards have all pieces the same way up, so a turn in which more of them
 * are read is trusted more. Where nearly all are upright, the other turns only mislead.
 */
export function readTurnedSquares(
  network: PieceNetwork,
  squares: Float32Array,
  upright: Float32Array[],
): { chances: Float32Array[]; isUpright: boolean } {
  const turns = [upright]
  let turned = squares
  while (turns.length < QUARTER_TURNS) {
    turned = turnSquares(turned)
    turns.push(readSquares(network, turned))
  }
  const trust = turns.map(() => 1)
  for (let square = 0; square < SQUARES; square++) {
    const surest = turns.map((turn) => Math.max(...turn[square]))
    const turn = surest.indexOf(Math.max(...surest))
    if (turns[turn][square][EMPTY] < 0.5) trust[turn]++
  }
  const chances = upright.map((_, square) => {
    const answers = turns.map((turn) => turn[square])
    return agreeOn(
      answers,
      answers.map((answer, turn) => (trust[turn] * Math.max(...answer)) ** 2),
    )
  })
  const isUpright = trust[0] >= MOSTLY * trust.reduce((sum, count) => sum + count)
  return { chances, isUpright }
}

/** The mean of several readings, which may have weights. */
export function joinReadings(
  readings: readonly Float32Array[][],
  weights = readings.map(() => 1),
): Float32Array[] {
  return readings[0].map((_, square) =>
    agreeOn(
      readings.map((reading) => reading[square]),
      weights,
    ),
  )
}

/** The mean of several answers, in which a chance of nothing outweighs much. */
function agreeOn(answers: Float32Array[], weights: number[]): Float32Array {
  const all = weights.reduce((sum, weight) => sum + weight)
  const logarithms = KINDS.map((_, kind) =>
    answers.reduce(
      (sum, answer, i) => sum + (weights[i] / all) * Math.log(answer[kind] + LEAST_CHANCE),
      0,
    ),
  )
  return softmax(Float32Array.from(logarithms), KINDS.length)
}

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
