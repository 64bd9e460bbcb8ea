/*
 * Holds the rules of the game against positions with known answers. Boards come from FEN strings
 * and moves from UCI text, so the cases run through the same parsing as the rules. Counting
 * positions tests move generation and check detection together, while the later groups look at
 * single maps, verdicts and king placements to show where a fault lies.
 */
import { describe, expect, it } from 'vitest'
import { uciMoveToMoveCord } from '@/core/board/moves'
import { fenToBoard, START_FEN } from '@/core/board/position'
import { MoveType } from '@/core/types'
import { countPositions } from './countPositions'
import { getValidMoveMap } from './moveMaps'
import {
  getAllPossibleUciMoves,
  isCheckmated,
  isInCheck,
  isKingCapturable,
  isKingPosValid,
  isStalemated,
  judgeMove,
} from './rules'

describe('the legal moves', () => {
  it.each([
    ['the start position', START_FEN, [44, 1920, 79666]],
    [
      'a red king in check',
      '1cbak4/9/n2a5/2p1p3p/5cp2/2n2N3/6PCP/3AB4/2C6/3A1K1N1 w',
      [7, 281, 8620],
    ],
    ['open kings and a pin', '5a3/3k5/3aR4/9/5r3/5n3/9/3A1A3/5K3/2BC2B2 w', [25, 424, 9850]],
    ['pawns at the palace', 'C1nNk4/9/9/9/9/9/n1pp5/B3C4/9/3A1K3 w', [28, 222, 6241]],
    ['cannons in an endgame', '4ka3/4a4/9/9/4N4/p8/9/4C3c/7n1/2BK5 w', [23, 345, 8124]],
  ])('lead from %s to the known numbers of positions', (_, fen, counts) => {
    const board = fenToBoard(fen)
    // The place in the list gives the depth: from the start position 44 positions after one move,
    // 1920 after two, 79666 after three.
    expect(counts.map((__, index) => countPositions(board, 'w', index + 1))).toEqual(counts)
  })

  it('are listed by from point, then by to point', () => {
    const board = fenToBoard('4k4/9/9/9/9/9/9/9/3C5/3K5 w')
    const fromCannon =
      'd1d9 d1d8 d1d7 d1d6 d1d5 d1d4 d1d3 d1d2 d1a1 d1b1 d1c1 d1e1 d1f1 d1g1 d1h1 d1i1'
    // Board order starts at the top left, so d1 comes before d0 and d9 before a1. The list doesn't
    // ask whether the own king is safe: d0e0 is in it although the kings would then face each
    // other on the e file. `countPositions` drops such moves itself, with `isInCheck`.
    expect(getAllPossibleUciMoves(board, 'w').join(' ')).toBe(`${fromCannon} d0e0`)
  })
})

/** The points of a piece's map, in board order: the empty ones, captures, and blocked ones. */
function listMarks(fen: string, from: string): string[] {
  // Just the from point matters here, so a square such as "h2" is enough.
  const [point] = uciMoveToMoveCord(from)
  const map = getValidMoveMap(fenToBoard(fen), point)
  // Index 70 is file 70 % 9 = 7, thus h, and rank 9 - 7 = 2, thus h2.
  return [MoveType.NORMAL, MoveType.CAPTURE, MoveType.BLOCK].map((type) =>
    [...map.entries()]
      .filter(([, mark]) => mark === type)
      .map(([index]) => 'abcdefghi'.charAt(index % 9) + (9 - Math.floor(index / 9)))
      .join(' '),
  )
}

