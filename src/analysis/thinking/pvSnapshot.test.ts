/*
 * Checks how an engine row becomes a snapshot, and how a frame number then decides which of its
 * moves may be played and from which position.
 */
import { expect, test } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { canApplyPvFrame, pvMovesToFrame, pvSnapshotFromDetail } from './pvSnapshot'
import type { EngineThinkingRow } from './thinkingDetail'

/**
 * The empty move is dropped from the snapshot, leaving three; depth and multipv are absent, so
 * they come out as null and 1.
 */
const row: EngineThinkingRow = {
  type: 'engine',
  board_side: 'b',
  move_side: 'w',
  fen: START_FEN,
  pvMoves: ['h2e2', '', 'h9g7', 'h0g2'],
  score: { cp: 12 },
}

test('a snapshot knows the move before it only where the board shows its position', () => {
  const lastMove = 'a9a8'
  expect(pvSnapshotFromDetail(row, { boardFen: START_FEN, lastMove, multiPv: 3 })).toEqual({
    fen: START_FEN,
    moves: ['h2e2', 'h9g7', 'h0g2'],
    lastMove,
    score: { cp: 12 },
    boardSide: 'b',
    moveSide: 'w',
    depth: null,
    multipv: 1,
    showRank: true,
  })
  expect(pvSnapshotFromDetail(row, { boardFen: '9/9 w', lastMove })?.lastMove).toBeNull()
  // One entry passes the row's length check, but nothing is left once empty moves are filtered
  // out.
  expect(pvSnapshotFromDetail({ ...row, pvMoves: [''] })).toBeNull()
})

test('a line is played up to a frame, and only from where it starts', () => {
  const snapshot = pvSnapshotFromDetail(row)
  const reasonOf = (frame: number, fen: string | null) =>
    canApplyPvFrame(snapshot, frame, fen).reason
  expect(reasonOf(2, START_FEN)).toBeNull()
  expect(reasonOf(0, START_FEN)).toBe('firstFrame')
  expect(reasonOf(2, null)).toBe('positionChanged')
  expect(canApplyPvFrame(null, 2, START_FEN).reason).toBe('noSnapshot')

  expect(pvMovesToFrame(snapshot, 2)).toEqual(['h2e2', 'h9g7'])
  // Frame 9 is clamped to the three moves there are, while a fraction gives none instead of being
  // rounded.
  expect(pvMovesToFrame(snapshot, 9)).toHaveLength(3)
  expect(pvMovesToFrame(snapshot, 1.5)).toEqual([])
})
