import { isMoveText } from '@/core/board/moves'
import { samePosition } from '@/core/board/position'
import type { EngineScore } from '@/core/evaluation/score'
import { clamp } from '@/core/numbers'
import type { Side } from '@/core/types'
import type { EngineThinkingRow, ThinkingDetailRow } from './thinkingDetail'

/** A line of the engine as it was when somebody opened it. */
export interface PvSnapshot {
  /** The position before the line's first move. */
  readonly fen: string
  /** At least one. */
  readonly moves: readonly string[]
  /** The move that led to `fen`. */
  readonly lastMove: string | null
  readonly score: EngineScore | null
  /** The side from which the score is seen. */
  readonly boardSide: Side
  readonly moveSide: Side
  readonly depth: number | null
  readonly multipv: number
  /** One of several lines: its number means something. */
  readonly showRank: boolean
}

export interface PvSnapshotContext {
  /** The position on the board and the move that led there. */
  boardFen?: string | null
  lastMove?: string | null
  /** The number of lines that are searched. */
  multiPv?: number
}

export type PvFrameRefusal = 'noSnapshot' | 'firstFrame' | 'positionChanged'

/** Whether a row holds a line of moves that can be shown on a board. */
export function isPreviewableRow(
  row: ThinkingDetailRow | null | undefined,
): row is EngineThinkingRow {
  return row?.type === 'engine' && row.fen !== '' && row.pvMoves.length > 0
}

export function pvSnapshotFromDetail(
  row: ThinkingDetailRow | null | undefined,
  { boardFen = null, lastMove = null, multiPv = 1 }: PvSnapshotContext = {},
): PvSnapshot | null {
  if (!isPreviewableRow(row)) return null
  const moves = row.pvMoves.filter(Boolean)
  if (moves.length === 0) return null

  const isOnBoard = samePosition(boardFen, row.fen)
  return {
    fen: row.fen,
    moves,
    lastMove: isOnBoard && lastMove && isMoveText(lastMove) ? lastMove : null,
    score: row.score ? { ...row.score } : null,
    boardSide: row.board_side,
    moveSide: row.move_side,
    depth: row.depth ?? null,
    multipv: row.multipv ?? 1,
    showRank: multiPv > 1,
  }
}

/** Whether the line up to a frame can still be played on the board. Frame 0 is the line's start. */
export function canApplyPvFrame(
  snapshot: PvSnapshot | null | undefined,
  frameIndex: number,
  boardFen: string | null | undefined,
): { ok: true; reason: null } | { ok: false; reason: PvFrameRefusal } {
  if (!snapshot) return { ok: false, reason: 'noSnapshot' }
  if (!Number.isInteger(frameIndex) || frameIndex <= 0) return { ok: false, reason: 'firstFrame' }
  if (!samePosition(boardFen, snapshot.fen)) return { ok: false, reason: 'positionChanged' }
  return { ok: true, reason: null }
}

/** The moves that lead to a frame. */
export function pvMovesToFrame(
  snapshot: PvSnapshot | null | undefined,
  frameIndex: number,
): string[] {
  if (!snapshot || !Number.isInteger(frameIndex)) return []
  return snapshot.moves.slice(0, clamp(frameIndex, 0, snapshot.moves.length))
}
