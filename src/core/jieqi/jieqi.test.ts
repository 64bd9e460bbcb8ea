/*
 * Pins down the rules around a covered-piece position: which moves are legal, how a position is
 * judged, how its text is read and written, which set-ups are refused and how its key follows a
 * move. Nearly every case starts from a position text, which parseJieqiFen turns into a board, a
 * side to move and an optional pool. One function is then called on that and its answer compared
 * with a literal. No state is shared between cases, since each parses its own board.
 */
import { describe, expect, it } from 'vitest'
import { ChessPieceSide } from '@/core/board/pieces'
import type { BoardArray } from '@/core/types'
import { formatJieqiFen, parseJieqiFen } from './fen'
import { jieqiHash, jieqiHashAfterMove } from './hash'
import { otherSide, type JieqiSide } from './pieces'
import { jieqiPoolFromBoard } from './pool'
import { jieqiLegalTargets, jieqiStatus, jieqiTargetMap } from './rules'
import { validateJieqiSetup } from './setup'
import { jieqiMoveName, jieqiSquareFromName, jieqiSquareName } from './squares'

const { RED, BLACK } = ChessPieceSide
/**
 * Ranks run from 9 at the top to 0 at the bottom and files from a to i, so a9 is square 0 and e0
 * is square 85. Small letters are black, capitals red, x and X lie covered, and w gives the move
 * to red.
 */
const START = 'xxxxkxxxx/9/1x5x1/x1x1x1x1x/9/9/X1X1X1X1X/1X5X1/9/XXXXKXXXX w'
/**
 * Letter and count for each kind that can lie hidden: 2+2+2+5+2+2 = 15 a side, as many as START
 * has covered pieces. The kings are open and so missing here.
 */
const FULL_POOL = 'R2A2C2P5N2B2r2a2c2p5n2b2'

/** Without reveals the covered pieces play ordinary xiangqi, whose numbers are known. */
function countPositions(board: BoardArray, side: JieqiSide, depth: number): number {
  let count = 0
  for (const from of board.keys()) {
    const targets = jieqiLegalTargets(board, from, side)
    // The last ply is counted from the target lists without playing the moves, which gives the
    // same number for far less work.
    if (depth === 1) {
      count += targets.length
      continue
    }
    for (const to of targets) {
      const after = board.slice()
      // The byte moves with its covered flag still set, so the piece goes on moving as the kind it
      // was covered as. Clearing the flag here would bring in the wider moves of turned pieces.
      after[to] = board[from]
      after[from] = 0
      count += countPositions(after, otherSide(side), depth - 1)
    }
  }
  return count
}

describe('the moves', () => {
  it('are those of xiangqi while everything is covered', () => {
    const { board, turn } = parseJieqiFen(START)
    expect([1, 2, 3].map((depth) => countPositions(board, turn, depth))).toEqual([44, 1920, 79_666])
  })

  // Each row holds a name, a position, the square moved from and the sorted targets. With the
  // blocked eye, the pawn on d5 stands between c4 and e6, so e6 drops out. The king on d0 can't go
  // to e0, where it would face the other king on an open file.
  it.each([
    ['a covered advisor', '4k4/9/9/9/9/9/9/9/9/3XK4 w', 'd0', 'e1'],
    ['a turned advisor', '3k5/9/9/9/9/9/9/9/9/3AK4 w', 'd0', 'c1 e1'],
    ['an advisor abroad', '3k5/9/9/9/9/9/9/A8/9/4K4 w', 'a2', 'b1 b3'],
    ['a covered bishop', '3k5/9/9/9/9/9/9/9/9/2X1K4 w', 'c0', 'a2 e2'],
    ['a turned bishop at the river', '3k5/9/9/9/9/2B6/9/9/9/4K4 w', 'c4', 'a2 a6 e2 e6'],
    ['a turned bishop with a blocked eye', '3k5/9/9/9/3p5/2B6/9/9/9/4K4 w', 'c4', 'a2 a6 e2'],
    ['a pawn across the river', '3k5/9/9/9/P8/9/9/9/9/4K4 w', 'a5', 'a6 b5'],
    ['a piece between the kings', '4k4/9/9/9/9/9/9/9/4R4/4K4 w', 'e1', 'e2 e3 e4 e5 e6 e7 e8'],
    ['a king beside an open file', '4k4/9/9/9/9/9/9/9/9/3K5 w', 'd0', 'd1'],
    ['a piece of the other side', START, 'a9', ''],
  ])('of %s are its own', (_, fen, from, targets) => {
    const { board, turn } = parseJieqiFen(fen)
    // Kept to show that trying out moves leaves the caller's board as it was.
    const before = board.slice()
    const found = jieqiLegalTargets(board, jieqiSquareFromName(from), turn).map(jieqiSquareName)
    expect(found.toSorted().join(' ')).toBe(targets)
    expect(board).toEqual(before)
  })

  it('tell quiet ones from captures', () => {
    const { board } = parseJieqiFen(START)
    const map = jieqiTargetMap(board, jieqiSquareFromName('h2'), RED)
    // 2 marks a capture, 1 a quiet move and 0 no move. From h2 the piece jumps h7 to take h9,
    // while the empty h8 behind that screen can't be reached.
    expect([map[jieqiSquareFromName('h9')], map[jieqiSquareFromName('h8')]]).toEqual([2, 0])
    expect(map[jieqiSquareFromName('e2')]).toBe(1)
  })
})

