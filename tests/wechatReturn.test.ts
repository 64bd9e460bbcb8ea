/*
 * Checks the way back from WeChat: the state in the address has to equal the one kept in
 * sessionStorage before the code is exchanged for a session. The endpoints are answered by the
 * tests themselves, and the second test follows the whole way from an unsaved game to the save
 * dialog.
 */
import { expect, test } from 'vitest'
import { openPage } from './support/app'
import { movesOf, openBoard, play, tool } from './support/boardPage'
import { newAccount } from './support/newAccount'

// The columns are the name of the case, the stored state, the message to expect and the number of
// sign-in requests. The address brings back the state abc in all three.
test.each([
  ['the state it left with', 'abc', 'Signed in', 1],
  ['another state', 'other', 'WeChat sign-in verification failed. Please try again.', 0],
  ['no state at all', null, 'WeChat sign-in verification failed. Please try again.', 0],
])('a return with %s', async (_name, stored, toast, logins) => {
  // An address of the same origin gives access to its sessionStorage before the application has
  // read it.
  const page = await openPage({ path: '/favicon.ico' })
  if (stored)
    await page.evaluate((state) => sessionStorage.setItem('wechat_oauth_state', state), stored)
  const codes: unknown[] = []
  await page.route('**/api/**', (route) => {
    // Other requests get an empty answer, so just the sign-in is counted.
    if (!route.request().url().endsWith('/auth/wechat/callback')) return route.fulfill({ json: {} })
    codes.push(route.request().postDataJSON())
    const data = { access_token: 'a', refresh_token: 'r', user: { id: '7' }, needs_setup: false }
    return route.fulfill({ json: { code: 0, msg: '', data } })
  })
  // The message may be gone again before the last picture of the page has arrived.
  await page.goto('/?code=xyz&state=abc#/settings', { waitUntil: 'commit' })
  await page.getByText(toast).waitFor()
  // With a wrong or absent state the list is empty: the code isn't sent to the server at all.
  expect(codes).toEqual(Array.from({ length: logins }, () => ({ code: 'xyz' })))
  // No question mark may be left before the hash, so code and state are gone from the address.
  expect(page.url()).toMatch(/^[^?]*\/#\/settings$/)
  // A matching state is used up. One that doesn't match stays where it was.
  expect(await page.evaluate(() => sessionStorage.getItem('wechat_oauth_state'))).toBe(
    stored === 'abc' ? null : stored,
  )
})

test('who signs in through WeChat to save a game goes on with that', async () => {
  // The tokens are those of a real account, as requests outside the WeChat endpoints still reach
  // the server.
  const { access_token, refresh_token, user_info } = (await newAccount()).stored
  const page = await openBoard()
  await page.route('**/api/auth/wechat/*', (route) => {
    // The address to leave for leads straight back to the application with a code and the same
    // state, as if WeChat had agreed at once.
    const isLeaving = route.request().url().endsWith('/url')
    const data = isLeaving
      ? { url: '/?code=xyz&state=abc', state: 'abc' }
      : { access_token, refresh_token, user: JSON.parse(user_info) }
    return route.fulfill({ json: { code: 0, msg: '', data } })
  })
  await play(page, ['h2e2'])
  await movesOf(page).first().waitFor()
  await tool(page, 'Save / share').click()
  await page.getByRole('menuitem', { name: 'Save to My Games' }).click()
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.getByRole('button', { name: 'WeChat' }).click()
  await page.getByRole('dialog', { name: 'Save game' }).waitFor()
  // The move was made before the page was left, and has to be on the board again afterwards.
  expect(await movesOf(page).count()).toBe(1)
})
