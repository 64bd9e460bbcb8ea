/*
 * Sends analysis through `encodeAnalysisCache`, JSON and `applyAnalysisCache`, and compares what
 * the tree holds before and after. `treeOf` builds the trees, `reload` makes the round trip onto a
 * tree read anew from its text, and `analysisOf` flattens a tree for comparison. The later tests
 * apply caches that don't fit: one bad row must leave the whole tree as it was, while bad evidence
 * or a bad piece move costs only its own entry.
 */
import { describe, expect, it } from 'vitest'
import { fenMovePiece } from '@/core/kestrune/position/position'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { walkPreOrder } from '@/core/tree/treeWalk'
import {
  applyAnalysisCache,
  encodeAnalysisCache,
  fnv1aHex,
  type AnalysisCache,
} from './analysisCache'
import { decodeScore, encodeScore } from './cacheRows'
import type { EngineScore } from './score'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

/** Plays lines from the start position; moves that several lines share become one node. */
function treeOf(...lines: string[]): MoveTreeNode {
  const root = new MoveTreeNode({ fen: START })
  for (const line of lines) playLine(root, line)
  return root
}

function playLine(root: MoveTreeNode, line: string): MoveTreeNode {
  let node = root
  // An empty line splits into one empty string, which must not become a move.
  for (const move of line.split(' ').filter(Boolean)) {
    node = node.getChildByUciMove(move) ?? node.addChild(new MoveTreeNode({ move }, node))
  }
  return node
}

/** The analysis by line, so that trees with another order of children compare. */
function analysisOf(root: MoveTreeNode): Record<string, unknown> {
  const known: Record<string, unknown> = {}
  for (const node of walkPreOrder(root)) {
    const line: string[] = []
    for (let at: MoveTreeNode | null = node; at?.move; at = at.parent) line.unshift(at.move)
    // `toEqual` tells null from undefined, so the optional fields settle on null.
    known[line.join(' ')] = {
      scoreInfo: node.scoreInfo,
      engineMoves: node.engineMoves,
      thoroughDepth: node.thoroughDepth ?? null,
      thoroughTruncated: node.thoroughTruncated ?? false,
      evidence: node.specialMoveEvidence ?? null,
      pieceBest: node.pieceBest ?? null,
      params: node.analysisParams ?? null,
    }
  }
  return known
}

/** Through the stored text and back, as a record travels. */
function reload(root: MoveTreeNode): MoveTreeNode {
  const text = root.serialize()
  const cache: unknown = JSON.parse(JSON.stringify(encodeAnalysisCache(root, text)))
  const restored = MoveTreeNode.deserialize(text)
  expect(applyAnalysisCache(restored, cache, text)).toBe(true)
  return restored
}

function score(node: MoveTreeNode, cp: number, depth = 20): void {
  // A row stores wins and draws, but neither losses nor the win percentage, so these must follow
  // from them: cp 40 gives 540, 300 and 160, and 54 + 30 / 2 = 69 percent.
  const wdl: [number, number, number] = [500 + cp, 300, 200 - cp]
  node.scoreInfo = { depth, score: { cp }, scoreType: 'Elo', wdl, winPercent: 65 + cp / 10 }
}

