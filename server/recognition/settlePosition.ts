import { mayStandOn } from '@/core/board/engineSupport'
import { CharToPieceMap } from '@/core/board/pieces'
import { BOARD_FILES, boardToFen } from '@/core/board/position'
import { checkFen } from '@/core/kestrune/rules/checkFen'
import { assignCheaply } from './assignCheaply'
import { KINDS } from './pieceNetwork'

export interface Reading {
  /** Red stands below. */
  fen: string
  /** The side from which the picture shows the board. */
  perspective: 'w' | 'b'
  /** The chance that every square is right, as far as the networks know. */
  certainty: number
  /** The logarithm of that chance, also of a position that can't be: it compares several readings of a picture. */
  likelihood: number
}

/** All pieces that a game begins with: none can be there more often. */
const PIECES = [...'KAABBRRNNCCPPPPPkaabbrrnnccppppp']
/** Each of them may have been taken, but for the kings. */
const TAKEN = PIECES.length
/** Nothing is impossible for a network, and a logarithm needs more than nothing. */
const LEAST_CHANCE = 1e-9
const IMPOSSIBLE = 1e6
const EMPTY = '.'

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

function arrange(chances: readonly Float32Array[]) {
  const chanceOf = (square: number, kind: string) =>
    Math.log(chances[square][KINDS.indexOf(kind)] + LEAST_CHANCE)
  const kinds = chances.map(() => EMPTY)
  const costs = PIECES.map((piece) => {
    const onSquares = chances.map((_, square) =>
      mayStandOn(CharToPieceMap[piece], square % BOARD_FILES, Math.floor(square / BOARD_FILES))
        ? chanceOf(square, EMPTY) - chanceOf(square, piece)
        : IMPOSSIBLE,
    )
    const taken = piece.toLowerCase() === 'k' ? IMPOSSIBLE : 0
    return [...onSquares, ...Array<number>(TAKEN).fill(taken)]
  })
  for (const [i, square] of assignCheaply(costs).entries()) {
    if (square < kinds.length) kinds[square] = PIECES[i]
  }
  const likelihood = kinds.reduce((sum, kind, square) => sum + chanceOf(square, kind), 0)
  return { kinds, likelihood }
}
