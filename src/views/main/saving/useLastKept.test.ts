// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import type { TreeChange } from '@/core/tree/treeSnapshot'
import { POINTER_KEY, TREE_KEY } from '@/services/boardTexts'
import { keepBoard } from '@/services/keptBoards'
import { openFirstBoard } from '../game/openFirstBoard'
import { useGameState } from '../game/useGameState'
import { describeBoard, writeSavedBoard } from './savedBoard'
import { useLastKept } from './useLastKept'

/**
 * Its pieces differ from START_FEN, so a board set up this way can be told from an untouched one.
 */
const ENDING = '4k4/9/9/9/9/9/9/9/4R4/3K5 w'

function clearStorage() {
  localStorage.clear()
  sessionStorage.clear()
}

/**
 * Every call makes a fresh state from what storage holds, so calling it again after store() plays
 * the part of the next visit.
 */
function openBoard() {
  const state = useGameState()
  const { boardBaseline } = openFirstBoard(state, { kind: 'nothing' })
  const lastKept = useLastKept(state, boardBaseline)
  return { ...state, ...lastKept, describe: () => describeBoard(null, null, lastKept) }
}
type Board = ReturnType<typeof openBoard>

/** As the device keeps it until the next visit. */
function store({ game, describe }: Board) {
  const tree = { ...game.serializeMoveTreeParts(), ...describe() }
  writeSavedBoard(game, tree, (texts) => keepBoard(texts, false))
}

// Each row gives the expected answer, a name and the change made after two moves. The answer is
// checked twice, as the baseline has to survive being stored.
it.each<[TreeChange, string, (board: Board) => unknown]>([
  ['moves', 'moves that were tried out', () => {}],
  ['same', 'another game', ({ game }) => game.newGame(ENDING)],
  ['notes', 'a note', ({ setMoveComment }) => setMoveComment('solid')],
  [
    'notes',
    'a position that was set up',
    ({ game, keepNothing }) => {
      // A new game becomes its own baseline, which would answer "same". keepNothing then sets the
      // baseline to NO_GAME, and the differing start position alone makes it "notes".
      game.newGame(ENDING)
      keepNothing()
    },
  ],
  [
    'same',
    'a position that was set up as it always begins',
    ({ game, keepNothing }) => {
      // This start position equals that of NO_GAME, so nothing differs even with that baseline.
      game.newGame()
      keepNothing()
    },
  ],
])('answers %s for %s, also at the next visit', (expected, _, change) => {
  clearStorage()
  const board = openBoard()
  for (const move of ['h2e2', 'h9g7']) board.game.makeMoveByString(move)
  change(board)
  expect(board.change.value).toBe(expected)
  store(board)
  expect(openBoard().change.value).toBe(expected)
})

it('finds the notes of a game that was stored with the wrong mark', () => {
  clearStorage()
  const game = new Xiangqi()
  game.makeMoveByString('h2e2')
  game.moveTree.comment = 'solid'
  const parts = { ...game.serializeMoveTreeParts(), boardEdited: true }
  localStorage.setItem(TREE_KEY, JSON.stringify(parts))
  // The pointer puts the reopened board on h2e2, so clearing the comment later affects the move
  // that carries it.
  localStorage.setItem(POINTER_KEY, game.serializeMoveTreePtr())
  const board = openBoard()
  expect(board.change.value).toBe('notes')
  // Whoever takes the work back leaves nothing that would be missed.
  board.setMoveComment('')
  // With the comment gone, the move h2e2 is still missing from the baseline.
  expect(board.change.value).toBe('moves')
})
