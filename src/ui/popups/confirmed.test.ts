// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { answerTo, confirmed, openQuestion } from './confirmed'

it('counts a question as cancelled that another one replaces, or that the user steps back from', async () => {
  const first = confirmed({ title: 'Delete?' })
  // Asking again answers the open question with "cancel" before the new one takes its place, so
  // `first` settles without a tap.
  const second = answerTo({ title: 'Which?', otherText: 'The other' })
  expect(await first).toBe(false)
  openQuestion.value?.answer('other')
  expect(await second).toBe('other')

  const third = confirmed({ title: 'Leave?' })
  // An open question listens for this event on the window and takes it as "cancel".
  window.dispatchEvent(new PopStateEvent('popstate'))
  expect(await third).toBe(false)
  expect(openQuestion.value).toBeUndefined()
})
