import { expect, test } from 'vitest'
import { openPage } from './support/app'

test.each([
  ['the state it left with', 'abc', 'Signed in', 1],
  ['another state', 'other', 'WeChat sign-in verification failed. Please try again.', 0],
  ['no state at all', null, 'WeChat sign-in verification failed. Please try again.', 0],
])('a return with %s', async (_name, stored, toast, logins) => {
  const page = await openPage({ path: '/favicon.ico' })
  if (stored)
    await page.evaluate((state) => sessionStorage.setItem('wechat_oauth_state', state), stored)
  const codes: unknown[] = []
  await page.route('**/api/**', (route) => {
    if (!route.request().url().endsWith('/auth/wechat/callback')) return route.fulfill({ json: {} })
    codes.push(route.request().postDataJSON())
    const data = { access_token: 'a', refresh_token: 'r', user: { id: '7' }, needs_setup: false }
    return route.fulfill({ json: { code: 0, msg: '', data } })
  })
  // The message may be gone again before the last picture of the page has arrived.
  await page.goto('/?code=xyz&state=abc#/settings', { waitUntil: 'commit' })
  await page.getByText(toast).waitFor()
  expect(codes).toEqual(Array.from({ length: logins }, () => ({ code: 'xyz' })))
  expect(page.url()).toMatch(/^[^?]*\/#\/settings$/)
  expect(await page.evaluate(() => sessionStorage.getItem('wechat_oauth_state'))).toBe(
    stored === 'abc' ? null : stored,
  )
})
