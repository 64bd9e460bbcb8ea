import { fenPositionKey, fenToTurn } from '@/core/board/position'
import { encodeAnalysisCache } from '@/core/evaluation/analysisCache'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import { candidateWinPercent, nodeWinPercent, winPercentAfter } from '@/core/evaluation/winPercent'
import { roundToTenth } from '@/core/numbers'
import { RECORD_CONTENT_VERSION, type RecordFields } from '@/core/records/gameRecord'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { Side } from '@/core/types'
import { roundNumber } from '../moveEntry'
import { isAcceptableWin } from './gradeAnswer'

/** Where a card's position comes from. */
export interface CardOrigin {
  /** null for a game that the server doesn't have. */
  recordId: string | null
  recordTitle: string
  redPlayer: string
  blackPlayer: string
  /** The moves from the start of the game to the position. */
  path: readonly string[]
  titleOf: (side: Side, round: number) => string
}

export type PositionCard = RecordFields & { fen: string }

/**
 * A position to practise: to find the best move where another one was played. Nothing for a position
 * that no search has judged.
 */
export function buildPositionCard(
  position: MoveTreeNode,
  played: MoveTreeNode | null,
  { recordId, recordTitle, redPlayer, blackPlayer, path, titleOf }: CardOrigin,
): PositionCard | null {
  // Without its counters: the same position must be known again, however a game came to it.
  const fen = fenPositionKey(position.getFen())
  const candidates = (position.engineMoves ?? []).filter(({ move }) => move)
  const best = candidates.at(0)
  const winBefore = nodeWinPercent(position)
  if (!fen || !best || winBefore === null) return null

  const side = fenToTurn(fen)
  const winAfter = played && winPercentAfter(played)
  const root = copyPosition(position, fen, [best.move, played?.move])
  const moveTree = root.serialize()
  const analysis = encodeAnalysisCache(root, moveTree)
  return {
    title: titleOf(side, roundNumber(path.length, '')),
    kind: 'position',
    fen,
    red_player: redPlayer,
    black_player: blackPlayer,
    origin_record_id: recordId,
    origin_ply: path.length,
    origin_path: path.join(' '),
    content: {
      v: RECORD_CONTENT_VERSION,
      moveTree,
      ptr: { fen, move: '', flipBoard: side === 'b', flipHorizontal: false },
      ...(analysis && { analysis }),
    },
    meta: {
      side,
      best_move: best.move,
      accept_moves: listAcceptable(position, candidates, winBefore),
      move_win_rates: listWins(position, candidates, played),
      win_before: roundToTenth(winBefore),
      origin_title: recordTitle,
      ...(played && { played_move: played.move, classification: played.classification }),
      ...(winAfter !== null && { win_after: roundToTenth(winAfter) }),
    },
  }
}

/** A tree of its own: the position, and after it the moves that are asked about. */
function copyPosition(
  position: MoveTreeNode,
  fen: string,
  moves: readonly (string | undefined)[],
): MoveTreeNode {
  const root = new MoveTreeNode({ fen })
  root.scoreInfo = position.scoreInfo
  root.engineMoves = position.engineMoves
  root.thoroughDepth = position.thoroughDepth
  root.thoroughTruncated = position.thoroughTruncated
  for (const move of new Set(moves)) {
    if (!move) continue
    const child = root.addChild(new MoveTreeNode({ move }, root))
    child.scoreInfo = position.getChildByUciMove(move)?.scoreInfo ?? null
  }
  return root
}

/** The best move and all that a good player may play as well. */
function listAcceptable(
  position: MoveTreeNode,
  candidates: readonly EngineMove[],
  winBefore: number,
): string[] {
  const isGood = (candidate: EngineMove) =>
    isAcceptableWin({ winBefore }, candidateWinPercent(position, candidate))
  const good = candidates.filter((candidate, place) => place === 0 || isGood(candidate))
  return [...new Set(good.map(({ move }) => move))]
}

function listWins(
  position: MoveTreeNode,
  candidates: readonly EngineMove[],
  played: MoveTreeNode | null,
): Record<string, number> {
  const wins: Record<string, number> = {}
  const note = (move: string, win: number | null) => {
    if (win !== null) wins[move] = roundToTenth(win)
  }
  if (played) note(played.move, winPercentAfter(played))
  for (const candidate of candidates) {
    note(candidate.move, candidateWinPercent(position, candidate))
  }
  return wins
}
