// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { studyCard } from '../../../tests/support/studyCard'
import { cardFromRecord, type StudyCard } from './studyCard'
import { useCardSaving } from './useCardSaving'

vi.mock('vant')

test('a second finding about a card builds on the first', async () => {
  setActivePinia(createPinia())
  const { content, ...fields } = studyCard()
  let card = cardFromRecord(sampleRecord({ ...fields, content, version: 3 }))
  const queue = {
    findCard: () => card,
    replaceCard: (next: StudyCard) => void (card = next),
    isForeign: () => false,
  }
  const send = vi.spyOn(gameRecordsApi, 'update').mockImplementation(async ({ version = 0 }) => {
    const data = { code: 0, msg: '', data: sampleRecord({ version: version + 4 }) }
    return { status: 200, data }
  })
  const scope = effectScope()
  scope.run(() => {
    const { saveCard } = useCardSaving(queue)
    for (const win_before of [1, 2]) {
      saveCard(card, ({ id }) => ({ id, content, meta: { win_before } }))
    }
  })
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2))
  expect(send.mock.calls).toMatchObject([
    [{ meta: { win_before: 1 }, version: 3 }],
    [{ meta: { win_before: 2 }, version: 7 }],
  ])
  scope.stop()
})
