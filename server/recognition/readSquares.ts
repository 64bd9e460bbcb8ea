import { compareSides, lookOf } from './compareSides'
import { squareSides } from './findGrid'
import { type Homography, joinMoves, scaleAndShift } from './homography'
import { type Spread, softmax, spreadOf } from './layers'
import { type Scales, samplePicture } from './picture'
import {
  type Chances,
  KINDS,
  type PieceNetwork,
  SQUARES,
  SQUARE_SIDE,
  SQUARE_VALUES,
  WIDTH,
} from './pieceNetwork'

/** The network sees more than one square: thick and carelessly laid pieces reach beyond their own. */
const PIXELS_A_SQUARE = 45
const QUARTER_TURNS = 4
/** On a board with so many of its pieces upright, all are. */
const MOSTLY = 0.65
const EMPTY = KINDS.indexOf('.')
/** A square that is empty with less certainty is looked at again. */
const SURELY = 0.999
/** The network's products take at least as many rows. */
const LEAST_SQUARES = 4
/** A logarithm needs more than nothing. */
const LEAST_CHANCE = 1e-7

/** Reads the squares of a board whose grid was found, row by row as they stand on the picture. */
export class SquareReader {
  /** What the picture shows as it is. */
  readonly upright: Chances
  private readonly pictures: Float32Array
  private readonly light: Spread
  private readonly descriptions: Float32Array
  /** What is surely empty is so from everywhere, and needs no second look. */
  private readonly doubtful: number[]

  constructor(
    private readonly network: PieceNetwork,
    private readonly scales: Scales,
    private readonly toPicture: Homography,
  ) {
    const all = Array.from({ length: SQUARES }, (_, square) => square)
    this.pictures = cutSquares(scales, toPicture, all)
    this.light = spreadOf(this.pictures)
    this.descriptions = network.describe(this.pictures, this.light)
    this.upright = chancesOf(network.compare(this.descriptions))
    const emptiness = (square: number) => this.upright[square][EMPTY]
    const amount = all.filter((square) => emptiness(square) < SURELY).length
    this.doubtful = all
      .toSorted((one, other) => emptiness(one) - emptiness(other))
      .slice(0, Math.max(amount, LEAST_SQUARES))
  }

  /** What the picture shows from a little beside: so much of a square to the right and down. */
  readBeside(right: number, down: number): Chances {
    const toPicture = joinMoves(this.toPicture, scaleAndShift(1, right, down))
    return this.readAgain(cutSquares(this.scales, toPicture, this.doubtful))
  }

  /**
   * What it shows where pieces lie as they were put down: each square is read four times, turned by a quarter, and
   * what is surest counts most. Many boards have all pieces the same way up, so a turn in which more of them
   * are read is trusted more. Where nearly all are upright, the other turns only mislead.
   */
  readTurned(): { chances: Chances; isUpright: boolean } {
    const turns = [this.upright]
    let turned = cutSquares(this.scales, this.toPicture, this.doubtful)
    while (turns.length < QUARTER_TURNS) {
      turned = turnSquares(turned)
      turns.push(this.readAgain(turned))
    }
    const trust = turns.map(() => 1)
    for (let square = 0; square < SQUARES; square++) {
      const surest = turns.map((turn) => Math.max(...turn[square]))
      const turn = surest.indexOf(Math.max(...surest))
      if (turns[turn][square][EMPTY] < 0.5) trust[turn]++
    }
    const chances = this.upright.map((_, square) => {
      const answers = turns.map((turn) => turn[square])
      return agreeOn(
        answers,
        answers.map((answer, turn) => (trust[turn] * Math.max(...answer)) ** 2),
      )
    })
    const isUpright = trust[0] >= MOSTLY * trust.reduce((sum, count) => sum + count)
    return { chances, isUpright }
  }

  /** The mean of several readings, in which pieces that look alike are the same side's. */
  joinReadings(readings: readonly Chances[], weights?: number[]): Chances {
    return compareSides(joinReadings(readings, weights), (square) =>
      lookOf(partOf(this.pictures, square, SQUARE_VALUES)),
    )
  }

  /** Takes other pictures of the doubtful squares. */
  private readAgain(pictures: Float32Array): Chances {
    const descriptions = this.descriptions.slice()
    const found = this.network.describe(pictures, this.light)
    for (const [i, square] of this.doubtful.entries()) {
      descriptions.set(partOf(found, i, WIDTH), square * WIDTH)
    }
    return chancesOf(this.network.compare(descriptions))
  }
}

function joinReadings(readings: readonly Chances[], weights = readings.map(() => 1)): Chances {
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

function cutSquares(
  scales: Scales,
  toPicture: Homography,
  chosen: readonly number[],
): Float32Array {
  const sharp = scales.at(Math.floor(Math.max(...squareSides(toPicture)) / PIXELS_A_SQUARE))
  const pictures = new Float32Array(chosen.length * SQUARE_VALUES)
  const step = 1 / PIXELS_A_SQUARE
  for (const [i, square] of chosen.entries()) {
    const left = (square % 9) + (0.5 - SQUARE_SIDE / 2) * step
    const top = Math.floor(square / 9) + (0.5 - SQUARE_SIDE / 2) * step
    const window = { left, top, step, size: SQUARE_SIDE }
    samplePicture(sharp, toPicture, window, 'edge', pictures, i * SQUARE_VALUES)
  }
  return pictures
}

const chancesOf = (answers: Float32Array): Chances =>
  Array.from({ length: SQUARES }, (_, square) => partOf(answers, square, KINDS.length))

const partOf = (values: Float32Array, i: number, length: number) =>
  values.subarray(i * length, (i + 1) * length)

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
