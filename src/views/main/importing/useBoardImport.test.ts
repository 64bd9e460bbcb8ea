// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { effectScope, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { useBoardImport } from './useBoardImport'

vi.mock('vant')
vi.mock('vue-router')
// The book's sheet belongs to a component, which this test does without.
vi.mock('./useBookSession', () => ({ useBookSession: () => ({}) }))

/** Its bytes come when the test lets them. */
function slowFile(name: string, text: string) {
  let arrive = () => {}
  const file = new File([text], name)
  const bytes = new Promise<void>((resolve) => (arrive = resolve))
  file.arrayBuffer = () => bytes.then(() => new Blob([text]).arrayBuffer())
  return { file, arrive }
}

type Imports = ReturnType<typeof useBoardImport>

test.each([
  ['a file', (to: Imports, text: string) => to.onImportDialogFiles([new File([text], 'new.pgn')])],
  ['a text', (to: Imports, text: string) => to.onImportDialogText(text)],
])('a file that is read late leaves the board to %s that came after it', async (_, bring) => {
  setActivePinia(createPinia())
  const openImportedGame = vi.fn()
  const scope = effectScope()
  const imports = scope.run(() =>
    useBoardImport({
      runReplacingBoard: async (_kind, run) => run(),
      openImportedGame,
      loadFen: () => true,
      confirmReplaceBoard: async () => null,
      startEdit: () => {},
      setEditDraft: () => {},
      setBoardFlip: () => {},
      reading: { readingCtx: ref(null), enterLocalReading: () => {}, leaveLocalReading: () => {} },
    }),
  )
  if (!imports) throw new Error('The scope ended')
  const older = slowFile('older.pgn', '[Red "Older"]\n\n1. 炮二平五 炮8平5')
  const reading = imports.onImportDialogFiles([older.file])
  await bring(imports, '[Red "Newer"]\n\n1. 炮二平五 马8进7')
  older.arrive()
  await reading
  expect(openImportedGame.mock.calls.map(([, about]) => about.red_player)).toEqual(['Newer'])
  scope.stop()
})
