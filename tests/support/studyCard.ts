/*
 * Builds the record of a study card from a few moves and their winning chances. The moves become
 * children of a root node that carries the engine's scores, and that one tree gives both the
 * serialized moves and the analysis cache.
 */
import { START_FEN } from '@/core/board/position'
import { encodeAnalysisCache } from '@/core/evaluation/analysisCache'
import type { GameRecord, RecordMeta } from '@/core/records/gameRecord'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'

interface Sketch {
  fen?: string
  /** What the engine's candidates leave, best first; without them the card has no solution. */
  wins?: Record<string, number>
  /** In the game. */
  played?: string
  meta?: RecordMeta
}

/** What a study card is made from. */
export function studyCard({
  fen = START_FEN,
  wins = { h2e2: 60, b2e2: 58, a0a1: 40 },
  played = 'a0a1',
  meta,
}: Sketch = {}) {
  const root = new MoveTreeNode({ fen })
  // The first key counts as the best move, so the order in which a test writes the moves matters.
  const [best] = Object.entries(wins)
  if (best) {
    const [move, winPercent] = best
    root.scoreInfo = { depth: 16, score: { cp: 70 }, winPercent }
    root.thoroughDepth = 16
    // A candidate is accepted when it loses less than 5 points to the best. With the defaults,
    // b2e2 loses 60 - 58 = 2 and is accepted, while a0a1 loses 20 and isn't.
    root.engineMoves = Object.entries(wins).map(([name, win]) => ({
      move: name,
      score: { cp: 0 },
      winPercent: win,
      accepted: winPercent - win < 5,
    }))
    root.addChild(new MoveTreeNode({ move }, root))
  }
  // A played move that is also the best one is in the tree already and mustn't become a second
  // child. Without any wins, best is undefined and the played move is the sole child.
  if (played !== best?.[0]) root.addChild(new MoveTreeNode({ move: played }, root))
  const moveTree = root.serialize()
  // win_after is undefined if the played move isn't among the wins. The meta of the caller comes
  // last and overrides the derived fields.
  return {
    kind: 'position',
    fen,
    meta: {
      played_move: played,
      ...(best && { best_move: best[0], win_before: best[1], win_after: wins[played] }),
      ...meta,
    },
    content: {
      v: 2,
      moveTree,
      ptr: { fen, move: '', flipBoard: false, flipHorizontal: false },
      analysis: encodeAnalysisCache(root, moveTree),
    },
  } satisfies Partial<GameRecord>
}
