// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { useRecordIdentity } from '../record/useRecordIdentity'
import { keepBoard, POINTER_KEY, TREE_KEY } from '@/services/keptBoards'
import { openFirstBoard } from './openFirstBoard'
import { useEditBaseline } from './useEditBaseline'
import { useGameState } from './useGameState'

const ENDING = '4k4/9/9/9/9/9/9/9/4R4/3K5 w'

/**
 * Runs before a test's first openBoard only: a second one has to find what store left behind.
 */
function clearStorage() {
  localStorage.clear()
  sessionStorage.clear()
}

/**
 * Stands for one visit. The game has to be restored first, since the baseline comes from the marks
 * found with it, or else from a snapshot of the tree as it then stands.
 */
function openBoard() {
  const state = useGameState()
  const first = openFirstBoard(state, { kind: 'nothing' })
  return { ...state, ...useEditBaseline(state, useRecordIdentity(), first) }
}
type Board = ReturnType<typeof openBoard>

/** As the device keeps it until the next visit. */
function store({ game, decorateBoardSnapshot }: Board) {
  const marks = decorateBoardSnapshot(game.serializeMoveTreeParts())
  keepBoard(
    { [TREE_KEY]: JSON.stringify(marks), [POINTER_KEY]: game.serializeMoveTreePtr() },
    false,
  )
}

it.each<[boolean, string, (board: Board) => unknown]>([
  [false, 'moves that were tried out', () => {}],
  [true, 'a note', ({ setMoveComment }) => setMoveComment('solid')],
  [
    true,
    'a position that was set up',
    ({ game, captureEditBaseline }) => {
      game.newGame(ENDING)
      // The capture makes the new position its own baseline, so comparing trees finds nothing;
      // only this flag lets hasEdits answer true.
      captureEditBaseline({ edited: true })
    },
  ],
])('answers %s for %s, also at the next visit', (isWork, _, change) => {
  clearStorage()
  const board = openBoard()
  for (const move of ['h2e2', 'h9g7']) board.game.makeMoveByString(move)
  change(board)
  expect(board.hasEdits()).toBe(isWork)
  store(board)

  const next = openBoard()
  // For the note, this rests on the stored boardBaseline: a fresh snapshot of the restored tree
  // would already contain the note and show no difference.
  expect(next.hasEdits()).toBe(isWork)
  // Whoever takes the work back leaves nothing that would be missed.
  next.setMoveComment('')
  // Only the row that set up ENDING still has a board beginning with 4k4. Its boardEdited mark
  // outlasts the note, while the other two rows are back to bare moves.
  expect(next.hasEdits()).toBe(next.game.getFen().startsWith('4k4'))
})

it('finds the notes of a game that was stored with the wrong mark', () => {
  clearStorage()
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  game.moveTree.comment = 'solid'
  // If this mark survived the restoring, hasEdits would stay true after the note is emptied, and
  // the last expectation would fail.
  const parts = { ...game.serializeMoveTreeParts(), boardEdited: true }
  localStorage.setItem(TREE_KEY, JSON.stringify(parts))
  localStorage.setItem(POINTER_KEY, game.serializeMoveTreePtr())
  const board = openBoard()
  expect(board.hasEdits()).toBe(true)
  board.setMoveComment('')
  expect(board.hasEdits()).toBe(false)
})
