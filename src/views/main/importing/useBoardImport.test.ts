// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { effectScope, ref } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { useBoardImport } from './useBoardImport'

// Automatic mocks: toasts show nothing, and `useRouter` returns undefined, which does no harm as
// long as no test here pastes an address.
vi.mock('vant')
vi.mock('vue-router')
// The book's sheet belongs to a component, which this test does without.
vi.mock('./useBookSession', () => ({ useBookSession: () => ({}) }))

/** Its bytes come when the test lets them. */
function slowFile(name: string, text: string) {
  // The promise below runs its executor at once, so `arrive` is already the real resolver when it
  // is returned.
  let arrive = () => {}
  const file = new File([text], name)
  const bytes = new Promise<void>((resolve) => (arrive = resolve))
  file.arrayBuffer = () => bytes.then(() => new Blob([text]).arrayBuffer())
  return { file, arrive }
}

/** The imports of a screen, and the players of the games that they brought to the board. */
function openScreen() {
  // A fresh store for each screen, so that no state passes from one test to the next.
  setActivePinia(createPinia())
  const players: unknown[] = []
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const imports = scope.run(() =>
    useBoardImport({
      // Replaces the board at once, without asking, so that only the order of the imports decides
      // which game arrives.
      runReplacingBoard: async (_kind, run) => run(),
      // Keeps each arrival instead of the last one, so a game that should have been dropped shows
      // up in the list.
      openImportedGame: (_game, about) => players.push(about?.red_player),
      loadFen: () => true,
      confirmReplaceBoard: async () => null,
      startEdit: () => {},
      setEditDraft: () => {},
      setBoardFlip: () => {},
      reading: { readingCtx: ref(null), enterLocalReading: () => {}, leaveLocalReading: () => {} },
    }),
  )
  // `scope.run` may return undefined by its type, and this narrows it for the callers.
  if (!imports) throw new Error('The scope ended')
  return { imports, players }
}

const OLDER = '[Red "Older"]\n\n1. 炮二平五 炮8平5'
const NEWER = '[Red "Newer"]\n\n1. 炮二平五 马8进7'

type Imports = ReturnType<typeof useBoardImport>
const bringFile = (to: Imports, text: string) => to.onImportDialogFiles([new File([text], 'a.pgn')])
const bringText = (to: Imports, text: string) => to.onImportDialogText(text)

test.each([
  ['a file', bringFile],
  ['a text', bringText],
])('a file that is read late leaves the board to %s that came after it', async (_, bring) => {
  const { imports, players } = openScreen()
  const older = slowFile('older.pgn', OLDER)
  // Not awaited, since the file can't finish before `arrive`. The call takes its turn with
  // `imports.begin()` before it first waits, which makes it the older import.
  const reading = imports.onImportDialogFiles([older.file])
  await bring(imports, NEWER)
  older.arrive()
  await reading
  expect(players).toEqual(['Newer'])
})

test('of two texts that wait for their reader only the later one comes onto the board', async () => {
  const { imports, players } = openScreen()
  // Both calls begin in the order of the array before either has its reader, so the first is
  // outdated when the reader is there.
  await Promise.all([bringText(imports, OLDER), bringText(imports, NEWER)])
  expect(players).toEqual(['Newer'])
})
