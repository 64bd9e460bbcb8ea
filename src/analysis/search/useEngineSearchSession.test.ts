// @vitest-environment happy-dom
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useEngineStore } from '@/engine/engineStore'
import { useSettingsStore } from '@/stores/settings'
import { standInForEngine } from '../../../tests/support/standInEngine'
import { useEngineSearchSession } from './useEngineSearchSession'

// With `spy` the modules keep their real code until a test replaces a function.
vi.mock('@/engine/builds/createEngineWorker', { spy: true })
vi.mock('@/engine/files/engineAssets', { spy: true })

const FEN = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

let pinia: ReturnType<typeof createPinia>
let engine: ReturnType<typeof standInForEngine>
let store: ReturnType<typeof useEngineStore>

beforeEach(async () => {
  vi.useFakeTimers()
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  pinia = createPinia()
  setActivePinia(pinia)
  // Differs from the line counts that the tests ask for, so that giving the setting back can be
  // seen.
  useSettingsStore().engineSettings.MultiPV = 4
  engine = standInForEngine()
  store = useEngineStore()
  store.initEngine()
  // Advancing by 0 runs what is already due and lets waiting promises settle, without moving the
  // clock.
  await vi.advanceTimersByTimeAsync(0)
  await engine.answer()
  // Takes away the commands of the start, so that each test sees only its own.
  commands()
})

afterEach(() => {
  // The store goes first, while the fake timers and mocks that it may still use are in place.
  disposePinia(pinia)
  localStorage.clear()
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Begins at once, since `run` answers an empty list in a session that isn't active.
 */
function openSession() {
  const onCandidate = vi.fn()
  const session = useEngineSearchSession({ owner: 'study', onCandidate })
  session.begin()
  return { ...session, onCandidate }
}

const commands = () => engine.latest().takeCommands()
const settle = () => vi.advanceTimersByTimeAsync(0)

it('answers the newest row of each line and what each depth said', async () => {
  const session = openSession()
  // A `movetime` of 0 means no limit and must not appear in the `go` command.
  const search = session.run({ fen: FEN, depth: 13, movetime: 0, multiPv: 2 })
  await settle()
  expect(commands()).toEqual([
    'setoption name MultiPV value 2',
    `position fen ${FEN}`,
    'go depth 13',
  ])
  await engine.say(
    'info depth 12 multipv 2 score cp 9 pv b2e2',
    'info depth 12 multipv 1 score cp 10 pv h2e2',
    'info depth 13 multipv 1 score cp 20 pv c3c4 c6c5',
    'info depth 12 multipv 2 score cp 8 pv g3g4',
    'bestmove c3c4',
  )

  const rows = await search
  const moves = (list: readonly { move: string }[]) => list.map(({ move }) => move)
  expect(moves(rows)).toEqual(['c3c4', 'g3g4'])
  expect(rows.iterations?.map((each) => [each.depth, ...moves(each.rows)])).toEqual([
    [12, 'h2e2', 'b2e2'],
    [13, 'c3c4'],
  ])
  // Rows of the second line are kept but not reported.
  expect(moves(session.onCandidate.mock.calls.flat())).toEqual(['h2e2', 'c3c4'])

  session.end()
  // The search had set 2; ending the session brings back the 4 of the settings and lets go of the
  // engine.
  expect(commands()).toEqual(['setoption name MultiPV value 4'])
  expect(store.owner).toBeNull()
})

// Four ways to lose a search halfway. In each one the promise must still settle, with an empty
// list, or the caller would wait forever.
it.each([
  ['it is cancelled', (session: ReturnType<typeof openSession>) => session.cancel()],
  ['it ends', (session: ReturnType<typeof openSession>) => session.end()],
  ['another search begins', (session: ReturnType<typeof openSession>) => void session.begin()],
  ['the worker dies', () => store.engine?.restartWorker()],
])('has no result when %s', async (_, interrupt) => {
  const session = openSession()
  const search = session.run({ fen: FEN, depth: 13 })
  await settle()
  // Gives the search a row first, so an empty answer shows that rows already gathered are dropped.
  await engine.say('info depth 12 score cp 10 pv h2e2')
  interrupt(session)
  // The engine's answer comes too late and must not revive the search.
  engine.latest().say('bestmove h2e2')
  expect(await search).toEqual([])
})

it('leaves the engine to whoever claimed it meanwhile', async () => {
  const session = openSession()
  // The owner is now another, so `run` stops before it sends anything, and neither `cancel` nor
  // `end` may touch the engine. Restoring MultiPV here would upset the new owner's search.
  store.claim('review')
  // Discards whatever the change of owner itself has sent.
  commands()
  expect(await session.run({ fen: FEN, depth: 13 })).toEqual([])
  session.cancel()
  session.end()
  expect(commands()).toEqual([])
  expect(store.owner).toBe('review')
})
