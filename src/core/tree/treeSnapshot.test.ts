/*
 * Checks what `changeSince` and `holdsTree` answer for small trees. In the first table each case
 * changes a live tree after its snapshot was taken, and a removed, reordered or altered part has
 * to come out as 'notes'. The second table compares two separate trees that differ at most in the
 * comment on one move.
 */
import { expect, it } from 'vitest'
import { MoveTreeNode, plainToMoveTree } from './moveTreeNode'
import { changeSince, holdsTree, snapshotTree, type TreeChange } from './treeSnapshot'

/**
 * Adds the moves as one line, each below the one before, and returns the last node, so that a case
 * can comment on it.
 */
function play(node: MoveTreeNode, ...moves: string[]): MoveTreeNode {
  return moves.reduce((at, move) => at.addChild(new MoveTreeNode({ move }, at)), node)
}

it.each<[TreeChange, string, (root: MoveTreeNode) => unknown]>([
  ['same', 'nothing', () => {}],
  [
    'moves',
    'further moves and variations',
    (root) => [play(root.next[0].next[0], 'b0c2'), play(root, 'b2e2', 'b7e7')],
  ],
  ['notes', 'a changed comment', (root) => (root.next[0].comment = 'weak')],
  [
    'notes',
    'a comment on a further move',
    (root) => (play(root, 'b2e2', 'b7e7').comment = 'better'),
  ],
  ['notes', 'a removed move', (root) => (root.next[0].next = [])],
  ['notes', 'another order', (root) => (root.next = root.next.toReversed())],
  ['notes', 'another start position', (root) => (root.fen = root.fen.replace(' w', ' b'))],
])('answers %s for %s', (expected, _, change) => {
  const root = plainToMoveTree({ comment: '', next: [], defaultIndex: 0 })
  play(root, 'h2e2', 'h9g7')
  play(root, 'c3c4')
  const snapshot = snapshotTree(root)
  change(root)
  expect(changeSince(snapshot, root)).toBe(expected)
})

it.each([
  ['the same note', 'solid', true],
  ['another note', 'weak', false],
  ['no note', '', false],
])('a tree with %s about a move has all of another: %s', (_, note, holds) => {
  // `part` has 'solid' in each case; only the note in `whole` varies.
  const [part, whole] = ['solid', note].map((comment) => {
    const root = plainToMoveTree({ comment: '', next: [], defaultIndex: 0 })
    play(root, 'h2e2').comment = comment
    return root
  })
  expect(holdsTree(whole, part)).toBe(holds)
})
