/*
 * Checks that the notations agree with one another and with coordinate moves. Fixed rows pin down
 * the names of chosen moves, while random games write every legal move in each notation and read
 * it back. The rest covers lenient reading of WXF and Chinese, the texts that stand for failure,
 * and whole lists of moves, which stop at the first one that can't be played or named.
 */
import { describe, expect, it, test } from 'vitest'
import { getChineseMoveName, translateMoveName } from '@/core/board/moveNames'
import { startRandom } from '../../../../tests/support/mutate'
import { playRandomGame } from '../../../../tests/support/randomGame'
import { defaultFen, fenChangePlayer, fenMovePiece } from '../position/position'
import { legalMoveList } from '../rules/rules'
import { Chinese2Node, Node2Chinese } from './chineseNotation'
import { compareFen } from './compareFen'
import { ICCS2Node, Node2ICCS } from './iccs'
import { nodeList2moveList, stepList2nodeList } from './moveLists'
import { Node2WXF, turnWXF, WXF2Node } from './wxf'

const blackFirst = fenChangePlayer(defaultFen)
const pawnPair = '3k5/9/2P6/2P6/9/9/9/9/9/4K4 w'
const threePawns = '3k5/9/2P6/2P6/2P6/9/9/9/9/4K4 w'
/**
 * Files are grouped from 1 at red's right, so file g (3) comes before file c (7): g7 is a, g6 is
 * b, c7 is c and c6 is d.
 */
const fourPawns = '3k5/9/2P3P2/2P3P2/9/9/9/9/9/4K4 w'
/**
 * Black counts from the other side, which makes c his file 3, and his front pawn has the lower
 * rank: c3 is a, c4 is b, g3 is c and g4 is d.
 */
const fourBlackPawns = '3k5/9/9/9/9/2p3p2/2p3p2/9/9/4K4 b'

function chineseName(move: string, fen: string): string {
  const named = Node2Chinese(move, fen)
  return typeof named === 'string' ? named : named.move
}

test.each([
  ['h2e2', defaultFen, 'C2.5', '炮二平五'],
  ['b0c2', defaultFen, 'N8+7', '马八进七'],
  ['c0e2', defaultFen, 'B7+5', '相七进五'],
  ['b9c7', blackFirst, 'N2+3', '马２进３'],
  ['h7e7', blackFirst, 'C8.5', '炮８平５'],
  ['e5e7', '3k5/9/9/9/4R4/9/9/9/4R4/5K3 w', 'R++2', '前车进二'],
  ['e1d1', '3k5/9/9/9/4R4/9/9/9/4R4/5K3 w', 'R-.6', '后车平六'],
  ['c7c8', pawnPair, 'P++1', '前兵进一'],
  ['c6b6', threePawns, 'P..8', '中兵平八'],
  ['c5b5', threePawns, 'P-.8', '后兵平八'],
  ['g7g8', fourPawns, 'Pa+1', '一兵进一'],
  ['g6f6', fourPawns, 'Pb.4', '二兵平四'],
  ['c6d6', fourPawns, 'Pd.6', '四兵平六'],
  ['c4b4', fourBlackPawns, 'Pb.2', '二卒平２'],
  ['g3h3', fourBlackPawns, 'Pc.8', '三卒平８'],
])('%s from %s is %s and %s', (move, fen, wxf, chinese) => {
  expect([Node2WXF(move, fen).move, chineseName(move, fen)]).toEqual([wxf, chinese])
})

describe('every notation', () => {
  // Five pawns a side stand on shared files, three on c and two on g, so the places a to e all
  // occur.
  const pawnsTogether = '3k5/9/2P3P2/2P3P2/2P6/2p6/2p3p2/2p3p2/9/4K4 w - - 0 1'
  const piecesTogether = '3k1a3/4a4/2r1b4/2r3c2/2n3c2/2n3B2/9/9/4A4/3AK1B2 b - - 0 1'

  it.each([defaultFen, pawnsTogether, piecesTogether])(
    'reads back what it wrote from %s on',
    (start) => {
      for (const fen of playRandomGame(start, 25, startRandom()).positions) {
        for (const move of legalMoveList(fen)) {
          const shown = getChineseMoveName(fen, move)
          const read = [
            ICCS2Node(Node2ICCS(move, fen).move, fen).move,
            WXF2Node(Node2WXF(move, fen).move, fen).move,
            Chinese2Node(chineseName(move, fen), fen).move,
            Chinese2Node(shown, fen).move,
            Chinese2Node(translateMoveName(shown, 'zh-TW'), fen).move,
            compareFen(fen, fenMovePiece(fen, move), 'node'),
          ]
          // The message carries the move and its position because a random game leaves no table
          // row to look up.
          expect(read, `${move} in ${fen}`).toEqual(read.map(() => move))
        }
      }
    },
  )
})

