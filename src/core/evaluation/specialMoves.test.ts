/*
 * Checks how sacrifices are found and how search answers become brilliant and great verdicts, with
 * canned engine rows in place of an engine. A review case builds a small tree from a fen and
 * candidates, collects findings, merges them into the position and then classifies from the root.
 * That order matters, because classification reads the merged evidence. Findings and verdicts are
 * compared separately, since evidence can exist and still earn no verdict.
 */
import { describe, expect, it } from 'vitest'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { SearchRequest, SearchRow } from './candidateSearch'
import { classifyMoveTree } from './classifyMoveTree'
import type { EngineMove } from './engineMoves'
import { reviewSpecialMoves } from './reviewSpecialMoves'
import { findSacrifice } from './sacrificeEvidence'
import { mergeSpecialEvidence } from './specialEvidence'

/** The rook can go to e5, where the pawn takes it and nobody takes back. */
const ROOK = '5k3/9/9/4p4/R8/9/9/9/9/3K5 w'

// Loss is the net cost of the exchange: a rook counts 9, so taking a knight worth 4 first leaves
// 5. The protected cannon costs 4, wins back a pawn for 1 and just reaches the least loss of 3.
// The lost piece needn't be the one that moved: e1a1 takes the guard from e5. One that already
// hung before doesn't count.
it.each([
  ['a rook for nothing', ROOK, 'a5e5', { square: 'e5', piece: 'r', loss: 9, replies: ['e6e5'] }],
  ['a rook for a knight', ROOK.replace('R8', 'R3n4'), 'a5e5', { loss: 5 }],
  ['a rook for a rook', ROOK.replace('R8', 'R3r4'), 'a5e5', null],
  ['a protected cannon for a pawn', '5k3/9/9/4p4/C8/9/9/9/9/3KR4 w', 'a5e5', { loss: 3 }],
  ['a cannon that hung before', ROOK.replace('R8', '4C4'), 'd0d1', null],
  [
    'a cannon that the move uncovers',
    '5k3/4r4/9/9/4C4/9/9/9/4R4/3K5 w',
    'e1a1',
    { square: 'e5', loss: 4 },
  ],
  ['a knight behind a king in check', '9/3Rk1n2/9/9/9/9/9/9/9/3K5 b', 'e8e9', null],
  ['a safe move', ROOK, 'a5a4', null],
  ['no move', ROOK, 'a5', null],
])('%s counts as a sacrifice or not', (_, position, move, expected) => {
  const sacrifice = findSacrifice(position, move)
  if (expected) expect(sacrifice).toMatchObject(expected)
  else expect(sacrifice).toBeNull()
})

const row = (move: string, winPercent: number): EngineMove => ({
  move,
  score: { cp: Math.round(winPercent) },
  winPercent,
  depth: 16,
  accepted: true,
})

function positionWith(fen: string, candidates: EngineMove[], ...played: string[]): MoveTreeNode {
  return analysed(new MoveTreeNode({ fen }), candidates, ...played)
}

/** Gives a position a thorough analysis, and plays moves from there. */
function analysed(
  position: MoveTreeNode,
  candidates: EngineMove[],
  ...played: string[]
): MoveTreeNode {
  position.engineMoves = candidates
  position.thoroughDepth = 16
  position.scoreInfo = { depth: 16, score: { cp: 0 }, winPercent: candidates[0].winPercent ?? 50 }
  for (const move of played) {
    const node = position.addChild(new MoveTreeNode({ move }, position))
    const win = candidates.find((candidate) => candidate.move === move)?.winPercent ?? 50
    // A node's score belongs to the side to move there, the opponent, so a candidate worth 59 is
    // stored as 41.
    node.scoreInfo = { depth: 16, score: { cp: 0 }, winPercent: 100 - win }
  }
  return position
}

async function review(
  position: MoveTreeNode,
  answer: (request: SearchRequest) => SearchRow[],
  cancelled = () => false,
) {
  const fen = position.getFen() ?? ''
  const requests: SearchRequest[] = []
  const findings = await reviewSpecialMoves({
    fen,
    moves: position.engineMoves ?? [],
    playedMoves: position.next.map(({ move }) => move),
    depth: 16,
    search: (request) => {
      requests.push(request)
      return answer(request)
    },
    cancelled,
    checkObviousness: true,
    clearHash: () => true,
  })
  mergeSpecialEvidence(position, fen, 'brilliant', findings.brilliant)
  mergeSpecialEvidence(position, fen, 'great', findings.great)
  classifyMoveTree(position.getRoot())
  return { findings, requests, reviews: position.next.map(({ specialReview }) => specialReview) }
}

