// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useBoardGuardStore } from '@/stores/boardGuard'
import { useEditBaseline } from './game/useEditBaseline'
import { useBoardReplacement } from './game/useBoardReplacement'
import { type GameState, useGameState } from './game/useGameState'
import { useRecordIdentity } from './record/useRecordIdentity'
import { useBoardGuard } from './useBoardGuard'

/**
 * Four plies take a piece of each side out and back, so the position recurs after every four and
 * play can cycle the list to any length.
 */
const SHUFFLE = ['h2e2', 'h7e7', 'e2h2', 'e7h7']

let state: GameState
let newGame: () => Promise<void>

beforeEach(() => {
  setActivePinia(createPinia())
  // useBoardGuard registers its clean-up with onScopeDispose, which needs an active effect scope.
  // A test has no component to supply one.
  effectScope().run(openBoard)
})

function openBoard() {
  state = useGameState()
  const { captureEditBaseline, hasEdits } = useEditBaseline(state, useRecordIdentity(), {
    boardEdited: false,
  })
  const replacement = useBoardReplacement({
    state,
    live: { clearThinking: () => {} },
    loop: { clearExhaustedFens: () => {} },
    captureEditBaseline,
    saveGameState: () => {},
    saveOpenedGame: () => {},
    resetCloudRecord: () => {},
    clearUrlFen: () => {},
  })
  const { runReplacingBoard } = useBoardGuard({
    state,
    willReplace: () => false,
    hasEdits,
    // With this false, edits and the number of moves alone decide whether the guard asks.
    isSaved: () => false,
    applyDeserializedTree: replacement.applyDeserializedTree,
    captureEditBaseline,
    clearTheWay: () => {},
  })
  newGame = () => runReplacingBoard('newGame', replacement.newGame)
}

function play(count: number) {
  for (let ply = 0; ply < count; ply++) state.game.makeMoveByString(SHUFFLE[ply % SHUFFLE.length])
}

it('replaces a short game without a question', async () => {
  // One ply below the threshold: the tree has ten nodes with its root, which count as nine moves.
  play(9)
  await newGame()
  expect(state.movePairList.value).toEqual([])
})

it.each([
  ['a longer game', () => play(10)],
  ['a note', () => (play(1), state.setMoveComment('good'))],
])('asks before it replaces %s, and brings it back', async (_, work) => {
  const guard = useBoardGuardStore()
  work()
  // Move and note are joined into one string, so the last comparison also notices a note that
  // didn't come back.
  const moves = state.movePairList.value.map(({ move, comment }) => move + comment)

  const cancelled = newGame()
  // newGame is still waiting for this answer. Awaiting its promise first would hang the test.
  guard.answer('cancel')
  await cancelled
  expect(state.movePairList.value).toHaveLength(moves.length)

  const replaced = newGame()
  guard.answer('discard')
  await replaced
  expect(state.movePairList.value).toEqual([])

  guard.runUndo()
  expect(state.movePairList.value.map(({ move, comment }) => move + comment)).toEqual(moves)
})

it('withdraws the offer to undo after a while', () => {
  vi.useFakeTimers()
  const guard = useBoardGuardStore()
  guard.offerUndo('New game started', () => {})
  // The clock is faked before the offer is made, so its timer runs on that clock and six seconds
  // pass at once.
  vi.advanceTimersByTime(6000)
  expect(guard.undo).toBeNull()
  vi.useRealTimers()
})