// B3 finds the front bishop, on g4. Only g0 can reach e2 going forward, so "+5" shifts the start
// four ranks back, while "-5" keeps g4. N2+5 fails as no knight crosses three files, and R1-3
// because its target falls below the last rank.
test.each([
  ['the bishop that can go there', 'B3+5', '4k4/9/9/9/9/6B2/9/9/9/4K1B2 w', 'g0e2'],
  ['the other one', 'B3-5', '4k4/9/9/9/9/6B2/9/9/9/4K1B2 w', 'g4e2'],
  ['the advisor in the middle', 'A6+4', '4k4/9/9/9/9/9/9/9/4A4/3AK4 w', 'e1f2'],
  ['the front pawn of the left file', '+P+1', fourPawns, 'c7c8'],
  ['the front pawn of the right file', 'Pa+1', fourPawns, 'g7g8'],
  ['a middle pawn with its point in front', '.P.8', threePawns, 'c6b6'],
  ['other letters in either case', 'h8+7', defaultFen, 'b0c2'],
  ['a knight that jumps too far', 'N2+5', defaultFen, 'none'],
  ['a step off the board', 'R1-3', defaultFen, 'none'],
])('WXF names %s', (_, move, fen, node) => {
  expect(WXF2Node(move, fen).move).toBe(node)
})

test('Chinese is read in every writing', () => {
  // The black pawn move gives red the turn again, with his bishops on e2 and c0 for "front" to
  // choose between.
  const bishopHome = fenMovePiece(fenMovePiece(defaultFen, 'g0e2'), 'a6a5')
  expect(Chinese2Node('傌8進柒', defaultFen).move).toBe('b0c2')
  expect(Chinese2Node('前相退三', bishopHome).move).toBe('e2g0')
  expect(Chinese2Node('中七平八', threePawns).move).toBe('c6b6')
})

test('failures have the texts that callers compare', () => {
  const texts = ['node', 'iccs', 'wxf', undefined]
  // Two equal positions have no move between them, so each notation answers with its own failure
  // text.
  expect(texts.map((notation) => compareFen(defaultFen, defaultFen, notation))).toEqual([
    'none',
    'Error',
    'None',
    '无效着法',
  ])
  expect([Node2WXF('e4e5', defaultFen).move, chineseName('e4e5', defaultFen)]).toEqual([
    'None',
    '无效着法',
  ])
})

test('a list of moves is read up to the first illegal one, squares backwards too', () => {
  // E2 is empty, so the first move is read as h2e2. The king can't go to e5 and the list ends
  // there, although I0-I1 would be legal.
  const moves = ['E2-H2', 'H9-G7', 'E0-E5', 'I0-I1']
  expect(stepList2nodeList(moves)).toEqual([defaultFen, 'h2e2', 'h9g7'])
  expect(moves).toHaveLength(4)
})

test('a line is named on the mirrored board on demand', () => {
  // No piece stands on e5, so e5e6 can't be named and the names end before it.
  const line = [defaultFen, 'h2e2', 'h9g7', 'e5e6']
  expect(nodeList2moveList(line, defaultFen, 'wxf')).toEqual([defaultFen, 'C2.5', 'N8+7'])
  expect(nodeList2moveList(line, defaultFen, 'wxf', undefined, true).slice(1)).toEqual([
    'C8.5',
    'N2+3',
  ])
  // A file n becomes 10 - n, but the signs in R++2 and its count of ranks stay as they are.
  expect(['C2.5', 'R++2', 'N2+3', 'P7+1'].map(turnWXF)).toEqual(['C8.5', 'R++2', 'N8+7', 'P3+1'])
})