describe('a brilliant move', () => {
  const candidates = [row('a5a4', 60), row('a5e5', 59)]
  // The score is that of the capturing side: -50 gives it 42.9 percent and leaves 57.1 to the
  // player who sacrificed.
  const reply = (cp: number, change: Partial<SearchRow> = {}) => [
    { move: 'e6e5', score: { cp }, depth: 16, pv: ['e6e5', 'd0d1', 'f9f8', 'd1d9'], ...change },
  ]

  it('is a sacrifice that holds against the capture', async () => {
    const { reviews, requests } = await review(positionWith(ROOK, candidates, 'a5e5'), () =>
      reply(-50),
    )
    expect(requests).toMatchObject([{ depth: 16, multiPv: 1, searchMoves: ['e6e5'] }])
    // The line ends at f9f8 because the king can't go from d1 to d9.
    expect(reviews).toEqual([
      {
        kind: 'brilliant',
        reason: 'sacrificeCompensation',
        forcedMate: false,
        piece: 'r',
        loss: 9,
        reply: 'e6e5',
        acceptedWin: 57.1,
        acceptedMate: null,
        regains: false,
        line: ['e6e5', 'd0d1', 'f9f8'],
      },
    ])
  })

  // The mate is negative for the side that captured, so it is mate in 4 for the other. Without a
  // variation the line holds just the capture.
  it('may lose its piece for good when the capture runs into mate', async () => {
    const { reviews } = await review(positionWith(ROOK, candidates, 'a5e5'), () =>
      reply(0, { score: { mate: -4 }, pv: null }),
    )
    expect(reviews).toMatchObject([{ reason: 'sacrificeMate', acceptedMate: 4, line: ['e6e5'] }])
  })

  // The rows break one condition each: 40 leaves 44.3, under the 45 to hold; a bound is no exact
  // score; depth 13 misses the least of 14; 61 against 59 exceeds the 1.5 allowed; and a plain
  // move that reaches 90 makes the sacrifice needless.
  it.each<[string, EngineMove[], SearchRow[]]>([
    ['leaves too little', candidates, reply(40)],
    ['was answered by a bound only', candidates, reply(-50, { bound: true })],
    ['was searched too shallowly', candidates, reply(-50, { depth: 13 })],
    ['is worse than a plain move', [row('a5a4', 61), row('a5e5', 59)], reply(-50)],
    ['is not needed', [row('a5a4', 90), row('a5e5', 89)], reply(-50)],
  ])('is none when it %s', async (_, moves, rows) => {
    const { findings, reviews } = await review(positionWith(ROOK, moves, 'a5e5'), () => rows)
    expect(findings.brilliant).toEqual({ a5e5: null })
    expect(reviews).toEqual([null])
  })

  it('is forgotten when the position text changes', async () => {
    const root = positionWith(ROOK, candidates, 'a5e5')
    await review(root, () => reply(-50))
    // Board and side to move stay the same; the longer text alone makes the stored evidence stale.
    root.fen = `${ROOK} - - 0 1`
    classifyMoveTree(root)
    expect(root.next[0].specialReview).toBeNull()
  })

  it('leaves no half of a cancelled review', async () => {
    const asked: SearchRequest[] = []
    const { findings } = await review(
      positionWith(ROOK, candidates, 'a5e5'),
      (request) => {
        asked.push(request)
        return reply(-50)
      },
      () => asked.length > 0,
    )
    // Null for a whole kind, unlike null for one move, makes the merge return early and leave the
    // position's evidence untouched.
    expect(findings).toEqual({ brilliant: null, great: null })
  })
})

describe('a great move', () => {
  const clear = [row('a5a4', 80), row('a5a6', 58)]
  // A lead of 16 reaches the critical gap of 15 but not 20, so it needs the deeper search; the
  // lead of 22 above doesn't.
  const close = [row('a5a4', 80), row('a5a6', 64)]
  // The shares come to 50 plus the gap against 50, so the gap is the lead in percentage points.
  const lines = (first: SearchRow['move'], gap: number, depth: number) => [
    { move: first, wdl: [500 + gap * 10, 0, 500 - gap * 10], depth, score: { cp: 0 } },
    { move: 'a5b5', wdl: [500, 0, 500], depth, score: { cp: 0 } },
  ]

  // Another first move, or a lead under 15, keeps a5a4 hidden at depth 6; a lead of 15 makes it
  // obvious. In the deeper search 17 confirms and 12 refutes, but a row that stopped at depth 17
  // instead of 18 is ignored.
  it.each<[string, EngineMove[], SearchRow[], SearchRow[], object | null]>([
    ['hidden from a glance', clear, lines('a5a6', 20, 6), [], { shallowDepth: 6, shallowGap: 20 }],
    ['obvious', clear, lines('a5a4', 15, 6), [], null],
    ['not far enough ahead', [row('a5a4', 80), row('a5a6', 66)], lines('a5a6', 20, 6), [], null],
    [
      'confirmed',
      close,
      lines('a5a4', 14.9, 6),
      lines('a5a4', 17, 18),
      { shallowDepth: 6, shallowGap: 14.9, confirmDepth: 18, confirmGap: 17 },
    ],
    ['refuted by a deeper look', close, lines('a5a4', 14.9, 6), lines('a5a4', 12, 18), null],
    [
      'left as it was by a search that ended early',
      close,
      lines('a5a4', 14.9, 6),
      lines('a5a4', 12, 17),
      { shallowDepth: 6, shallowGap: 14.9 },
    ],
  ])('is %s', async (_, moves, shallow, deep, expected) => {
    const root = positionWith(ROOK, moves, 'a5a4')
    const { findings, reviews } = await review(root, ({ depth }) => (depth === 6 ? shallow : deep))
    expect(findings.great).toEqual({ a5a4: expected })
    // The rook on a5 has 17 moves and the king on d0 has 2, which makes 19.
    expect(reviews).toEqual([
      expected && { kind: 'great', reason: 'onlyMoveGreat', legalMoveCount: 19 },
    ])
  })

  it('is none in a position that stood on the board before', async () => {
    let node = new MoveTreeNode({ fen: ROOK })
    // Both kings step out and back, so the position before a5a4 equals the root's.
    for (const move of ['d0d1', 'f9f8', 'd1d0', 'f8f9']) {
      node = node.addChild(new MoveTreeNode({ move }, node))
    }
    const { findings, reviews } = await review(analysed(node, clear, 'a5a4'), () =>
      lines('a5a6', 20, 6),
    )
    expect(findings.great).toMatchObject({ a5a4: { shallowGap: 20 } })
    expect(reviews).toEqual([null])
  })
})
