/*
 * Follows accounts through the browser and the server: signing up and in, renewing and ending
 * sessions, and deletion. The helpers at the top fill in the forms, and most tests begin with
 * signUp, which makes a new account and ends on its profile. What a session leaves behind is read
 * from the browser's localStorage, and what the server was asked from the page's requests. Some
 * tests answer or hold back a request themselves, to bring about a state that would otherwise be
 * hard to catch.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { endCovered, openPage, picture } from './support/app'
import { PASSWORD, newAccount, newEmail, readCode, signInWithPassword } from './support/newAccount'

async function enterCode(page: Page, email: string) {
  await page.getByRole('button', { name: 'Get code' }).click()
  // The message tells that the code has been sent, so readCode isn't asked for it too early.
  await page.getByText('Verification code sent').waitFor()
  await page.getByLabel('Code').fill(readCode(email))
}

async function signUp(page: Page, email = newEmail()): Promise<string> {
  await page.goto('/auth/#/login?redirect=/profile')
  await page.getByRole('tab', { name: 'Sign up' }).click()
  await page.getByLabel('Account').fill(email)
  await enterCode(page, email)
  // The exclamation mark makes the name one that is refused, so each sign-up also passes through
  // the form's error.
  await page.getByLabel('Nickname').fill('Lin!')
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.getByLabel('Confirm password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Sign up' }).click()
  // The rule stands beside the field, which waits for another name.
  await page.locator('input:focus[aria-invalid=true]').fill('Lin')
  // The second try keeps the other fields as they were; only the nickname was replaced.
  await page.getByRole('button', { name: 'Sign up' }).click()
  await page.waitForURL('**/#/profile')
  return email
}

async function changeNickname(page: Page, nickname: string) {
  await page.getByRole('button', { name: 'Nickname' }).click()
  await page.getByLabel('Nickname', { exact: true }).fill(nickname)
  await page.getByRole('button', { name: 'Save changes' }).click()
}

/** Has the server ask for a piece of work that only a browser with a person does. */
const askForWork = (page: Page) =>
  page.route('**/api/auth/captcha/config', (route) =>
    route.fulfill({ json: { code: 0, msg: '', data: { mode: 'enforce', provider: 'altcha' } } }),
  )

/**
 * Gives the access token first and the refresh token second, with null for one that isn't stored.
 */
const storedTokens = (page: Page) =>
  page.evaluate(() => [localStorage.getItem('access_token'), localStorage.getItem('refresh_token')])

it('signs up, shows the account in a second browser, and stays signed out', async () => {
  const first = await openPage({ size: 'phone' })
  const email = await signUp(first)
  await first.getByText(email).waitFor()
  await picture(first, 'profile')

  const second = await openPage({ path: '/auth/#/login?redirect=/profile' })
  await signInWithPassword(second, email)
  await second.waitForURL('**/#/profile')
  await changeNickname(second, '屏风马')
  await second.getByRole('button', { name: 'Nickname 屏风马' }).waitFor()

  await first.reload()
  await first.getByRole('button', { name: 'Nickname 屏风马' }).waitFor()
  // Read before signing out, which removes it from the browser; the end of the test needs it.
  const [, refreshToken] = await storedTokens(first)
  // The wait begins before the click, or a quick answer could be missed.
  const loggedOut = first.waitForResponse('**/api/auth/logout')
  await first.getByRole('button', { name: 'Sign out' }).click()
  await loggedOut
  // The profile leads on to the login page, which a page that is reloaded too early would go to.
  await first.waitForURL('**/#/')
  await first.reload()
  expect(await storedTokens(first)).toEqual([null, null])
  // Clearing the browser isn't enough: the old refresh token, sent straight to the server, must no
  // longer bring a new session.
  const renewal = await first.request.post('/api/auth/refresh', {
    data: { refresh_token: refreshToken },
  })
  expect(await renewal.json()).not.toMatchObject({ code: 0 })
})

it('finishes an account that began with a code, and goes on where the user was', async () => {
  // Gives the history an entry from before the login, to which the way back has to lead at the
  // end.
  const page = await openPage({ path: '/#/settings' })
  await page.goto('/auth/#/login?redirect=/profile&pendingAction=saveRecord')
  const email = newEmail()
  await page.getByLabel('Account').fill(email)
  await enterCode(page, email)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await page.getByRole('heading', { name: 'Finish your account' }).waitFor()
  await picture(page, 'setup')
  await page.getByLabel('Nickname').fill('Lin')
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.getByLabel('Confirm password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Finish' }).click()
  // The action that was pending at the login must still be in the address after the detour over
  // the setup form.
  await page.waitForURL('**/#/profile?pendingAction=saveRecord')

  await page.goBack()
  // Back leads straight to the settings, so neither the login nor the setup form is left in the
  // history.
  await page.waitForURL('**/#/settings')
})

