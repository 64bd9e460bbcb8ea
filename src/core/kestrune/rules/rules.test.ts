/*
 * Holds move generation, the position checker, the mate tests and the repetition rules to known
 * answers. Legal moves are compared twice: with a fixed list in order, then over random games with
 * the separate generator in core/game, where only the set of moves counts. The repetition tests
 * build whole lines, because those rules replay a game from its start.
 */
import { describe, expect, it, test } from 'vitest'
import { makeMoveByUci } from '@/core/board/moves'
import { fenToBoard, fenToTurn } from '@/core/board/position'
import { getAllPossibleUciMoves, isInCheck } from '@/core/game/rules'
import { startRandom } from '../../../../tests/support/mutate'
import { playRandomGame } from '../../../../tests/support/randomGame'
import { defaultFen, fenMovePiece } from '../position/position'
import { checkFen } from './checkFen'
import { repeatLongKillMove, repeatLongThreatMove } from './repetition'
import { checkKill, hasKillMove, killMove, legalMoveList } from './rules'

describe('the legal moves', () => {
  it('stand in the order that callers rely on', () => {
    // A cannon lists its moves ahead, left, right, then back. b2b9 comes straight after b2b6
    // because the black cannon on b7 is the screen for that capture.
    expect(legalMoveList(defaultFen).join(' ')).toBe(
      'a3a4 c3c4 e3e4 g3g4 i3i4 ' +
        'b2b3 b2b4 b2b5 b2b6 b2b9 b2a2 b2c2 b2d2 b2e2 b2f2 b2g2 b2b1 ' +
        'h2h3 h2h4 h2h5 h2h6 h2h9 h2g2 h2f2 h2e2 h2d2 h2c2 h2i2 h2h1 ' +
        'a0a1 a0a2 b0a2 b0c2 c0a2 c0e2 d0e1 e0e1 f0e1 g0e2 g0i2 h0g2 h0i2 i0i1 i0i2',
    )
  })

  it.each([
    defaultFen,
    '3k5/9/9/2P3p2/2p3P2/9/9/9/9/4K4 b',
    '3a1k3/4a4/4b4/9/2b3n2/2N3B2/9/4B4/4A4/3K1A3 w',
    'r2k5/9/9/3C5/9/9/3c5/9/9/4K3R w',
  ])('are those of the game model from %s on', (start) => {
    const random = startRandom()
    for (let game = 0; game < 3; game++) {
      for (const fen of playRandomGame(start, 60, random).positions) {
        const [board, side] = [fenToBoard(fen), fenToTurn(fen)]
        const expected = getAllPossibleUciMoves(board, side).filter(
          (move) => !isInCheck(makeMoveByUci(board, move), side),
        )
        expect(legalMoveList(fen).toSorted(), fen).toEqual(expected.toSorted())
      }
    }
  })

  it('are none for what is no position', () => {
    expect(legalMoveList('rnbakabnr w')).toEqual([])
  })
})

// Two misplaced bishops make one message, and the order of the messages counts.
test.each([
  ['the start position', defaultFen, []],
  ['what is no position', 'rnbakabnr w', ['Fen 串不合法']],
  [
    'misplaced pieces, each kind once',
    '4k4/9/9/9/9/9/9/1B1B5/P8/4K4 w',
    ['红方相的位置不符合规则', '红方兵的位置不符合规则', '帅将面对面了'],
  ],
  [
    'what there is too much of',
    '3k5/9/9/p8/p8/4P4/4P4/9/9/RRR1K4 b',
    ['红方五路出现未过河的重叠兵', '黑方１路出现未过河的重叠卒', '红方出现了3个车，多了1个'],
  ],
  ['a missing king', '9/9/9/9/9/9/9/9/9/4K4 w', ['黑方必须有一个将']],
  ['both kings in check', '3kR4/9/9/9/9/9/9/9/9/r3K4 w', ['红黑双方同时被将军']],
  ['a king left in check', '3kR4/9/9/9/9/9/9/9/9/4K4 w', ['轮到红方走棋，但此时黑方正在被将军']],
])('checkFen tells %s', (_, fen, faults) => {
  expect(checkFen(fen)).toEqual(faults)
})

test('mating moves are told from stalemates and from threats', () => {
  const twoRooks = '4k4/R8/9/9/9/9/9/9/9/1R1K5 w - - 0 1'
  expect(killMove(twoRooks)).toEqual(['b0b9'])
  // After d0d1 Black isn't in check but b0b9 would mate him; after b0b9 he is in check already, so
  // checkKill says no.
  expect(checkKill(fenMovePiece(twoRooks, 'd0d1'))).toBe(true)
  expect(checkKill(fenMovePiece(twoRooks, 'b0b9'))).toBe(false)

  // On e8 the pawn covers d8 and e9 but not d9: Black has no move, yet without a check it isn't
  // mate.
  const pawnThatStalemates = '3k5/9/4P4/9/9/9/9/9/9/4K4 w - - 0 1'
  expect(legalMoveList(fenMovePiece(pawnThatStalemates, 'e7e8'))).toEqual([])
  expect(hasKillMove(pawnThatStalemates)).toBe(false)
})

describe('repetition', () => {
  const repeat = (start: string, cycle: string, length: number) =>
    [start, ...Array.from({ length: 5 }, () => cycle.split(' ')).flat()].slice(0, length + 1)

  it('forbids the seventh check of a perpetual one, and no other move', () => {
    const start = '3k5/9/9/9/9/9/9/9/4R4/5K3 w - - 0 1'
    const cycle = 'e1d1 d9e9 d1e1 e9d9'
    // Twelve moves hold six checks, and the position after e1d1 stood after moves 1, 5 and 9, the
    // three times that forbid it. Ten moves fall short of the 13 entries needed.
    expect(repeatLongThreatMove(repeat(start, cycle, 12))).toEqual(['e1d1'])
    expect(repeatLongKillMove(repeat(start, cycle, 12))).toEqual([])
    expect(repeatLongThreatMove(repeat(start, cycle, 10))).toEqual([])
  })

  it('forbids to go on threatening mate', () => {
    const start = '4k4/R8/9/9/9/9/9/9/9/1R3K3 w - - 0 1'
    const line = repeat(start, 'b0c0 e9d9 c0b0 d9e9', 12)
    expect(repeatLongThreatMove(line)).toEqual([])
    // Each rook move between b0 and c0 threatens mate on the top rank, six times in all. With the
    // other rook on a7 the king could escape to e8, so that move threatens nothing and stays
    // allowed.
    expect(repeatLongKillMove(line)).toContain('b0c0')
    expect(repeatLongKillMove(line)).not.toContain('a8a7')
  })
})
