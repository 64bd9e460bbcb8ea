// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { HttpError } from '@/services/httpRequest'
import { studyApi } from '@/services/records/studyApi'
import { useAuthStore } from '@/stores/auth'
import { reportAnswer, sendWaitingAnswers } from './answerReports'

it('sends answers in their order, and says of one that had to wait how long ago it was given', async () => {
  // A fixed noon, so that the seconds below can be worked out.
  vi.useFakeTimers({ now: new Date(2026, 5, 15, 12) })
  setActivePinia(createPinia())
  useAuthStore().setUser({ id: 'lin' })
  const send = vi.spyOn(studyApi, 'answer').mockRejectedValue(new HttpError('ERR_NETWORK', ''))
  expect(await reportAnswer('first', false)).toBe(false)
  vi.setSystemTime(new Date(2026, 5, 15, 14))
  // `first` is tried again before `second` and still gets no reply, so `second` is kept without
  // being sent.
  expect(await reportAnswer('second', true)).toBe(false)

  // The clock was wrong, and the network has set it back.
  vi.setSystemTime(new Date(2026, 5, 15, 13))
  // The reset also forgets the failed calls; what is counted below starts with the third answer.
  send.mockReset().mockResolvedValue({ status: 200, data: { code: 0, msg: '', data: null } })
  expect(await reportAnswer('third', true)).toBe(true)
  // At 13:00 the first answer is an hour old, 3600 seconds. The second was given at 14:00, which
  // now lies ahead, and the third this very moment, so neither has an age.
  expect(send.mock.calls).toEqual([
    ['first', false, 3600],
    ['second', true, undefined],
    ['third', true, undefined],
  ])
  expect(await sendWaitingAnswers()).toBe(false)
})

it('keeps answers that the server fails on or has no room for, and forgets those to a card that is gone', async () => {
  setActivePinia(createPinia())
  // Waiting answers belong to a user, so another id keeps this test apart from the one above.
  useAuthStore().setUser({ id: 'wu' })
  const reply = (msg: string) => ({ status: 200, data: { code: 1, msg, data: null } })
  const failed = { status: 500, data: { code: 1, msg: '', data: null } }
  const send = vi
    .spyOn(studyApi, 'answer')
    .mockReset()
    .mockImplementation(async (cardId) => {
      if (cardId === 'broken') throw new HttpError('ERR_STATUS', '', failed)
      return reply(cardId === 'gone' ? '' : 'The disk is full')
    })
  // The server did reply, but with a failure, which is kept as the cause of the error; so the
  // answer waits.
  expect(await reportAnswer('broken', true)).toBe(false)
  // A refusal without a message is final: the answer is forgotten and the caller gets the error.
  await expect(reportAnswer('gone', true)).rejects.toThrow()
  // `broken` fails again on the way, but since the server can be reached it doesn't hold up
  // `late`.
  expect(await reportAnswer('late', true)).toBe(false)

  send.mockClear()
  await sendWaitingAnswers()
  // Both are tried in the order they were given, and `gone` is no longer among them.
  expect(send.mock.calls.map(([cardId]) => cardId)).toEqual(['broken', 'late'])
})
