/*
 * Checks how a position text and a list of moves become frames. Unreadable positions must give
 * empty results, pieces must keep their ids from frame to frame, and a line must end before its
 * first unplayable move.
 */
import { describe, expect, test } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { buildLineFrames, parseFenPlacement } from './lineFrames'

test.each([
  ['nine ranks', 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/RNBAKABNR w'],
  ['a rank of ten', START_FEN.replace('/9/', '/91/')],
  ['a piece beyond the board', START_FEN.replace('/9/', '/9p/')],
  ['a covered piece', START_FEN.replace('/9/', '/x8/')],
  ['nothing', ''],
])('a position with %s has no frames', (_what, fen) => {
  expect(parseFenPlacement(fen)).toBeNull()
  expect(buildLineFrames(fen, ['h2e2'], null)).toEqual({ pieces: [], moves: [], frames: [] })
})

describe('a line', () => {
  test('keeps each piece through its moves, the taken ones where they were taken', () => {
    // The letters of another program: H is a knight.
    const line = buildLineFrames('4k4/9/1r7/9/9/9/9/1C7/9/1H1K5 w', ['b0c2', 'b7b2'], 'e8e9')
    // Ids follow the reading order from Black's back rank: k is 0, r 1, C 2, N 3 and K 4. So b7b2
    // moves piece 1 and takes piece 2.
    expect(line.pieces.join('')).toBe('krCNK')
    expect(line.frames.map(({ lastMove }) => lastMove)).toEqual(['e8e9', 'b0c2', 'b7b2'])
    expect(line.frames[2]).toMatchObject({ movedId: 1, capturedId: 2 })
    expect(line.frames[2].squares.slice(1, 4)).toEqual([
      { col: 1, row: 7, alive: true },
      { col: 1, row: 7, alive: false },
      { col: 2, row: 7, alive: true },
    ])
    // Each frame has its own squares: the capture in frame 2 leaves the cannon alive in frame 1.
    expect(line.frames[1].squares[2].alive).toBe(true)
  })

  test.each([
    ['no move text', ['h2e2', 'pass', 'h9g7'], 1],
    ['the wrong side', ['h2e2', 'b2d2'], 1],
    ['an illegal first move', ['a0a9', 'h9g7'], 0],
  ])('ends before %s', (_what, moves, played) => {
    const line = buildLineFrames(START_FEN, moves, 'nothing')
    expect(line.moves).toEqual(moves.slice(0, played))
    // The start has a frame too, even when no move could be played.
    expect(line.frames).toHaveLength(played + 1)
    expect(line.frames[0].lastMove).toBeNull()
  })
})
