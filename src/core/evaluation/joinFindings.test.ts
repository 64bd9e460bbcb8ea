/*
 * Joins pairs of analyses of one position and checks which survives, as well as the answer, which
 * is true just when the node's own depth gives way.
 */
import { expect, it } from 'vitest'
import { MoveTreeNode } from '../tree/moveTreeNode'
import { joinFindings } from './joinFindings'

/**
 * One depth also serves as both scores, so the score and the moves can be traced to the same
 * analysis.
 */
function analysed(depth: number, thoroughDepth: number | null): MoveTreeNode {
  const scoreInfo = { depth, score: { cp: depth } }
  const engineMoves = [{ move: 'h2e2', score: { cp: depth } }]
  return Object.assign(new MoveTreeNode(), { scoreInfo, engineMoves, thoroughDepth })
}

it.each([
  ['a deeper look', analysed(9, null), analysed(12, null), 12],
  ['a look as deep', analysed(9, null), analysed(9, null), 9],
  ['a thorough analysis', analysed(20, null), analysed(8, 8), 8],
  ['a deeper look after a thorough analysis', analysed(8, 8), analysed(20, null), 8],
])('knows what %s elsewhere is worth', (_, node, elsewhere, kept) => {
  // Read before the join, which overwrites the node's depth.
  const isNew = kept !== node.scoreInfo?.depth
  expect(joinFindings(node, elsewhere)).toBe(isNew)
  expect([node.scoreInfo?.depth, node.engineMoves?.[0].score?.cp]).toEqual([kept, kept])
})
