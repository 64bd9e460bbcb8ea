// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useAuthStore } from '@/stores/auth'
import { type GameState, useGameState } from './useGameState'
import { usePositionEditor } from './usePositionEditor'

const ENDING = '4k4/9/9/9/9/9/9/9/9/3K5 w'

beforeEach(() => setActivePinia(createPinia()))

/**
 * Resumes at once, as a newly opened page would, so whatever draft is still kept opens straight
 * away. An editor's scope is stopped only when its test ends, so the watchers of earlier editors
 * go on running beside a later one.
 */
function openEditor(state: GameState) {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const editDraftFen = ref<string | null>(null)
  const editor = scope.run(() =>
    usePositionEditor({
      state,
      editDraftFen,
      loop: { setEngineIdle: () => {} },
      showOnBoard: () => {},
      runReplacingBoard: async (_kind, run) => run(),
      applyEditedPosition: () => {},
      setBoardFlip: state.setBoardView,
    }),
  )
  if (!editor) throw new Error('No editor')
  editor.resumeEdit()
  return { ...editor, editDraftFen }
}

test.each([
  ['cancelled', true],
  ['done', false],
])('a board that was turned while a position was set up: %s', async (_end, isCancelled) => {
  const state = useGameState()
  state.setBoardView({ flipBoard: true })
  const editor = openEditor(state)
  editor.startEdit()
  state.setBoardView({ flipBoard: false, flipHorizontal: true })
  if (isCancelled) editor.cancelEdit()
  else await editor.finishEdit()
  // The turned view from before the edit comes back only on cancelling. Finishing here has no
  // draft, so the position equals the game's and the editor just closes, leaving the view as it
  // was turned meanwhile.
  expect([state.flipBoard.value, state.flipHorizontal.value]).toEqual([isCancelled, !isCancelled])
})

test('a position goes on being set up after the whole browser was ended, until it is given up', async () => {
  const state = useGameState()
  const first = openEditor(state)
  first.startEdit()
  first.setEditDraft(ENDING)
  state.setBoardView({ flipBoard: true })
  // The draft is kept by a watcher, which runs only after this tick; clearing the storage sooner
  // would test nothing.
  await nextTick()

  // Empties what belongs to the browser session, so the next editor has to find the draft
  // elsewhere.
  sessionStorage.clear()
  const next = openEditor(state)
  expect(next.editDraftFen.value).toBe(ENDING)
  next.cancelEdit()
  expect(state.flipBoard.value).toBe(false)
  // Cancelling sets the draft to null, and the watcher needs this tick to drop the kept one.
  await nextTick()

  sessionStorage.clear()
  expect(openEditor(state).showEdit.value).toBe(false)
})

test('a position that somebody sets up is shown to nobody else who signs in, and waits for them', async () => {
  const state = useGameState()
  const signIn = (id: string) =>
    useAuthStore().applyLoginResponse({ access_token: id, user: { id } })
  signIn('lin')
  const first = openEditor(state)
  first.startEdit()
  first.setEditDraft(ENDING)
  await nextTick()
  signIn('wei')
  // The watcher of the user's id now finds no draft for the new user and closes the open editor.
  // That also sets its draft to null, which mustn't wipe the first user's; the last line checks
  // this.
  await nextTick()
  expect(first.showEdit.value).toBe(false)
  expect(openEditor(state).showEdit.value).toBe(false)
  signIn('lin')
  expect(openEditor(state).editDraftFen.value).toBe(ENDING)
})