describe('analysis beside a stored game', () => {
  it('returns to its own moves when the main line is not the first child', () => {
    const root = treeOf(
      'a0a1 a9a8',
      'h2e2 h9g7 h0g2',
      'h2e2 b9c7 a0a1',
      'h2e2 b9c7 h0g2 h9g7',
      'b2e2 h9g7',
    )
    // Makes `h2e2 b9c7 h0g2 h9g7` the main line, though none of its first three moves is a first
    // child. The text writes it first, so numbering by child order would give scores to the wrong
    // nodes.
    root.defaultIndex = 1
    root.next[1].defaultIndex = 1
    root.next[1].next[1].defaultIndex = 1
    let cp = 0
    // A different score for each node lets any mix-up show.
    for (const node of walkPreOrder(root)) score(node, ++cp)
    // A node without a score leaves a gap in the numbering.
    root.next[0].scoreInfo = null

    const restored = reload(root)
    expect(restored.next[0].move).toBe('h2e2')
    expect(analysisOf(restored)).toEqual(analysisOf(root))
  })

  it('keeps whole candidate lists, evidence and limits', () => {
    const root = treeOf('h2e2 h9g7', 'b0c2')
    score(root, 40)
    root.engineMoves = [
      { move: 'h2e2', score: { cp: 35 }, accepted: true, winPercent: 54.35 },
      ...['b0c2', 'h0g2', 'c3c4', 'g3g4', 'b2e2', 'a0a1'].map((move, index) => ({
        move,
        score: index === 5 ? { mate: -3 } : { cp: 20 - index },
        accepted: index < 5,
        ...(index === 1 && { winPercent: 100 / 3, bound: true }),
      })),
    ]
    root.thoroughDepth = 14
    root.thoroughTruncated = true
    // Stored as `1.5|16|0`: zero is a valid limit.
    root.analysisParams = { movetime: 1.5, depth: 16, nodes: 0 }
    const line = ['h9g7', 'h0g2']
    const brilliant = {
      reply: 'h9g7',
      piece: 'n' as const,
      loss: 4,
      acceptedWin: 61.5,
      acceptedMate: null,
      depth: 15,
      line,
      regains: false,
    }
    const great = { shallowDepth: 6, shallowGap: -3.5, confirmDepth: 18, confirmGap: 16 }
    // The evidence is written only if `fen` equals its node's own position.
    root.specialMoveEvidence = {
      fen: START,
      moves: { h2e2: { brilliant, great }, b0c2: { great } },
    }
    // The nodes are root 0, `h2e2` 1, `h9g7` 2 and `b0c2` 3, so this becomes
    // `1:h2d2:31996;3:b0a2:`, with nothing after the last colon for the missing score. Each move
    // must start from the same square as its node's move.
    root.next[0].pieceBest = { move: 'h2d2', score: { mate: 4 } }
    root.next[1].pieceBest = { move: 'b0a2', score: null }

    // One row, as the root alone has a score. Mate in -3 becomes -(32000 - 3), and the candidate
    // that was not accepted gets `!`. The last field has a slot for each candidate, empty without
    // a percentage and with `?` for a bound.
    expect(encodeAnalysisCache(root, '')?.rows).toBe(
      '0|20|40|540|300|~h2e2:35,b0c2:20,h0g2:19,c3c4:18,g3g4:17,b2e2:16,!a0a1:-31997|14|54.35,,33.333333333333336?,,,,',
    )
    expect(analysisOf(reload(root))).toEqual(analysisOf(root))
  })

  it('leaves out a candidate that could not be read back', () => {
    const root = treeOf()
    root.scoreInfo = { depth: 9, score: { cp: 12 } }
    // The first contains the separators of the rows, and the second moves a black piece on red's
    // turn. The third had no score and comes back with the node's.
    root.engineMoves = ['x;y|z', 'h9g7', 'h2e2'].map((move) => ({ move, score: null }))
    expect(reload(root).engineMoves).toEqual([{ move: 'h2e2', score: { cp: 12 } }])
  })

  it('has nothing to write without a score', () => {
    expect(encodeAnalysisCache(treeOf('h2e2'), '')).toBeNull()
  })
})

