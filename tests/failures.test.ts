/*
 * Cuts off one resource at a time by intercepting its request, checks what the page shows or does
 * without it, then lifts the block and expects it to recover. Each test starts on about:blank, so
 * that the route is in place before the app asks for anything. The patterns leave the end of a
 * file name open, because only its beginning and extension matter. The last test intercepts the
 * page's own reports instead, which openAsVisitor collects while the page runs.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'
import { boardDrawn } from './support/boardPage'

const settings = (page: Page) => page.getByRole('button', { name: 'Settings', exact: true })
const chooseSettings = (page: Page) => settings(page).click()

/** Its file may still be on its way when it is first asked for. */
async function openMenu(page: Page) {
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  // The menu has to be complete before this returns, because the first test cuts the connection
  // right afterwards.
  await settings(page).waitFor()
}

test('a part that cannot be loaded reloads the page once where that can help, then asks', async () => {
  const page = await openPage({ path: 'about:blank', expectErrors: true })
  await page.route(/SettingsView.*\.js/, (route) => route.abort())
  await page.goto('/')
  await boardDrawn(page)
  // The navigation above has already waited for its load event, so this counts reloads only.
  let loads = 0
  page.on('load', () => (loads += 1))
  const question = page.getByRole('dialog', { name: 'Page resources could not load' })

  await openMenu(page)
  // Without a connection a reload could not bring the part, so the page has to ask at once and the
  // count stays at 0.
  await page.context().setOffline(true)
  await chooseSettings(page)
  await question.getByRole('button', { name: 'Cancel' }).click()
  expect(loads).toBe(0)
  await page.context().setOffline(false)

  // Online, the first failure makes the page reload by itself. The part is still blocked after
  // that, so the second failure has to end in the question and not in another reload.
  await openMenu(page)
  await chooseSettings(page)
  await expect.poll(() => loads).toBe(1)
  await openMenu(page)
  await chooseSettings(page)
  await question.waitFor()
  await picture(page, 'part-missing')

  // The block goes first, or the reload would fail like the one before. Nobody clicks Settings
  // again afterwards: the page has to open them by itself.
  await page.unroute(/SettingsView.*\.js/)
  await question.getByRole('button', { name: 'Reload' }).click()
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
  // One reload came from the page and one from the button.
  expect(loads).toBe(2)
})

// Each row holds the address to open, the file that is held back, and the name of a button that
// shows at the end that the screen is complete.
test.each([
  ['/#/settings', /SettingsView.*\.js/, 'Board & pieces'],
  ['/', /AnalysisScreen.*\.js/, 'Analyze'],
  ['/', /analysis.*\.css/, 'Analyze'],
  ['/', /panels.*\.js/, 'Start analysis'],
])('who declines to reload %s without %s can still do it later', async (path, part, sign) => {
  const page = await openPage({ path: 'about:blank', expectErrors: true })
  await page.route(part, (route) => route.abort())
  await page.goto(path)
  await page.getByRole('button', { name: 'Cancel' }).click()
  // Once the dialog is gone, the Reload button found further down must be one that stands on the
  // page itself.
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await picture(page, `first-screen-missing-${sign}`)

  await page.unroute(part)
  await page.getByRole('button', { name: 'Reload' }).click()
  await page.getByRole('button', { name: sign }).waitFor()
})

// Here the scripts that start the page are missing, so the message and its button have to work
// without them.
test.each([
  ['/', /\/application-.*\.js/, 'New'],
  ['/auth/', /\/login-.*\.js/, 'Sign in'],
])('a start of %s whose scripts don’t come says so', async (path, scripts, sign) => {
  const page = await openPage({ path: 'about:blank' })
  await page.route(scripts, (route) => route.abort())
  await page.goto(path)
  const again = page.getByRole('alert').getByRole('button', { name: 'Reload' })
  await again.waitFor()
  await page.unroute(scripts)
  await again.click()
  await page.getByRole('button', { name: sign, exact: true }).waitFor()
})

