/*
 * Checks the grading of moves, first from bare win percentages, then on small games built as
 * trees. Each score is given for the side to move, so a good move shows as a low score in the
 * position after it. The helper writes the scores before it classifies, because the grades are
 * read from them.
 */
import { describe, expect, it } from 'vitest'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { classifyMoveTree, classifySearched } from './classifyMoveTree'
import { summarizeGame } from './gameSummary'
import { classifyMove, type MoveClass } from './moveClass'
import type { EngineScore } from './score'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

it.each<[number, object, MoveClass]>([
  [0.5, {}, 'best'],
  [2, {}, 'excellent'],
  [4.99, {}, 'good'],
  [5, {}, 'inaccuracy'],
  [10, {}, 'mistake'],
  [20, {}, 'blunder'],
  [20, { isBestMove: true }, 'best'],
  [0, { isBestMove: true, mateLost: true }, 'missed_win'],
  [0, { mateLost: true, afterWinUncapped: 97 }, 'mistake'],
  [0, { mateLost: true, afterWinUncapped: 99.5 }, 'inaccuracy'],
])('a loss of %d with %j is %s', (drop, options, expected) => {
  // The loss comes off a win percentage of 90, so a drop of 5 compares 90 with 85 and is the first
  // inaccuracy.
  expect(classifyMove(90, 90 - drop, options)).toBe(expected)
})

/** A game of one line with a score for every position, each for its side to move. */
function scoredGame(moves: string, scores: EngineScore[]): MoveTreeNode[] {
  const root = new MoveTreeNode({ fen: START })
  const line = [root]
  for (const move of moves.split(' ')) {
    const parent = line[line.length - 1]
    line.push(parent.addChild(new MoveTreeNode({ move }, parent)))
  }
  // There may be fewer scores than positions; the rest of the line then stays without any.
  for (const [index, score] of scores.entries()) line[index].scoreInfo = { depth: 9, score }
  classifyMoveTree(root)
  return line
}

describe('a classified game', () => {
  // A delay needs more moves left than before: mate 3 followed by -2 is on schedule, while -4
  // gives before 3 and after 4. From mate 16 the start is past the limit of 15, so no delay is
  // marked.
  it.each<[string, EngineScore, EngineScore, MoveClass, object | null]>([
    ['the fastest mate', { mate: 3 }, { mate: -2 }, 'best', null],
    ['a mate that takes longer', { mate: 3 }, { mate: -4 }, 'best', { before: 3, after: 4 }],
    ['a distant mate that takes longer', { mate: 16 }, { mate: -20 }, 'best', null],
    ['the mate itself', { mate: 1 }, { mate: 0 }, 'best', null],
    ['a mate let go', { mate: 3 }, { cp: -200 }, 'missed_win', null],
    ['a mate let go for a won game', { mate: 3 }, { cp: -3000 }, 'inaccuracy', null],
    ['being mated', { cp: 0 }, { mate: 5 }, 'blunder', null],
  ])('knows %s', (_, before, after, moveClass, mateDelayed) => {
    const [, node] = scoredGame('h2e2', [before, after])
    expect(node).toMatchObject({ classification: moveClass, mateDelayed })
  })

  it.each<EngineScore>([{ cp: -2292 }, { mate: -12 }])(
    "takes the engine's own mating move for no mistake where the next search says %j",
    (after) => {
      // The helper has already classified once without engine moves, so the second pass must
      // replace both the grade and the score.
      const [root, node] = scoredGame('h2e2', [{ mate: 4 }, after])
      root.engineMoves = [{ move: 'h2e2', score: { mate: 4 } }]
      classifySearched(root)
      expect(node).toMatchObject({ classification: 'best', mateDelayed: null })
      // The engine's mate in 4 leaves 3 moves after its first one, so 1 - 4 = -3 replaces the
      // weaker finding.
      expect(node.scoreInfo?.score).toEqual({ mate: -3 })
    },
  )

  it('grades nothing without both scores', () => {
    const [, first, second] = scoredGame('h2e2 h9g7', [{ cp: 0 }, { cp: 0 }])
    // The second move has a score before it but none after it.
    expect([first.classification, second.classification]).toEqual(['best', null])
  })

  it('calls a mistake that answers one a miss, but not the first move of the game', () => {
    // Every move here loses ground: the first falls from 0 to -300 for its mover, the second from
    // 300 to 0. The first has no earlier mistake to answer, so its kind stays null.
    const line = scoredGame('a0a1 a9a8 i0i1 i9i8', [
      { cp: 0 },
      { cp: 300 },
      { cp: 0 },
      { cp: 100 },
      { cp: 100 },
    ])
    expect(line.map((node) => node.specialReview?.kind ?? null)).toEqual([
      null,
      null,
      'miss',
      'miss',
      'miss',
    ])
  })

  it('is summed up for each side', () => {
    const line = scoredGame('h2e2 h9g7 h0g2', [{ cp: 0 }, { cp: 100 }, { cp: -100 }, { cp: 0 }])
    // Starting from the middle of the line still counts the third move, so the summary covers the
    // whole line.
    const summary = summarizeGame(line[1])
    // Red's first move goes from 50 to 100 - 64.006, a loss of about 14.006. Its second move
    // gains, which counts as 0 and doesn't offset the first.
    const drop = 64.00649998028851 - 50
    expect(summary.w).toMatchObject({
      mistake: 1,
      best: 1,
      moveCount: 2,
      totalWinDrop: drop,
      avgWinDrop: drop / 2,
    })
    expect(summary.b).toMatchObject({ best: 1, moveCount: 1, totalWinDrop: 0, accuracy: 100 })
    expect(summary.w.accuracy).toBeLessThan(80)
    expect(summarizeGame(scoredGame('h2e2', [])[0]).w).toMatchObject({
      moveCount: 0,
      avgWinDrop: 0,
      accuracy: null,
    })
  })
})
