/*
 * Checks which positions an analysis run visits and skips, how its options and time estimate are
 * worked out, and how results merge into a position. Options go through optionsWith, the real
 * normaliser, so the cases meet the same defaults and clamping as a run does. The skip cases set a
 * position's record by hand and ask isAlreadyAnalyzed about it. The last group writes to one node
 * in sequence, so there a later step depends on what the earlier one left behind.
 */
import { describe, expect, it } from 'vitest'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import {
  estimateMinutesLeft,
  isAlreadyAnalyzed,
  nodesToAnalyze,
  normalizeAutoAnalyzeOptions,
  pushDurationSample,
  type AutoAnalyzeOptions,
} from './analysisRun'
import { applyEngineInfo } from './engineInfo'
import { terminalScoreInfo, type ScoreInfo } from './score'
import { storeThoroughCandidates } from './thoroughResult'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'
const row = (move: string, accepted = true) => ({ move, score: { cp: 0 }, accepted })

/**
 * The mode and the thread maximum of 4 come in beside the form's values, and skipping is on unless
 * a case turns it off.
 */
function optionsWith(raw: object, mode = 'quick'): AutoAnalyzeOptions {
  return normalizeAutoAnalyzeOptions({ skipAnalyzed: true, ...raw }, { mode, threadMax: 4 })
}

// Seconds keep their fraction, '12.7' is cut to 12, -3 nodes become 0 (no limit), 16 threads are
// held to 4, and the unknown scope falls back to the main line.
it('takes the options of a run from whatever a form holds', () => {
  expect(
    optionsWith({ movetime: 1.5, depth: '12.7', nodes: -3, threads: 16, scope: 'x' }, 'thorough'),
  ).toEqual({
    movetime: 1.5,
    depth: 12,
    nodes: 0,
    threads: 4,
    skipAnalyzed: true,
    scope: 'mainline',
    mode: 'thorough',
  })
})

it('runs from the end, along the line or through the whole tree', () => {
  const root = new MoveTreeNode({ fen: START })
  const first = root.addChild(new MoveTreeNode({ move: 'h2e2' }, root))
  root.addChild(new MoveTreeNode({ move: 'b2e2' }, root))
  first.addChild(new MoveTreeNode({ move: 'h9g7' }, first))
  const movesOf = (scope: string) =>
    nodesToAnalyze(first, optionsWith({ scope }), 16).map(({ move }) => move)
  // The run starts from the node in the middle, yet covers the line down to its end and back to
  // the root, whose move is empty. The sibling b2e2 appears only in the wider scope, after the
  // whole subtree of h2e2.
  expect(movesOf('mainline')).toEqual(['h9g7', 'h2e2', ''])
  expect(movesOf('all')).toEqual(['h9g7', 'h2e2', 'b2e2', ''])
})

describe('a quick run', () => {
  // With 3 seconds asked, 3 × 1000 × 0.8 = 2400 ms is enough, so 2500 passes and 2300 doesn't. A
  // record without a time passes on movetime alone, but not when a depth was also asked and
  // missed. With no limit at all nothing but a finished game is skipped.
  it.each<[object, Partial<ScoreInfo>, boolean]>([
    [{ depth: 20, movetime: 3 }, { depth: 18, time: 2500 }, true],
    [{ depth: 20, movetime: 3 }, { depth: 18, time: 2300 }, false],
    [{ depth: 20, movetime: 3 }, { depth: 3 }, false],
    [{ depth: 20, movetime: 3 }, { depth: 20 }, true],
    [{ movetime: 3 }, { depth: 3 }, true],
    [{ nodes: 1000 }, { depth: 30 }, false],
    [{ nodes: 1000 }, { depth: 3, nodes: 1000 }, true],
    [{}, { depth: 30 }, false],
    [{ depth: 20, skipAnalyzed: false }, { depth: 30 }, false],
    [{ depth: 20 }, terminalScoreInfo(), true],
  ])('with %j skips %j: %s', (limits, record, skipped) => {
    const node = new MoveTreeNode({ fen: START })
    node.scoreInfo = { depth: 0, score: { cp: 0 }, ...record }
    // A quick record needs at least one engine move to count; without this line the cases that
    // reach their limit would fail.
    node.engineMoves = [{ move: 'h2e2', score: null }]
    expect(isAlreadyAnalyzed(node, optionsWith(limits), 16)).toBe(skipped)
  })
})