it('renews a session once for all that wait, and repeats a refused request once', async () => {
  const page = await openPage()
  await signUp(page)
  const asked: string[] = []
  // Notes just the path of each request, without its query, so that count can compare whole names.
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  const count = (path: string) => asked.filter((name) => name === `/api${path}`).length

  /** Starts the application with a token of its own making, which the server doesn't know. */
  const startWithToken = async (secondsLeft: number) => {
    // A page without the application, which would store its own token again.
    await page.goto('/legal/privacy-en.html')
    await page.evaluate((seconds) => {
      // The claims stand between two dummy parts, as in a JWT. exp counts in seconds, whereas
      // Date.now() gives milliseconds, hence the division.
      const claims = btoa(JSON.stringify({ exp: Date.now() / 1000 + seconds }))
      localStorage.setItem('access_token', `x.${claims}.x`)
      const settings = JSON.parse(localStorage.getItem('pikafish_settings') ?? '{}')
      const skin = { name: 'slate', base: null }
      // Board and pieces each get a skin by name, which is why two requests for skin details are
      // expected below.
      settings.ui_settings = { ...settings.ui_settings, boardSkin: skin, pieceSkin: skin }
      localStorage.setItem('pikafish_settings', JSON.stringify(settings))
    }, secondsLeft)
    // Forgets what the sign-up and the page in between asked for, so that the counts begin with
    // this start.
    asked.length = 0
    await page.goto('/#/profile')
  }

  // With 30 seconds left the token is renewed before use: one renewal serves the profile and both
  // skins, and the profile is asked for once.
  await startWithToken(30)
  await expect
    .poll(() => ['/auth/refresh', '/users/me', '/skins/detail'].map(count))
    .toEqual([1, 1, 2])

  // With an hour left the token looks good and is sent. The server refuses it, so one renewal
  // follows and the profile is asked for a second time.
  await startWithToken(3600)
  await expect.poll(() => ['/auth/refresh', '/users/me'].map(count)).toEqual([1, 2])
  await page.getByRole('button', { name: 'Nickname Lin' }).waitFor()
})

it('says that a session has ended, whatever was asked of the server, and on the login page too', async () => {
  // Each case pairs a screen with something on it that asks the server, as the two end up on
  // different pages.
  for (const [path, ask] of [
    ['/profile', (page: Page) => changeNickname(page, '过宫炮')],
    [
      '/records/collections',
      (page: Page) => page.getByRole('button', { name: 'Refresh collections' }).click(),
    ],
  ] as const) {
    const { browser, ask: askServer, stored } = await newAccount()
    const page = await openPage({ path: `/#${path}`, context: browser })
    await page.getByRole('button', { name: 'Back' }).waitFor()
    // Ends the session behind the page's back: the page still holds its tokens and learns of the
    // end by its next request.
    await askServer('/auth/logout', { refresh_token: stored.refresh_token })
    await ask(page)
    await page.getByText('Your session has expired. Please sign in again.').waitFor()
    await page.waitForURL(path === '/profile' ? '**/#/' : '**/auth/**')
  }
})

it('shows in every tab who signed in or out in one of them', async () => {
  const page = await openPage({ path: '/#/settings' })
  // A tab of the same context shares localStorage with the first, as two tabs of one browser do.
  const other = await page.context().newPage()
  await other.goto('/')
  // The menu is opened before anybody signs in, so its entry has to change while it is being
  // shown.
  await other.getByRole('button', { name: 'Menu' }).click()
  await signUp(page)
  await other.getByRole('button', { name: 'Lin' }).waitFor()
  await page.getByRole('button', { name: 'Sign out' }).click()
  await other.getByRole('button', { name: 'Sign in' }).click()
  // The %2F is an encoded slash: the login is to lead back to the start page, where this tab was.
  await other.waitForURL('**/auth/#/login?redirect=%2F')
})

