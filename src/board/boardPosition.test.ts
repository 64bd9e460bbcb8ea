/*
 * Drives a BoardPosition through changes and hand-made frames, then compares what its sprites show
 * with the board it holds. Time is the shared `now`, which starts at 0 for each test and moves on
 * only in `play`, so each movement can be stopped at an exact moment. Captures, steps back and
 * turning pieces are traced frame by frame; a long run of random changes then checks that sprites
 * and board agree in the end.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { fenToBoard, START_FEN } from '@/core/board/position'
import { toPoint } from '@/core/game/steps'
import type { MoveCord, Point } from '@/core/types'
import { BoardPosition } from './boardPosition'
import { jieqiBoardRules } from './rules/jieqiBoardRules'

const DURATION = 0.2
const FRAME_MS = 10
const ROOK_TAKES: MoveCord = [
  [0, 9],
  [0, 4],
]
const BEFORE = '4k4/9/9/9/p8/9/9/9/9/R3K4'
const AFTER = '4k4/9/9/9/R8/9/9/9/9/4K4'

let now = 0
beforeEach(() => {
  now = 0
})

function positionOf(fen: string, isMotionReduced = false): BoardPosition {
  const position = new BoardPosition(() => isMotionReduced)
  position.setPosition(fenToBoard(fen), 'w')
  return position
}

/** Draws frames for some time; answers whether another one is needed. */
function play(position: BoardPosition, milliseconds: number): boolean {
  // Time moves in whole frames, so 45 ms become 50. With 0 ms no frame is drawn and the answer is
  // false.
  const end = now + milliseconds
  let isMoving = false
  while (now < end) {
    now += FRAME_MS
    isMoving = position.advance(DURATION, now)
  }
  return isMoving
}

/** The piece codes that are drawn around a square, the uppermost last. */
function seenNear(position: BoardPosition, [x, y]: Point): number[] {
  // Goes by the place where a sprite is drawn, not by its logical square, so a piece on its way is
  // not yet found at its destination.
  return position.chessPieces
    .filter((sprite) => {
      const [left, top] = sprite.getPiecePos()
      return Math.abs(left - x) < 0.5 && Math.abs(top - y) < 0.5
    })
    .map(({ piece }) => piece)
}

describe('a capture', () => {
  it.each([
    ['played', (position: BoardPosition) => position.makeMove(ROOK_TAKES)],
    ['stepped over', (position: BoardPosition) => position.setPosition(fenToBoard(AFTER), 'b')],
  ])('%s leaves the captured piece until the capturer has arrived', (_, capture) => {
    const position = positionOf(BEFORE)
    capture(position)
    // The board and the turn change at once; only the sprites lag behind.
    expect([position.turn, [...position.chessBoard]]).toEqual(['b', [...fenToBoard(AFTER)]])
    // Half of the 200 ms: the rook is still more than half a square away, so only the pawn, 15, is
    // seen there.
    expect(play(position, 100)).toBe(true)
    expect(seenNear(position, [0, 4])).toEqual([15])
    expect(play(position, 100)).toBe(false)
    expect(seenNear(position, [0, 4])).toEqual([2])
    // Two kings and the rook: the captured pawn's sprite has been dropped, not just hidden.
    expect(position.chessPieces).toHaveLength(3)
  })

  it('taken back in its middle returns the capturer from where it is', () => {
    const position = positionOf(BEFORE)
    position.makeMove(ROOK_TAKES)
    play(position, 100)
    const halfway = position.spriteOn([0, 4])?.getPiecePos()
    position.setPosition(fenToBoard(BEFORE), 'w')
    // The rook belongs to its old square again, but is still drawn halfway. A jump to either end
    // would fail here.
    expect(position.spriteOn([0, 9])?.getPiecePos()).toEqual(halfway)
    play(position, 200)
    expect([seenNear(position, [0, 4]), seenNear(position, [0, 9])]).toEqual([[15], [2]])
  })
})