describe('a thorough run', () => {
  const five = ['h2e2', 'b2e2', 'b0c2', 'h0g2', 'c3c4'].map((move) => row(move))
  // The columns are the name, list depth, cut short or not, candidates, legal move count and the
  // expected verdict. The goal is depth 16 with 5 moves, so two candidates suffice only when a
  // rejected one ends the list or when the legal moves are 2 or unknown.
  it.each<[string, number, boolean, object[], number | null, boolean]>([
    ['deep and complete', 16, false, five, 44, true],
    ['too shallow', 14, false, five, 44, false],
    ['cut short', 14, true, five, 44, true],
    ['too few candidates', 16, false, five.slice(0, 2), 44, false],
    ['ended by a rejected one', 16, false, [five[0], row('a0a1', false)], 44, true],
    ['all legal moves', 16, false, five.slice(0, 2), 2, true],
    ['legal moves unknown', 16, false, five.slice(0, 2), null, true],
    ['no candidates', 16, false, [], 44, false],
  ])('judges a list that is %s', (_, depth, truncated, candidates, legalMoves, complete) => {
    const node = new MoveTreeNode({ fen: START })
    Object.assign(node, {
      thoroughDepth: depth,
      thoroughTruncated: truncated,
      engineMoves: candidates,
    })
    const goal = { depth: 16, maxMoves: 5, countLegalMoves: () => legalMoves }
    expect(isAlreadyAnalyzed(node, optionsWith({}, 'thorough'), goal)).toBe(complete)
  })
})

describe('a result written to a position', () => {
  it('leaves a deeper score alone', () => {
    const node = new MoveTreeNode({ fen: START })
    node.scoreInfo = { depth: 20, score: { cp: 9 } }
    // The list is stored with its own depth of 12 while the score keeps depth 20, so the two
    // depths of a node may differ. Null is the answer when the score stays as it was.
    expect(storeThoroughCandidates(node, [row('h2e2'), row('a0a1', false)], 12)).toBeNull()
    expect(node).toMatchObject({ thoroughDepth: 12, scoreInfo: { depth: 20 } })
    expect(applyEngineInfo(node, { depth: 19, score: { cp: 1 }, pv: 'b0c2' })).toBeNull()
  })

  it('puts a new best move in front of a thorough list and keeps the rest', () => {
    const node = new MoveTreeNode({ fen: START })
    storeThoroughCandidates(node, [row('h2e2'), row('b0c2'), row('a0a1', false)], 12)
    const info = { depth: 18, score: { cp: 55 }, pv: 'b0c2 h9g7' }
    // b0c2 moves up from second place with its new score instead of appearing twice, and the
    // rejected a0a1 keeps its mark.
    applyEngineInfo(node, info, 'Elo', { recordEngineMove: true })
    expect(node.engineMoves).toMatchObject([
      { move: 'b0c2', score: { cp: 55 }, depth: 18 },
      { move: 'h2e2' },
      { move: 'a0a1', accepted: false },
    ])

    // Without a thorough depth the list counts as a quick one, so the next result replaces it
    // whole instead of being merged.
    node.thoroughDepth = null
    applyEngineInfo(node, { ...info, depth: 19 }, 'Elo', { recordEngineMove: true })
    expect(node.engineMoves).toEqual([{ move: 'b0c2', score: { cp: 55 } }])
  })
})

it('estimates the time left once three positions are done', () => {
  expect(estimateMinutesLeft([30_000, 30_000], 5)).toBeNull()
  // The mean of 30 s times 5 positions is 150 s, or 2.5 minutes, rounded up to 3. Two samples give
  // null above.
  expect(estimateMinutesLeft(pushDurationSample([30_000, 30_000], 30_000), 5)).toBe(3)
  expect(pushDurationSample([1, 2, 3], 4, 3)).toEqual([2, 3, 4])
  expect(pushDurationSample([1], Number.NaN)).toEqual([1])
})