describe('a cache from outside', () => {
  const text = treeOf('h2e2 h9g7').serialize()
  // Fits the text as it stands, so in each case below the change alone causes the refusal.
  const cache = {
    v: 1,
    h: fnv1aHex(text),
    eng: '',
    rows: '0|9|30|500|300|h2e2;1|9|-30|500|300|h9g7',
  }
  // The good row comes first: if rows were applied before all were checked, it would show on the
  // root.
  const row = (fields: string) => ({ rows: `0|9|30|500|300|h2e2;${fields}` })

  // The tree has nodes 0 to 2, so there is no 3. At node 1 black is to move, which makes `h0g2`
  // the opponent's.
  it.each<[string, Partial<AnalysisCache> | Record<string, unknown>]>([
    ['another version', { v: 2 }],
    ['another text', { h: fnv1aHex(`${text} `) }],
    ['no rows', { rows: '' }],
    ['rows that are no text', { rows: [1] }],
    ['a short row', row('1|9|30|500')],
    ['an empty field', row('1||30|500|300')],
    ['a step back', row('-1|9|30|500|300')],
    ['half a step', row('0.5|9|30|500|300')],
    ['a node that is not there', row('3|9|30|500|300')],
    ['an infinite depth', row('1|Infinity|30|500|300')],
    ['shares below none', row('1|9|30|500|-2')],
    ['a candidate from an empty square', row('1|9|30|500|300|e5e6')],
    ["a candidate with the opponent's piece", row('1|9|30|500|300|h9g7,h0g2:3')],
    ['a candidate that is no move', row('1|9|30|500|300|__proto__')],
    ['a list depth that is none', row('1|9|30|500|300|*h9g7|deep')],
    ['a win percentage that is none', row('1|9|30|500|300|*h9g7||101')],
  ])('changes nothing with %s', (_, change) => {
    const root = MoveTreeNode.deserialize(text)
    // Analysis that is already there must survive a refusal.
    score(root.next[0], 7)
    const before = analysisOf(root)
    expect(applyAnalysisCache(root, { ...cache, ...change }, text)).toBe(false)
    expect(analysisOf(root)).toEqual(before)
  })

  it('loses only the evidence that does not hold', () => {
    // The confirming pair may be missing as a whole, but not by half, as under `h2c2`.
    const great = { shallowDepth: 6, shallowGap: 10 }
    const after = fenMovePiece(START, 'h2e2')
    const line = ['h9g7', 'h0g2']
    const brilliant = {
      reply: 'h9g7',
      piece: 'n',
      loss: 4,
      acceptedWin: 60,
      depth: 15,
      line,
      regains: true,
    }
    // `h2d2` loses its good part with the bad one, whose line moves the knight from h9 twice. `k`
    // is no piece to sacrifice, `h2i3` is no legal move, and `extra` is simply not copied.
    const moves = {
      h2e2: { brilliant },
      h2d2: { brilliant: { ...brilliant, line: ['h9g7', 'h9g7'] }, great },
      h2f2: { brilliant: { ...brilliant, piece: 'k' } },
      h2c2: { great: { ...great, confirmDepth: 18 } },
      h2i3: { great },
      b0c2: { great, extra: 1 },
    }
    // The second entry names the position before node 1's move, not after it; the third names a
    // node that isn't there.
    const entries = [
      { i: 0, fen: START, moves },
      { i: 1, fen: START, moves: { h9g7: { great } } },
      { i: 9, fen: after, moves: { h9g7: { great } } },
      null,
    ]
    // Only the first entry holds. The others fail on a different starting square, a score that is
    // no number, the root, a move the knight can't make, a missing node and a missing colon. Those
    // for node 1 come after the good one, so accepting them would overwrite it.
    const pieceBest = '1:h2d2:30;1:b2e2:1;2:h9i7:x;0:h2e2:1;2:h9h1:;7:h2e2:1;1:h2h3'
    const root = MoveTreeNode.deserialize(text)
    // `1|2` lacks the third limit. That costs the limits alone, and the cache still applies.
    const whole = { ...cache, review: { v: 1, entries }, pieceBest, p: '1|2' }
    expect(applyAnalysisCache(root, whole, text)).toBe(true)
    expect(root.specialMoveEvidence).toEqual({
      fen: START,
      moves: { h2e2: { brilliant: { ...brilliant, acceptedMate: null } }, b0c2: { great } },
    })
    expect(root.next[0]).toMatchObject({
      specialMoveEvidence: null,
      pieceBest: { move: 'h2d2', score: { cp: 30 } },
    })
    expect(root.next[0].next[0].pieceBest).toBeUndefined()
    expect(root.analysisParams).toBeUndefined()
  })
})

// Mate in n is 32,000 - n, negated for a negative mate, while 29,999 is still read as centipawns.
it.each<[EngineScore, number]>([
  [{ cp: -35 }, -35],
  [{ mate: 3 }, 31_997],
  [{ mate: -3 }, -31_997],
  [{ mate: 0 }, 32_000],
  [{ cp: 29_999 }, 29_999],
])('writes the score %j as %d', (engineScore, code) => {
  expect(encodeScore(engineScore)).toBe(code)
  expect(decodeScore(code)).toEqual(engineScore)
})

it('hashes the low byte of every character before the high one', () => {
  // 红 is U+7EA2 and goes in as a2, 7e. The zero high byte of `a` is hashed too, and the emoji
  // counts as two units.
  expect(fnv1aHex('红a😀')).toBe('c27d806b')
})