it.each([
  ['a move', 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR', true],
  ['another game', '2bak4/4a4/4b4/p3p3p/9/P5P2/4P3P/4B4/4A4/2BAK4', false],
])('shows %s as a movement only where it is clear what moved', (_, fen, isMovement) => {
  // Sprites are set moving only if no two moved pieces are alike. Otherwise the position is built
  // from new, standing sprites.
  const position = positionOf(START_FEN)
  position.setPosition(fenToBoard(fen), 'b')
  expect(position.chessPieces.some(({ isInAnimation }) => isInAnimation)).toBe(isMovement)
})

describe('a covered piece', () => {
  const start = jieqiBoardRules.parseFen(
    'xxxxkxxxx/9/1x5x1/x1x1x1x1x/9/9/X1X1X1X1X/1X5X1/9/XXXXKXXXX w',
  )
  const move: MoveCord = [
    [1, 7],
    [4, 7],
  ]
  const ROOK = 2

  it.each([
    [
      'turns over when it has arrived',
      false,
      [
        [20, 0],
        [20, 0],
        [20, 0.5],
        [null, 1],
      ],
    ],
    [
      'shows its face at once where motion is unwelcome',
      true,
      [
        [null, null],
        [null, null],
        [null, null],
        [null, null],
      ],
    ],
  ])('%s', (_, isMotionReduced, flips) => {
    const position = new BoardPosition(() => isMotionReduced)
    position.setPosition(start.board, start.turn)
    position.makeMove(move, ROOK)
    // The state after 0, 200, 310 and 420 ms in all. The piece travels for the first 200 ms and
    // still shows its back, 20; it is half turned at 310 and done at 420. Without motion there is
    // no turn to report, so both values stay null.
    const seen = [0, 200, 110, 110].map((milliseconds) => {
      play(position, milliseconds)
      const sprite = position.spriteOn([4, 7])
      const progress = sprite?.flipProgress(now) ?? null
      return [sprite?.isFlipping(now) ? sprite.flipFrom : null, progress]
    })
    expect(seen).toEqual(flips)
    expect(position.spriteOn([4, 7])?.piece).toBe(ROOK)
  })
})

/** Small numbers that look random and are the same in every run. */
function* numbers(seed: number): Generator<number, never> {
  let state = seed
  for (;;) {
    // The product stays below 2^53, so it is exact. The modulus is prime, so a seed from 1 up to
    // just below it never leads to 0, where the sequence would stick.
    state = (state * 48_271) % 2_147_483_647
    yield state
  }
}

it('always ends up showing the position, whatever happened on the way', () => {
  const random = numbers(7)
  const pick = (count: number) => random.next().value % count
  const square = () => toPoint(pick(90))
  const position = positionOf(START_FEN)
  // Grows with every board reached, so that later steps can jump back to any of them. Keeping the
  // arrays is sound because a position replaces its board and doesn't write to it.
  const seen = [START_FEN, BEFORE, AFTER].map(fenToBoard)
  // Moves may be senseless: from an empty square, or onto the square they start from. Sprites and
  // board must agree even then.
  const changes = [
    () => position.setPosition(seen[pick(seen.length)], 'w'),
    () => position.makeMove([square(), square()]),
    () => {
      const { logicPos, piece } = position.chessPieces[pick(position.chessPieces.length)]
      // The picked sprite may be a captured one whose square is now empty. Moving from there would
      // put a piece on the board that no sprite shows.
      if (position.spriteOn(logicPos))
        position.movePiece([logicPos, square()], piece, pick(2) === 0)
    },
    () => position.setPiece(square(), 1 + pick(7), { from: { x: 0, y: 600 } }),
    () => position.removePiece(square(), { to: { x: 0, y: 600 } }),
  ]
  for (let step = 0; step < 2000; step++) {
    changes[pick(changes.length)]()
    seen.push(position.chessBoard)
    // At most 150 ms, less than a movement takes, so changes often strike pieces that are still on
    // their way.
    play(position, pick(150))
  }
  // Longer than the 200 ms of a movement, so everything has arrived and captured pieces are gone.
  play(position, 300)
  const shown = Array.from(position.chessBoard, (_, index) => seenNear(position, toPoint(index)))
  // Exactly one sprite on each occupied square and none elsewhere, so leftovers, doubles and
  // strays all fail.
  expect(shown).toEqual(Array.from(position.chessBoard, (piece) => (piece === 0 ? [] : [piece])))
})
