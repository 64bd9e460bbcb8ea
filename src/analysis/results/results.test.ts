/*
 * Checks which moves of a short game are listed as highlights or problems, how both sides are
 * summed up, and when a result or a thorough analysis counts as complete. Before a test, six moves
 * are played on a fresh tree, and their nodes get prepared verdicts and scores. Tests then change
 * the nodes of the shared line in place and hand them to the builders, so order matters within a
 * test, but nothing carries over to the next.
 */
import { beforeEach, expect, it } from 'vitest'
import { getLocalMoveName } from '@/core/board/moveNames'
import { summarizeGame } from '@/core/evaluation/gameSummary'
import type { NodeAnalysis } from '@/core/evaluation/nodeAnalysis'
import { Xiangqi } from '@/core/game/xiangqi'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { lineThroughNode } from '@/core/tree/treeWalk'
import { applyLocale } from '@/locales'
import { buildReviewLists, thoroughCoverage } from './reviewLists'
import { listResults, summarizeSides } from './resultsView'

const GREAT = { kind: 'great', reason: 'onlyMoveGreat', legalMoveCount: 9 } as const
const MISS = { kind: 'miss', reason: 'missedOpportunity', severity: 'mistake' } as const

/** What the analysis says of each move, Black to start. */
const MOVES: Record<string, Partial<NodeAnalysis>> = {
  h9g7: { classification: 'mistake' },
  h2e2: { classification: 'mistake', specialReview: MISS },
  g6g5: { classification: 'best', mateDelayed: { before: 2, after: 4 } },
  h0g2: { classification: 'best', specialReview: GREAT },
  b9c7: { classification: 'inaccuracy', mateDelayed: { before: 2, after: 4 } },
  i0h0: { classification: 'good' },
}

let line: MoveTreeNode[]
/**
 * The name is read in the position before the move. The empty FEN only satisfies the type, since
 * buildReviewLists skips a node without parent before asking for its name.
 */
const nameOf = ({ parent, move }: MoveTreeNode) =>
  getLocalMoveName(parent?.getFen() ?? '', move, 'en-US')
const labelsOf = (rows: { round: number; name: string; cost: string }[]) =>
  rows.map(({ round, name, cost }) => `${round} ${name} ${cost}`.trim())

beforeEach(() => {
  applyLocale('en-US')
  const game = new Xiangqi('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR b')
  for (const [move, analysis] of Object.entries(MOVES)) {
    game.makeMoveByString(move)
    Object.assign(game.moveTree, analysis)
  }
  line = lineThroughNode(game.moveTree)
  // A mover always had 60 % and is left with 45 %.
  for (const [ply, node] of line.entries()) {
    // A percentage belongs to the side to move, so a mover loses the sum of two neighbours less
    // 100: 60 + 55 - 100 = 15 at any ply.
    node.scoreInfo = { depth: 9, score: { cp: 0 }, winPercent: ply % 2 ? 55 : 60 }
  }
})

it('lists what went well apart from what went wrong, under the numbers of the move list', () => {
  const lists = buildReviewLists(line, nameOf)
  expect(lists.hasResult).toBe(true)
  expect(labelsOf(listResults(lists, { tab: 'highlights', side: 'all' }))).toEqual(['3 N2+3'])
  // b9c7 delayed a mate as well, but a bad class is checked first, so it is listed once, with its
  // loss. g6g5 was a best move and comes last in spite of its earlier round.
  expect(labelsOf(listResults(lists, { tab: 'problems', side: 'all' }))).toEqual([
    '1 n8+7 Win -15.0%',
    '2 C2=5 Win -15.0%',
    '3 n2+3 Win -15.0%',
    '2 p7+1 Mate in 2→4',
  ])
  expect(listResults(lists, { tab: 'problems', side: 'w' })).toHaveLength(1)

  const [red, black] = summarizeSides(summarizeGame(line[0]), lists)
  expect(red.tags.map(({ count, text }) => `${count} ${text}`)).toEqual(['1 Great', '1 Mistake'])
  expect(black).toMatchObject({ isFlawless: false, tags: [{ text: 'Inaccuracy' }, { count: 1 }] })
})

it('names no loss of 0.0 % where a mate was let go and all chances stayed', () => {
  for (const node of line) node.scoreInfo = { depth: 9, score: { cp: 0 }, winPercent: 50 }
  const [first] = buildReviewLists(line, nameOf).problems
  expect(first.cost).toBe('')
})

it('has no result before the last position is scored', () => {
  line[line.length - 1].scoreInfo = null
  expect(buildReviewLists(line, nameOf).hasResult).toBe(false)
  // With no nodes, every() alone would be true; the demand for at least one classified move makes
  // this false.
  expect(buildReviewLists([], nameOf).hasResult).toBe(false)
})

it('has a result where the record ends with a king that is taken', () => {
  const game = new Xiangqi('3k5/9/9/9/9/4p4/9/9/R8/4K4 w moves a1d1 e4e3 d1d9')
  const moves = lineThroughNode(game.moveTree)
  const scoreInfo = { depth: 9, score: { cp: 0 } }
  // Only the start and the position after a1d1 get scores. After e4e3 the rook can take the king
  // on d9, and then the king is gone, so neither position needs a score or a search.
  for (const node of moves.slice(0, 2)) {
    Object.assign(node, { classification: 'best', scoreInfo, thoroughDepth: 14 })
  }
  expect(buildReviewLists(moves, nameOf).hasResult).toBe(true)
  expect(thoroughCoverage(moves)).toEqual({ analyzed: true, shallow: 0 })
})

it('calls no side flawless whose moves nobody has judged', () => {
  const describe = () =>
    summarizeSides(summarizeGame(line[0]), buildReviewLists(line, nameOf))
      .map(({ isFlawless, avgWinDrop }) => (isFlawless ? 'flawless' : avgWinDrop && 'judged'))
      .join()
  for (const node of line) node.classification = node.parent && 'best'
  expect(describe()).toBe('flawless,flawless')
  // One unscored position takes hasResult from the whole line, so neither side is flawless any
  // more, while the judged moves still give an average.
  line[1].scoreInfo = null
  expect(describe()).toBe('judged,judged')
  for (const node of line) Object.assign(node, { classification: null, scoreInfo: null })
  expect(describe()).toBe(',')
})

it('knows where brilliant and great moves could have been found', () => {
  expect(thoroughCoverage(line)).toEqual({ analyzed: false, shallow: 0 })
  for (const position of line.slice(0, -1)) position.thoroughDepth = 14
  expect(thoroughCoverage(line)).toEqual({ analyzed: true, shallow: 0 })
  line[0].thoroughDepth = 13
  // Depth 14 is enough and 13 is not, but a candidate with a mere bound makes a position shallow
  // at any depth, hence 2.
  line[1].engineMoves = [{ move: 'h2e2', score: { cp: 0 }, bound: true }]
  expect(thoroughCoverage(line)).toEqual({ analyzed: true, shallow: 2 })
  expect(thoroughCoverage(line.slice(0, 1))).toEqual({ analyzed: false, shallow: 0 })
})
