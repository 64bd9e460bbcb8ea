// @vitest-environment happy-dom
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useEngineStore } from '@/engine/engineStore'
import { useSettingsStore } from '@/stores/settings'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { standInForEngine } from '../../../tests/support/standInEngine'
import { studyCard } from '../../../tests/support/studyCard'
import { cardFromRecord } from './studyCard'
import { useStudyEngine } from './useStudyEngine'

// With spy the modules keep their real code, while their exports can be watched and replaced.
vi.mock('@/engine/builds/createEngineWorker', { spy: true })
vi.mock('@/engine/files/engineAssets', { spy: true })

const card = cardFromRecord(sampleRecord(studyCard()))
const unsolved = cardFromRecord(sampleRecord(studyCard({ wins: {} })))

let pinia: ReturnType<typeof createPinia>
let scope: ReturnType<typeof effectScope>
let engine: ReturnType<typeof standInForEngine>
let study: ReturnType<typeof useStudyEngine>

// The fake clock comes first, so that timers set during the start are under control. Advancing by
// 0 lets pending promises run before the engine's start is answered.
beforeEach(async () => {
  vi.useFakeTimers()
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  pinia = createPinia()
  setActivePinia(pinia)
  engine = standInForEngine()
  scope = effectScope()
  scope.run(() => {
    study = useStudyEngine()
  })
  study.startEngine()
  await vi.advanceTimersByTimeAsync(0)
  await engine.answer()
})

// The scope goes before the store, because its cancel still uses the engine session.
afterEach(() => {
  scope.stop()
  disposePinia(pinia)
  localStorage.clear()
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Picks the command that starts a search; whatever was sent besides it doesn't matter here.
 */
const lastSearch = () =>
  engine
    .latest()
    .takeCommands()
    .findLast((command) => command.startsWith('go'))

// An even score of 0 becomes 50 percent. Depth 9 is only progress; the result carries the depth of
// the last line, 16. Afterwards the engine must have no owner, or others could not have it.
test('a single move is searched to the depth of its card, and what it leaves is its mover’s', async () => {
  const evaluation = study.evaluateMove(card, 'c3c4')
  await vi.advanceTimersByTimeAsync(0)
  expect(lastSearch()).toContain('depth 16')
  await engine.say('info depth 9 score cp 0 pv c3c4')
  expect(study.evalProgress.value).toEqual({ move: 'c3c4', depth: 9 })
  await engine.say('info depth 16 score cp 0 pv c3c4', 'bestmove c3c4')
  expect(await evaluation).toMatchObject({ move: 'c3c4', depth: 16, winPercent: 50 })
  expect(useEngineStore().owner).toBeNull()
})

// All three settings are 0, so neither time nor nodes would end the search, and a depth must still
// be sent.
test('a search without any limit would never end', async () => {
  const { uiSettings } = useSettingsStore()
  Object.assign(uiSettings, { thoroughDepth: 0, thoroughMovetime: 0, thoroughNodes: 0 })
  void study.evaluateMove(unsolved, 'c3c4')
  await vi.advanceTimersByTimeAsync(0)
  expect(lastSearch()).toContain('depth 16')
})

// The first request is voided by cancel, so the late bestmove yields undefined. In the second,
// h2e2 is found before a search ends without a move. The result is null all the same: a list that
// broke off is not passed on as the card's good moves.
test('an analysis that is given up has no result, and one that breaks off is none', async () => {
  const givenUp = study.analyzeCard(unsolved)
  await vi.advanceTimersByTimeAsync(0)
  study.cancel()
  await engine.say('bestmove h2e2')
  expect(await givenUp).toBeUndefined()
  expect(useEngineStore().owner).toBeNull()

  const broken = study.analyzeCard(unsolved)
  await vi.advanceTimersByTimeAsync(0)
  await engine.say('info depth 16 score cp 30 pv h2e2', 'bestmove h2e2')
  await engine.say('bestmove (none)')
  expect(await broken).toBeNull()
})