// A side that can't move loses even without a check. In that row the rook on i8 covers d8 and the
// rook on e5 covers e9, so the king on d9 has nowhere to go.
it.each([
  ['playing', START, 'playing', null],
  ['a check over a covered piece', '4k4/9/9/4x4/4C4/9/9/9/9/3K5 b', 'check', null],
  ['a check by a rook', '4k4/9/9/4R4/9/9/9/9/9/3K5 b', 'check', null],
  ['mate', '3Rk4/9/9/9/9/9/9/9/9/3RK4 b', 'checkmate', RED],
  ['no move without a check', '3k5/8R/9/9/4R4/9/9/9/9/5K3 b', 'stalemate', RED],
  ['no king', '9/9/9/9/9/9/9/9/9/4K4 b', 'checkmate', RED],
])('%s is told from the position', (_, fen, kind, winner) => {
  const { board, turn } = parseJieqiFen(fen)
  expect(jieqiStatus(board, turn)).toEqual({ kind, winner })
})

describe('a position text', () => {
  it.each([START, `${START} -`, `${START} ${FULL_POOL}`, '4k4/9/9/9/9/9/9/9/9/3K5 b p1'])(
    'comes back as it was: %s',
    (fen) => {
      const { board, turn, pool } = parseJieqiFen(fen)
      // A dash for the pool isn't written back after reading, so it is cut from the expected text
      // too.
      expect(formatJieqiFen(board, turn, pool)).toBe(fen.replace(/ -$/, ''))
    },
  )

  it('writes an empty pool as none', () => {
    const { board, turn } = parseJieqiFen(START)
    expect(formatJieqiFen(board, turn, new Uint8Array(16))).toBe(`${START} -`)
  })

  // A replace with a string changes the first match only, so each row spoils one place: a strange
  // letter, an eleventh rank, a covered piece on a king's square, one on the wrong side, one where
  // none is dealt.
  it.each([
    ['', 'Invalid Jieqi FEN'],
    ['9/9 w', 'Invalid Jieqi FEN'],
    [START.replace('k', 'z'), 'Invalid Jieqi FEN'],
    [START.replace(' w', '/r w'), 'Invalid Jieqi FEN'],
    [START.replace('K', 'X'), 'Invalid covered square in Jieqi FEN'],
    [START.replace('xxxx', 'Xxxx'), 'Invalid covered square in Jieqi FEN'],
    [START.replace('/9/', '/X8/'), 'Invalid covered square in Jieqi FEN'],
    [START.replace(' w', ' r'), 'Invalid Jieqi FEN turn'],
    [`${START} k1`, 'Invalid Jieqi pool'],
    [`${START} 2R`, 'Invalid Jieqi pool'],
  ])('that is wrong fails: %s', (fen, message) => {
    // An Error makes the whole message count. A plain string would match a part, and 'Invalid
    // Jieqi FEN' is also the beginning of the message about the turn.
    expect(() => parseJieqiFen(fen)).toThrow(new Error(message))
  })
})

// Three rooks pass while the pool is a dash, but with a real pool they are held against the two
// that exist.
it.each([
  [`${START} ${FULL_POOL}`, []],
  ['4k4/9/9/9/9/9/9/9/9/3K5 w', []],
  ['4k4/9/9/9/9/9/9/9/9/4K4 w', ['opponentInCheck']],
  ['9/9/4k4/4k4/9/9/9/9/9/4K4 w', ['kingPlacement', 'kingCount']],
  [`${START} R1`, ['poolTooSmall']],
  [`${START} ${FULL_POOL.replace('R2', 'R3')}`, ['poolExceedsMaterial']],
  ['3k5/9/9/9/9/RRR6/9/9/9/4K4 w -', []],
  ['3k5/9/9/9/9/RRR6/9/9/9/4K4 w r1', ['pieceExceedsMaterial']],
])('the set-up %s has the problems %j', (fen, problems) => {
  expect(validateJieqiSetup(parseJieqiFen(fen))).toEqual(problems)
})

it('finds covered pieces where none can lie', () => {
  const { board } = parseJieqiFen('3k5/9/9/9/9/9/9/9/9/4K4 w')
  // Written straight into the board, as the parser refuses such squares. 16 is the covered flag,
  // and square 85 is e0, so the red king is overwritten and the king count fails as well.
  board[85] = 17
  board[0] = 16 + 11
  expect(validateJieqiSetup({ board, turn: RED, pool: null })).toEqual([
    'coveredSquare',
    'coveredOnKing',
    'kingCount',
  ])
})

it('hides whatever the turned pieces leave', () => {
  const { board } = parseJieqiFen('xxxxkxxxx/9/9/9/9/RRR6/9/9/9/XXXXKXXXX w')
  // Two rooks less the three on the board leaves none, not a negative count, so R drops out of the
  // text.
  expect(formatJieqiFen(board, RED, jieqiPoolFromBoard(board)).split(' ')[2]).toBe(
    FULL_POOL.replace('R2', ''),
  )
})

it('updates the key of a position by a move, a reveal and a capture', () => {
  const { board } = parseJieqiFen(START)
  const [from, to] = ['h2', 'h9'].map(jieqiSquareFromName)
  const [moving, captured, revealed] = [board[from], board[to], 2]
  const key = jieqiHashAfterMove(jieqiHash(board, RED), moving, from, revealed, to, captured)
  // The same move made by hand: hashing this board from scratch must give the key that was only
  // updated.
  board[from] = 0
  board[to] = revealed
  expect(key).toEqual(jieqiHash(board, BLACK))
  expect(key).not.toEqual(jieqiHash(board, RED))
  expect(jieqiMoveName({ from, to })).toBe('h2h9')
})
