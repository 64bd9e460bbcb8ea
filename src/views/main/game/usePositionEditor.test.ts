// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { effectScope, ref } from 'vue'
import { useGameState } from './useGameState'
import { usePositionEditor } from './usePositionEditor'

test.each([
  ['cancelled', true],
  ['done', false],
])('a board that was turned while a position was set up: %s', async (_end, isCancelled) => {
  const state = useGameState()
  state.setBoardView({ flipBoard: true })
  const scope = effectScope()
  const editor = scope.run(() =>
    usePositionEditor({
      state,
      editDraftFen: ref(null),
      loop: { setEngineIdle: () => {} },
      showOnBoard: () => {},
      runReplacingBoard: async (_kind, run) => run(),
      applyEditedPosition: () => {},
      setBoardFlip: state.setBoardView,
    }),
  )
  editor?.startEdit()
  state.setBoardView({ flipBoard: false, flipHorizontal: true })
  if (isCancelled) editor?.cancelEdit()
  else await editor?.finishEdit()
  expect([state.flipBoard.value, state.flipHorizontal.value]).toEqual([isCancelled, !isCancelled])
  scope.stop()
})
