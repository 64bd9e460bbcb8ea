import { mayStandOn } from '@/core/board/engineSupport'
import { CharToPieceMap } from '@/core/board/pieces'
import { BOARD_FILES, boardToFen } from '@/core/board/position'
import { checkFen } from '@/core/kestrune/rules/checkFen'
import { KINDS } from './pieceNetwork'

export interface Reading {
  /** Red stands below. */
  fen: string
  /** The side from which the picture shows the board. */
  perspective: 'w' | 'b'
  /** The chance that every square is right, as far as the networks know. */
  certainty: number
  /** The logarithm of the same, also of a position that can't be: it compares several readings of a picture. */
  likelihood: number
}

const MOST: Readonly<Record<string, number>> = { k: 1, a: 2, b: 2, r: 2, n: 2, c: 2, p: 5 }
const PIECES = KINDS.slice(1)
const KINGS = 'Kk'
/** Nothing is impossible for a network, and a logarithm needs more than nothing. */
const LEAST_CHANCE = 1e-9

/**
 * The likeliest position that the game allows, from what may stand on each square of a picture. The
 * kings' palaces tell who sits below.
 */
export function settlePosition(chances: readonly Float32Array[]): Reading {
  const fromRed = arrange(chances)
  const fromBlack = arrange(chances.toReversed())
  const isRedBelow = fromRed.likelihood >= fromBlack.likelihood
  const { kinds, likelihood } = isRedBelow ? fromRed : fromBlack
  const board = Uint8Array.from(kinds, (kind) => (kind === '.' ? 0 : CharToPieceMap[kind]))
  const fen = boardToFen(board)
  const isPossible = [fen, boardToFen(board, 'b')].some((text) => checkFen(text).length === 0)
  return {
    fen,
    perspective: isRedBelow ? 'w' : 'b',
    certainty: isPossible ? Math.exp(likelihood) : 0,
    likelihood,
  }
}

/** What may still stand on a square, with the logarithm of its chance. */
type Choices = Map<string, number>

function arrange(chances: readonly Float32Array[]) {
  const squares = chances.map(choicesOf)
  for (const king of KINGS) placeKing(squares, king)
  // What one kind gives up may be one too many of another.
  while (PIECES.some((piece) => removeExcess(squares, piece)));
  const kinds = squares.map(bestOf)
  const likelihood = squares.reduce((sum, choices, i) => sum + chanceOf(choices, kinds[i]), 0)
  return { kinds, likelihood }
}

function removeExcess(squares: Choices[], piece: string): boolean {
  const holders = squares.filter((choices) => bestOf(choices) === piece)
  const losses = holders.map((choices) => ({ choices, loss: lossWithout(choices, piece) }))
  const excess = losses
    .toSorted((one, other) => other.loss - one.loss)
    .slice(MOST[piece.toLowerCase()])
  for (const { choices } of excess) choices.delete(piece)
  return excess.length > 0
}

function choicesOf(chances: Float32Array, square: number): Choices {
  const [x, y] = [square % BOARD_FILES, Math.floor(square / BOARD_FILES)]
  const kinds = KINDS.filter((kind) => kind === '.' || mayStandOn(CharToPieceMap[kind], x, y))
  return new Map(kinds.map((kind) => [kind, Math.log(chances[KINDS.indexOf(kind)] + LEAST_CHANCE)]))
}

/** Each side has its king, wherever that costs least. */
function placeKing(squares: Choices[], king: string) {
  const palace = squares.filter((choices) => choices.has(king))
  const losses = palace.map((choices) => lossWithout(choices, king))
  const place = palace[losses.indexOf(Math.max(...losses))]
  for (const choices of palace) if (choices !== place) choices.delete(king)
  for (const kind of place.keys()) if (kind !== king) place.delete(kind)
}

function lossWithout(choices: Choices, kind: string): number {
  const others = [...choices].filter(([other]) => other !== kind).map(([, chance]) => chance)
  return chanceOf(choices, kind) - Math.max(...others)
}

function bestOf(choices: Choices): string {
  return [...choices].reduce((best, choice) => (choice[1] > best[1] ? choice : best))[0]
}

const chanceOf = (choices: Choices, kind: string) => choices.get(kind) ?? -Infinity
