/*
 * Checks the move count and cover that a record gets from its stored game. The games are built as
 * real trees and serialized, so the summary has to read the text that the tree writes.
 */
import { expect, it } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { summarizeRecord } from './recordSummary'

const MOVES = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'i0h0']

function contentOf(moves: string[]) {
  const root = new MoveTreeNode({ fen: START_FEN })
  let node = root
  for (const move of moves) {
    const parent = node
    node = parent.addChild(new MoveTreeNode({ move }, parent))
    // Each position gets a second move, so counting all moves would give 10 instead of 5.
    parent.addChild(new MoveTreeNode({ move: 'a0a1' }, parent))
  }
  // No real position, so a cover that reads "pointer" can only come from here.
  const ptr = { fen: 'pointer', move: '', flipBoard: false, flipHorizontal: false }
  return { v: 2, moveTree: root.serialize(), ptr, leafFen: node.getFen() }
}

it('counts the moves of the main line and shows the position at its end', () => {
  const content = contentOf(MOVES)
  expect(summarizeRecord({ content })).toMatchObject({
    move_count: MOVES.length,
    cover_fen: content.leafFen,
  })
})

it.each([
  [{ cover_fen: 'own' }, 'own'],
  [{ meta: { variant: 'jieqi' } }, 'pointer'],
])('covers %j with %j', (fields, cover) => {
  expect(summarizeRecord({ ...fields, content: contentOf([]) })).toMatchObject({ cover_fen: cover })
})

it('doesn’t play through what is no game', () => {
  // Eight million digits, four to a move, would be two million moves. Reading stops after 40,000
  // digits, which gives 10,000.
  const moveTree = `[DhtmlXQ_movelist]${'77477747'.repeat(1_000_000)}[/DhtmlXQ_movelist]`
  const record = summarizeRecord({ content: { ...contentOf([]), moveTree }, move_count: 0 })
  expect(record.move_count).toBe(10_000)
})

it('leaves a record without content as it is', () => {
  const record = { move_count: 7 }
  expect(summarizeRecord(record)).toBe(record)
})
