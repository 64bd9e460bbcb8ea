import type { EngineThinkingRow } from '@/analysis/thinking/thinkingDetail'
import { getSerialLocalMoveNameList } from '@/core/board/moveNames'
import { orientScore } from '@/core/evaluation/score'
import type { Xiangqi } from '@/core/game/xiangqi'
import { type UciInfo, movesOfPv } from '@/engine/output/uciInfo'

/** So many moves of a line are named when several lines share the panel. */
const NAMED_MOVES = 4

/** A line of the engine on its way to the screen. */
export interface LiveLine {
  info: UciInfo
  multipv: number
  /** The searched position with its moves. */
  fen: string
  moves: string[]
  /** The reply that the engine expects. */
  ponderMove: string | null
  /** Black was at the bottom of the board when the line came. */
  flip: boolean
  /** Made once the line is shown: most are replaced before. */
  row: EngineThinkingRow | null
}

export function createLiveLine(
  info: UciInfo,
  fen: string,
  flip: boolean,
  before: LiveLine | undefined,
): LiveLine {
  const moves = movesOfPv(info.pv ?? '')
  const [move, reply] = moves
  // A line that was cut down to one move still expects the reply that it named before.
  const ponderMove = reply ?? (before?.moves[0] === move ? before.ponderMove : null)
  return { info, multipv: info.multipv ?? 1, fen, moves, ponderMove, flip, row: null }
}

/** What the panels show of a line about the position on the board. */
export function toThinkingRow(
  { info, multipv, moves, flip }: LiveLine,
  game: Xiangqi,
  isAmongOthers: boolean,
): EngineThinkingRow {
  const fen = game.getFen()
  return {
    ...info,
    type: 'engine',
    multipv,
    fen,
    pvMoves: moves,
    pvChn: nameMoves(fen, isAmongOthers ? moves.slice(0, NAMED_MOVES) : moves, game.language),
    score: info.score && orientScore(info.score, game.turn, flip),
    board_side: flip ? 'b' : 'w',
    move_side: game.turn,
  }
}

function nameMoves(fen: string, moves: string[], language: string): string | undefined {
  try {
    return getSerialLocalMoveNameList(fen, moves, language).join(' ')
  } catch (error) {
    console.warn('[engine] a line cannot be named', moves, error)
    return undefined
  }
}