describe('the move map', () => {
  it.each([
    ['a cannon over its screen', START_FEN, 'h2', ['h6 h5 h4 h3 c2 d2 e2 f2 g2 i2 h1', 'h9', '']],
    ['a knight, own pieces too', '4k4/9/9/9/9/9/9/9/3R5/1N2K4 w', 'b0', ['a2 c2', '', 'd1']],
    ['a pawn at home', START_FEN, 'e3', ['e4', '', '']],
    ['a pawn across the river', '4k4/9/9/9/3Pp4/9/9/9/9/4K4 w', 'd5', ['d6 c5', 'e5', '']],
    ['facing kings', '4k4/9/9/9/9/9/9/9/9/4K4 w', 'e0', ['e1 d0 f0', 'e9', '']],
    ['red playing from the top', '3K5/9/9/P8/9/9/9/9/9/5k3 w', 'a6', ['a5', '', '']],
    ['an empty point', START_FEN, 'e4', ['', '', '']],
  ])('shows %s', (_, fen, from, marks) => {
    // Own pieces are marked for knights alone, hence d1 in the third list of that case. With red's
    // king on d9 the upper half is red's home, so the pawn on a6 goes down and not sideways.
    expect(listMarks(fen, from)).toEqual(marks)
  })
})

describe('the verdict on a move', () => {
  it.each([
    ['a quiet move', START_FEN, 'h2e2', MoveType.NORMAL],
    ['a capture', START_FEN, 'h2h9', MoveType.CAPTURE],
    ['nothing to move', START_FEN, 'e4e5', MoveType.INVALID],
    ['a check', '4k4/9/9/9/9/9/9/9/9/R2K5 w', 'a0a9', MoveType.CHECK],
    ['a mate', '4k4/R8/9/9/9/9/9/9/9/1R1K5 w', 'b0b9', MoveType.CHECKMATE],
    ['a stalemate', '3k5/9/9/9/9/9/9/9/R8/4K4 w', 'a1a8', MoveType.STALEMATE],
    ['an opened file', '4k4/9/9/9/4R4/9/9/9/9/4K4 w', 'e5a5', MoveType.SUICIDE],
    ['a check not answered', '4k4/9/9/4r4/9/9/9/9/9/R3K4 w', 'a0a9', MoveType.NO_RESPOND_TO_CHECK],
    ['a point out of reach', START_FEN, 'h2g4', MoveType.INVALID],
    ['an own piece there', START_FEN, 'a0b0', MoveType.INVALID],
    ["the opponent's piece", START_FEN, 'h7e7', MoveType.INVALID],
    ['no move text', START_FEN, '(none)', MoveType.INVALID],
    ['red playing from the top', '3K5/9/9/P8/9/9/9/9/9/5k3 w', 'a6a5', MoveType.NORMAL],
  ])('tells %s', (_, fen, move, verdict) => {
    // The mover's own king is judged before the threat to the other one: a0a9 would give check,
    // yet the black rook on e6 still attacks e0, so the verdict is the unanswered check. In the
    // stalemate case the rook covers d8 and the red king covers e9 along its open file.
    expect(judgeMove(fenToBoard(fen), 'w', uciMoveToMoveCord(move))).toBe(verdict)
  })
})

describe('a position', () => {
  it('has one king in each palace, red at the bottom', () => {
    const positions = {
      '4k4/9/9/9/9/9/9/9/9/4K4': true,
      '4K4/9/9/9/9/9/9/9/9/4k4': false,
      '4k4/9/9/9/9/9/9/9/9/3KK4': false,
      '4k4/9/9/9/9/9/9/9/9/9': false,
      '9/9/9/4k4/9/9/9/9/9/4K4': false,
    }
    for (const [fen, isValid] of Object.entries(positions)) {
      // The second argument names the failing FEN, since one test runs through them all.
      expect(isKingPosValid(fenToBoard(fen)), fen).toBe(isValid)
    }
  })

  it('without kings knows no check', () => {
    const board = fenToBoard('9/9/9/9/9/9/9/9/9/R8')
    expect(isInCheck(board, 'b')).toBe(false)
    expect(isKingCapturable(board, 'w')).toBe(false)
    expect(isCheckmated(board, 'b')).toBe(false)
    // Black has no piece and so no move, and without a king it isn't in check, which makes this a
    // stalemate and not a mate.
    expect(isStalemated(board, 'b')).toBe(true)
  })
})
