// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { useBoardGuardStore } from '@/stores/boardGuard'
import { useGameState } from './useGameState'
import { useTreeEdits } from './useTreeEdits'

beforeEach(() => setActivePinia(createPinia()))

/** Three replies to the first move, the second of them with a note, and current. */
function openGame() {
  // Each reply is undone before the next, so all three become children of the first move, in this
  // order. Playing b9c7 once more enters the existing reply at place 1 instead of adding a fourth.
  const state = useGameState()
  const { game } = state
  game.makeMoveByString('h2e2')
  for (const reply of ['h9g7', 'b9c7', 'h7e7']) {
    game.makeMoveByString(reply)
    game.undoMove()
  }
  game.makeMoveByString('b9c7')
  game.moveTree.comment = 'What the whole book is about'
  // Reads the tree anew on every call, from its current root; trimming removes the space left
  // behind a move without a note.
  const replies = () =>
    game.moveTree
      .getRoot()
      .next[0].next.map(({ move, comment }) => [move, comment].join(' ').trim())
  return { game, replies, ...useTreeEdits(state) }
}

it('brings a deleted last move back with its note, to its place', async () => {
  const { game, replies, deleteMove } = openGame()
  const before = replies()
  // No moves follow this reply, so it is deleted without a question that the test would have to
  // answer.
  await deleteMove(game.moveTree.moveId, 'n2+3')
  expect(replies()).toEqual(['h9g7', 'h7e7'])
  useBoardGuardStore().runUndo()
  expect(replies()).toEqual(before)
  expect(game.moveTree.move).toBe('b9c7')
})

it('gives the note back to a move that was played again, and says nothing of moves without one', async () => {
  const { game, replies, deleteMove } = openGame()
  await deleteMove(game.moveTree.moveId, 'n2+3')
  game.gotoNode(game.moveTree.getRoot().next[0])
  game.makeMoveByString('b9c7')
  // The move is there again, so undo only fills in its empty note. It stays last, where playing it
  // anew put it, and doesn't return to place 1.
  useBoardGuardStore().runUndo()
  expect(replies()).toEqual(['h9g7', 'h7e7', 'b9c7 What the whole book is about'])

  game.gotoNode(game.moveTree.getRoot().next[0].next[0])
  await deleteMove(game.moveTree.moveId, 'n8+7')
  expect(useBoardGuardStore().undo).toBeNull()
})

it('brings a move back that another device has deleted while somebody writes about it', () => {
  const { game, replies, goOnAfter, writeNote } = openGame()
  const before = game.moveTree.getRoot()
  const { moveId } = game.moveTree
  // Reading the game back in builds new nodes, so `before` still holds the reply that is then
  // deleted from the new tree.
  game.deserialize(game.serializeMoveTree(), game.serializeMoveTreePtr())
  game.deleteMove(game.moveTree)
  goOnAfter(before)
  // The id is missing from the new tree, so the reply is rebuilt from `before` under the same id
  // and added last. The second note finds it there and only replaces the text.
  writeNote('What the whole book is about, and', moveId)
  writeNote('What the whole book is about, and more', moveId)
  expect(replies()).toEqual(['h9g7', 'h7e7', 'b9c7 What the whole book is about, and more'])
})
