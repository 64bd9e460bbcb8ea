// @vitest-environment happy-dom
import { effectScope, nextTick, ref, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { uciMoveToMoveCord } from '@/core/board/moves'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { studyCard } from '../../../tests/support/studyCard'
import type { CardEvaluation } from './cardUpdate'
import { cardFromRecord, type StudyCard } from './studyCard'
import { useCardPractice } from './useCardPractice'

// A message that is still shown would outlive the test's page.
vi.mock('vant')

/**
 * Made anew for each test by beforeEach. Stopping it ends the watchers and runs the flush that the
 * composable registers for its end.
 */
let scope: ReturnType<typeof effectScope>
let practice: ReturnType<typeof useCardPractice>
/**
 * Settles the request made last, since each call of evaluate puts a new function here. Null stands
 * for an engine without a result.
 */
let finishEvaluation: (winPercent: number | null) => Promise<void>
const index = ref(0)
const card = shallowRef<StudyCard | null>(null)
const report = vi.fn()
const persist = vi.fn()
const canEvaluate = vi.fn()
const setFen = vi.fn()

beforeEach(() => {
  vi.clearAllMocks()
  canEvaluate.mockReturnValue(true)
  index.value = 0
  card.value = cardFromRecord(sampleRecord({ id: 'first', ...studyCard() }))
  scope = effectScope()
  scope.run(() => {
    practice = useCardPractice({
      card,
      index,
      boardRef: ref({ setFen }),
      report,
      persist,
      canEvaluate,
      isBusy: () => false,
      cancel: vi.fn(),
      evaluate: (_, move) =>
        new Promise<CardEvaluation | null>((resolve) => {
          // Resolving alone is too early for an assertion: evaluateAnswer goes on in promise
          // callbacks. By the time setImmediate fires they have run, and the verdict is written.
          finishEvaluation = async (winPercent) => {
            resolve(winPercent === null ? null : { move, score: { cp: 1 }, winPercent })
            await new Promise(setImmediate)
          }
        }),
    })
  })
})
afterEach(() => scope.stop())

const play = (move: string) => practice.onMakeMove(...uciMoveToMoveCord(move))

// Neither move waits for the engine. The second is not accepted, but its win is already known, so
// it is wrong at once and not pending.
test.each([
  ['h2e2', true],
  ['b2e2', false],
])('the known move %s is judged at once, and only the first answer counts', (move, correct) => {
  play(move)
  expect(practice.answer.value).toMatchObject({ correct, finalized: true })
  // The answer is deleted while the first answer stays, which is what makes this a retry even
  // before another move is played.
  practice.retryCard()
  expect(practice.isRetry.value).toBe(true)
  play('h2e2')
  practice.retryCard()
  practice.revealAnswer()
  expect(report.mock.calls).toEqual([['first', correct]])
})

// For this card 56 is still good enough and 54 is not. With null the engine is still available, so
// the missing result is final and wrong, and there is nothing to persist.
test.each([
  ['loses little', 56, true],
  ['loses much', 54, false],
  ['could not be searched', null, false],
])('a move that %s gets its verdict from the engine', async (_, win, correct) => {
  play('c3c4')
  expect(practice.answer.value?.pending).toBe(true)
  expect(report).not.toHaveBeenCalled()
  await finishEvaluation(win)
  expect(practice.answer.value).toMatchObject({ correct, pending: false })
  expect(report.mock.calls).toEqual([['first', correct]])
  expect(persist).toHaveBeenCalledTimes(win === null ? 0 : 1)
})

// The index watcher runs synchronously, so the first card is reported before the second takes its
// place. Going back does the same to the second. The 60 that comes afterwards finds its ticket
// cancelled and changes nothing.
test('a card that is left before the verdict counts as wrong, whatever comes late', async () => {
  play('c3c4')
  index.value = 1
  card.value = cardFromRecord(sampleRecord({ id: 'second', ...studyCard() }))
  play('c3c4')
  const finishSecond = finishEvaluation
  index.value = 0
  await finishSecond(60)
  expect(report.mock.calls).toEqual([
    ['first', false],
    ['second', false],
  ])
  expect(persist).not.toHaveBeenCalled()
})

test('a screen that is left before the verdict tells of a wrong answer', () => {
  play('c3c4')
  scope.stop()
  expect(report.mock.calls).toEqual([['first', false]])
})

// An empty result while the engine is unavailable leaves the move pending and unreported, so it
// can be asked about again. The second request brings 60, which is then the first answer's only
// report.
test('without the engine a move waits until its verdict is asked for', async () => {
  canEvaluate.mockReturnValue(false)
  play('c3c4')
  expect(practice.answer.value?.pending).toBe(true)
  practice.requestEvaluation()
  await finishEvaluation(null)
  expect(practice.answer.value?.pending).toBe(true)
  practice.requestEvaluation()
  await finishEvaluation(60)
  expect(report.mock.calls).toEqual([['first', true]])
})

test('a move that leaves the own king in check is no answer', () => {
  // The red rook on e1 stands between its king on e0 and the black rook on e5. Moving it to a1
  // opens the file.
  const fen = '3k5/9/9/9/4r4/9/9/9/4R4/4K4 w'
  const pinned = studyCard({ fen, wins: { e1e5: 90 }, played: 'e1e2' })
  card.value = cardFromRecord(sampleRecord({ id: 'pinned', ...pinned }))
  play('e1a1')
  expect(practice.answer.value).toBeNull()
  expect(report).not.toHaveBeenCalled()
})

test('the board shows the answer, then what is looked at', async () => {
  // The first tick lets the watcher run, the second lets syncBoard get past its own nextTick.
  const shown = async () => {
    await nextTick()
    await nextTick()
    return setFen.mock.lastCall?.[0]
  }
  practice.revealAnswer()
  // The cannon has gone from h2 to e2: nothing was played, so the card's best move is shown.
  expect(await shown()).toMatch(/1C2C4\/9\/RNBAKABNR b$/)
  practice.preview.value = 'b2e2'
  expect(await shown()).toMatch(/4C2C1\/9\/RNBAKABNR b$/)
  // An empty string is not null, so it doesn't fall back to the answer as null would.
  practice.preview.value = ''
  expect(await shown()).toMatch(/1C5C1\/9\/RNBAKABNR w$/)
})