test.each([
  ['texts', '/#/settings', /\/en-US.*\.json/, 'Settings'],
  ['login form', '/auth/', /LoginView.*\.js/, 'Sign in'],
])(
  'a start without its %s reloads once, then leaves it to the visitor',
  async (name, path, part, heading) => {
    const page = await openPage({ path: 'about:blank', expectErrors: true })
    // A 404 is an answer from the server, while an aborted request looks like a lost connection.
    // The next test aborts the same texts and expects the page to keep asking for them.
    await page.route(part, (route) => route.fulfill({ status: 404 }))
    await page.goto(path)
    // This way out is a link, unlike the button that is offered when the scripts are missing.
    const again = page.getByRole('alert').getByRole('link', { name: 'Reload' })
    await again.waitFor()
    await picture(page, `${name}-missing`)
    await page.unroute(part)
    await again.click()
    await page.getByRole('heading', { name: heading, exact: true }).waitFor()
  },
)

test('a page whose texts don’t come at first starts as soon as they do', async () => {
  const page = await openPage({ path: 'about:blank' })
  const texts = /\/en-US.*\.json/
  let tries = 0
  await page.route(texts, async (route) => {
    tries += 1
    await route.abort()
  })
  await page.goto('/#/settings')
  // A second try shows that the page asks again by itself. Nothing is clicked or reloaded after
  // the block is lifted, so the heading can only come from such a try.
  await expect.poll(() => tries).toBeGreaterThan(1)
  await page.unroute(texts)
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
})

test('a board without its pictures says so until they come', async () => {
  const page = await openPage({ path: 'about:blank' })
  const pictures = /\/skins\/.*\.(png|webp)/
  let tries = 0
  await page.route(pictures, async (route) => {
    // Counting a single picture makes the number stand for rounds of loading and not for files.
    // The extension is left out because the picture may be a png or a webp.
    if (route.request().url().includes('/piece/default-v1/ba.')) tries += 1
    await route.abort()
  })
  await page.goto('/')
  // The board may take over what is fetched ahead of the scripts: two or three come at first, more after a while.
  await expect.poll(() => tries).toBeGreaterThan(3)
  const notice = page.getByText('Loading resources, please wait')
  // This looks once and does not wait: by the fourth try the notice has to be there already.
  expect(await notice.isVisible()).toBe(true)

  await page.unroute(pictures)
  await notice.waitFor({ state: 'hidden' })
})

/** An automated browser reports nothing, so this one passes for a visitor's. */
async function openAsVisitor(): Promise<{ page: Page; reports: Record<string, unknown>[] }> {
  const page = await openPage({
    path: 'about:blank',
    expectErrors: true,
    context: { userAgent: 'Mozilla/5.0 Chrome/150.0.0.0' },
  })
  // The script runs before those of each document that is opened later, so it has to be added
  // before the navigation.
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'webdriver', { get: () => false }),
  )
  // The caller gets this same array, and the route goes on filling it after the function has
  // returned.
  const reports: Record<string, unknown>[] = []
  await page.route('**/api/client-events', async (route) => {
    reports.push(JSON.parse(route.request().postData() ?? '{}'))
    await route.fulfill({ json: { code: 0 } })
  })
  // Screens with an engine would report its start as well.
  await page.goto('/#/records')
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  return { page, reports }
}

test('what nobody caught is reported, a visit as well', async () => {
  const { page, reports } = await openAsVisitor()
  await page.evaluate(async () => {
    // The failure of a picture is awaited first. It is an error event too, but it is not among the
    // three reports expected below.
    const missing = document.body.appendChild(new Image())
    await new Promise((resolve) => {
      missing.addEventListener('error', resolve)
      missing.src = '/missing.png'
    })
    // Thrown inside a timer, the error reaches the window. Thrown directly, it would only make
    // this evaluate call fail.
    setTimeout(() => {
      throw new RangeError('uncaught')
    })
    // A rejection with a plain string has no error name, which is why its report is checked for
    // errType instead.
    void Promise.reject('plain text')
  })
  await expect.poll(() => reports.length).toBe(3)
  // The reports may arrive in any order, so they are compared as a set.
  expect(reports).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ type: 'visit', stage: null }),
      expect.objectContaining({
        type: 'fatal',
        stage: 'onerror',
        message: expect.stringContaining('uncaught'),
        ctx: expect.objectContaining({ errName: 'RangeError', platform: 'web' }),
      }),
      expect.objectContaining({
        type: 'fatal',
        stage: 'unhandledrejection',
        message: 'plain text',
        ctx: expect.objectContaining({ errType: 'string' }),
      }),
    ]),
  )
})
