// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { showFailToast } from 'vant'
import type { GameRecord } from '@/core/records/gameRecord'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { studyCard } from '../../../tests/support/studyCard'
import { addEvaluationToCard } from './cardUpdate'
import { cardFromRecord } from './studyCard'
import { useCardSaving } from './useCardSaving'

// Turns the toasts into mocks, so that failures can be counted.
vi.mock('vant')

test('findings go into the card as it is by then, whoever has changed it', async () => {
  setActivePinia(createPinia())
  // Stands for the server's copy. Every accepted change raises its version, and an update made
  // from another version is refused.
  let kept = sampleRecord({ ...studyCard(), version: 3 })
  const change = (patch: Partial<Pick<GameRecord, 'meta' | 'content'>>) =>
    (kept = { ...kept, ...patch, version: kept.version + 1 })
  const reply = (code: number) => ({ status: 200, data: { code, msg: '', data: kept } })
  vi.spyOn(gameRecordsApi, 'detail').mockImplementation(async () => reply(0))
  let isFull = false
  // On the first call the note raises the version from 3 to 4 before the comparison, so a patch
  // based on 3 is refused with code 1.
  const update = vi.spyOn(gameRecordsApi, 'update').mockImplementation(async (patch) => {
    // Another device is faster, once.
    if (update.mock.calls.length === 1) change({ meta: { ...kept.meta, note: 'theirs' } })
    if (isFull || patch.version !== kept.version) return reply(1)
    change(patch)
    return reply(0)
  })

  const shown = cardFromRecord(kept)
  const scope = effectScope()
  // The queue keeps giving out the card as it was at first, so c3c4 is added locally to a card
  // without e3e4. Both can only meet in the server's copy.
  const queue = { findCard: () => shown, replaceCard: () => {}, isForeign: () => false }
  const { saveCard, saved } = scope.run(() => useCardSaving(queue)) ?? expect.fail()
  const find = (move: string, winPercent: number) =>
    saveCard(shown, (card) => addEvaluationToCard(card, { move, winPercent, score: { cp: 0 } }))
  find('e3e4', 45)
  find('c3c4', 50)
  // The saves are chained, so waiting for the last one covers both.
  await saved()
  const known = { note: 'theirs', move_win_rates: { e3e4: 45, c3c4: 50 } }
  expect(kept.meta).toMatchObject(known)
  expect(showFailToast).not.toHaveBeenCalled()

  // Two failures, one toast each: first every update is refused, then the card has got another
  // position, to which a finding about the old one doesn't belong.
  isFull = true
  find('g3g4', 55)
  await saved()
  isFull = false
  change({ content: studyCard({ fen: '4k4/9/9/9/9/9/9/9/4R4/3K5 w' }).content })
  find('i3i4', 50)
  await saved()
  expect(kept.meta).toMatchObject(known)
  expect(showFailToast).toHaveBeenCalledTimes(2)
  scope.stop()
})