it('says that a game is too large, which takes reading past what the browser still sends', async () => {
  const page = await openPage({ path: '/legal/privacy-en.html' })
  const reply: unknown = await page.evaluate(async () => {
    // Twenty million letters take a byte each, so the body has about 20 MB.
    const body = 'x'.repeat(20_000_000)
    return (await fetch('/api/game-records/update', { method: 'POST', body })).json()
  })
  // The refusal must arrive as readable JSON, not as a broken connection.
  expect(reply).toMatchObject({ code: 1, msg: expect.stringContaining('too large') })
})

it('keeps what was typed while the network is gone', async () => {
  const page = await openPage({ size: 'phone' })
  await signUp(page)
  await page.getByRole('button', { name: 'Nickname' }).waitFor()
  await page.context().setOffline(true)
  await changeNickname(page, '过宫炮')
  await page.getByText('Network error').waitFor()
  await page.context().setOffline(false)
  // Nothing is typed again here, so the name that is saved must be the one that outlived the
  // failure.
  await page.getByRole('button', { name: 'Save changes' }).click()
  await page.getByRole('button', { name: 'Nickname 过宫炮' }).waitFor()
})

it('keeps what was typed, but no password, when the page ends while its user looks for the code', async () => {
  const page = await openPage({ path: '/auth/#/login', size: 'phone' })
  await page.getByRole('tab', { name: 'Sign up' }).click()
  await page.getByLabel('Account').fill('lin@example.com')
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await endCovered(page)
  expect(await page.getByLabel('Account').inputValue()).toBe('lin@example.com')
  // The account is filled in again, while the password has to be typed anew.
  expect(await page.getByLabel('Password', { exact: true }).inputValue()).toBe('')
})

it('does the piece of work that the server asks for before it sends a code', async () => {
  const page = await openPage({ path: '/auth/#/login', locale: 'zh-CN' })
  // Set up before the button is pressed, so that the changed configuration is there when the page
  // asks for it.
  await askForWork(page)
  await page.getByLabel('账号').fill(newEmail())
  const sending = page.waitForRequest('**/api/auth/email/send-code')
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByRole('dialog', { name: '正在验证，请稍候' }).waitFor()
  await picture(page, 'captcha')
  // The request must carry the result of the work, which shows that the code was asked for after
  // it was done.
  const request: unknown = (await sending).postDataJSON()
  expect(request).toMatchObject({ captcha_payload: expect.any(String) })
  await page.getByText('验证码已发送').waitFor()
})

it('gives that work up when Escape is pressed', async () => {
  const page = await openPage({ path: '/auth/#/login' })
  await askForWork(page)
  // It never comes, so that the work can't be done before the key is pressed.
  await page.route('**/api/auth/captcha/challenge', () => {})
  await page.getByLabel('Account').fill(newEmail())
  await page.getByRole('button', { name: 'Get code' }).click()
  const work = page.getByRole('dialog', { name: 'Verifying, please wait' })
  await work.waitFor()
  await page.keyboard.press('Escape')
  await work.waitFor({ state: 'hidden' })
  // Closing the dialog isn't all: the button must become usable again, so that the user can have
  // another try.
  await expect.poll(() => page.getByRole('button', { name: 'Get code' }).isEnabled()).toBe(true)
})

it('deletes the account for good', async () => {
  const page = await openPage({ size: 'phone' })
  const email = await signUp(page)
  await page.getByRole('button', { name: 'Delete account' }).click()
  await page.getByRole('radio', { name: 'Password' }).click()
  await page.getByLabel('Password', { exact: true }).last().fill('not the password')
  await picture(page, 'delete-account')
  // Used twice, with the wrong and with the right password. The first button belongs to the form,
  // the second, with its exact name, confirms.
  const submit = async () => {
    await page.getByRole('button', { name: 'Delete account' }).click()
    await page.getByRole('button', { name: 'Delete', exact: true }).click()
  }
  await submit()
  // The wrong password must fail while the form stays open, as the right one is filled into the
  // same field next.
  await page.locator('.van-toast--fail').waitFor()
  await page.getByLabel('Password', { exact: true }).last().fill(PASSWORD)
  await submit()
  await page.getByText('Account deleted').waitFor()
  expect(await storedTokens(page)).toEqual([null, null])

  await page.goto('/auth/#/login')
  // The browser's tokens are gone already, so signing in with the old password tests that the
  // server has dropped the account too.
  await signInWithPassword(page, email)
  await page.locator('.van-toast--fail').waitFor()
  expect(page.url()).toContain('/auth/')
})
