/*
 * Opens the application in browsers made to lack something, and checks what the visitor is told,
 * what stays usable and what is reported. The lack comes from init scripts, which run before the
 * page's own scripts, so a blank page is opened first, then the script is added, then the real
 * address is loaded. openOld takes these steps and waits for a dialog; tests that expect none, or
 * that go to another address, do without it.
 */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type PageOptions, openPage, picture } from './support/app'
import { boardDrawn } from './support/boardPage'

/**
 * Playwright sends the source of these functions to the page, so they can use what exists there
 * but nothing from this module.
 */
const withoutModules = () => Reflect.deleteProperty(HTMLScriptElement.prototype, 'noModule')
const withoutEngineModules = () => Reflect.deleteProperty(window, 'WebAssembly')
const withoutWorkers = () => Reflect.deleteProperty(window, 'Worker')
const withoutNewerSyntax = () => {
  Reflect.deleteProperty(Array.prototype, 'at')
  // Syntax cannot be removed from a browser, so the constructor throws what a parser would. Code
  // that tries out syntax through Function then finds it unsupported.
  Reflect.set(window, 'Function', function () {
    throw new SyntaxError('Unexpected token .')
  })
}

const SITE = 'qivora.example'

/** Opens the page in a browser that lacks something. */
async function openOld(prepare: () => unknown, options: PageOptions = {}): Promise<Page> {
  const page = await openPage({ ...options, path: 'about:blank' })
  await page.addInitScript(prepare)
  // Such a browser gets no further than the page itself.
  if (prepare === withoutModules || prepare === withoutNewerSyntax) {
    // The choice goes by identity, so a function written inline, as in the greeting test below,
    // keeps its scripts.
    await page.route('**/assets/*.js', (route) => route.abort())
  }
  await page.goto('/')
  await page.getByRole('dialog').waitFor()
  return page
}

/**
 * An element without text is told by its tag name, which is how a field comes out as INPUT.
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.textContent || document.activeElement?.tagName)

test.each([
  ['modules', withoutModules, 'zh-CN', '当前浏览器无法运行引擎', '查看解决方法'],
  ['javascript', withoutNewerSyntax, 'zh-TW', '目前的瀏覽器無法執行引擎', '查看解決方法'],
] as const)(
  'explains that the application needs %s',
  async (reason, prepare, locale, title, help) => {
    const page = await openOld(prepare, { locale, size: 'phone' })
    await picture(page, `old-browser-${reason}`)
    expect(await page.getByRole('dialog', { name: title }).isVisible()).toBe(true)
    expect(await page.evaluate(() => window.XiangqiCompatibility?.reason)).toBe(reason)

    // Escape must not take the help link away: it is focused and clicked afterwards.
    await page.keyboard.press('Escape')
    await page.keyboard.press('Shift+Tab')
    expect(await focused(page)).toBe(help)
    await page.keyboard.press('Tab')
    expect(await focused(page)).toBe('INPUT')

    const opened = page.waitForEvent('popup')
    await page.getByRole('link', { name: help }).click()
    const helpPage = await opened
    await helpPage.locator(`[id=${locale}] :is(h1, h2)`).first().waitFor()
  },
)

test.each([
  ['engine modules', withoutEngineModules, 'en-US', 'Keep viewing the board', 'Details'],
  ['workers', withoutWorkers, 'vi-VN', 'Tiếp tục xem bàn cờ', 'Xem chi tiết'],
] as const)('lets the board be used without %s', async (_, prepare, locale, close, badge) => {
  const page = await openOld(prepare, { locale })
  await page.getByRole('button', { name: close }).waitFor()
  await picture(page, 'no-engine')
  await page.keyboard.press('Escape')
  // The Enter below goes to whatever has the focus, so closing must leave it on the badge, from
  // which the explanation opens again.
  expect(await focused(page)).toContain(badge)
  await picture(page, 'no-engine-closed')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: close }).click()
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('says nothing of the engine where somebody only signs in', async () => {
  const page = await openPage({ path: 'about:blank' })
  await page.addInitScript(withoutWorkers)
  await page.goto('/auth/')
  // Waiting for the button gives the count below its meaning: on a page still loading, no dialog
  // would prove nothing.
  await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('greets nobody before the explanation is closed, which Escape always does', async () => {
  const page = await openOld(
    () => {
      Reflect.deleteProperty(window, 'WebAssembly')
      // Init scripts run on every load, so the value is set just where none is stored and settings
      // saved since are kept.
      localStorage.pikafish_settings ??= '{"ui_settings":{"tourSeen":true}}'
    },
    { newcomer: true },
  )
  await page.getByRole('button', { name: 'Keep viewing the board' }).waitFor()
  await boardDrawn(page)
  const hint = page.getByRole('status').filter({ hasText: 'Library, recently' })
  // As long as it takes elsewhere.
  await page.waitForTimeout(2000)
  expect(await hint.count()).toBe(0)
  // Moves the focus out of the dialog, so that Escape has to work from anywhere. A body can take
  // focus from a script once it has a tabIndex.
  await page.locator('body').evaluate((body) => {
    body.tabIndex = -1
    body.focus()
  })
  await page.keyboard.press('Escape')
  await hint.waitFor()
})

test('keeps no files inside the QQ app, whose browser fails with them', async () => {
  const page = await openPage({ context: { userAgent: 'Mozilla/5.0 Chrome/109.0.0.0 TBS/047205' } })
  // A registration that succeeds gives "registered" and one that fails rejects and fails the test.
  // "nothing" means that the promise was still pending after a second.
  const first = await page.evaluate(() =>
    Promise.race([
      navigator.serviceWorker.register('/nested-worker-probe.js').then(() => 'registered'),
      new Promise((resolve) => setTimeout(() => resolve('nothing'), 1000)),
    ]),
  )
  expect(first).toBe('nothing')
})

test('leads to the safe address, and tells the server once what a visitor lacks', async () => {
  const page = await openPage({
    path: 'about:blank',
    expectErrors: true,
    context: { userAgent: 'Mozilla/5.0 Chrome/60.0.0.0' },
  })
  // Matches the name under http and https alike and answers from the application under test. Just
  // the path is carried over, not the query.
  await page.route(`**/${SITE}/**`, async (route) => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: inject('appUrl') + pathname }) })
  })
  // Kept outside the page, so that reports sent before and after the change of address land in one
  // list, which must hold a single entry.
  const sent: unknown[] = []
  await page.exposeFunction('noteBeacon', (text: string) => sent.push(JSON.parse(text)))
  await page.addInitScript(withoutModules)
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'webdriver', { get: () => false })
    // sendBeacon has to answer at once, while the text of a Blob comes later, so the text is
    // handed over when it is ready.
    navigator.sendBeacon = (address, body) => {
      if (address !== '/api/client-events' || !(body instanceof Blob)) return false
      void body.text().then(Reflect.get(window, 'noteBeacon'))
      return true
    }
  })
  // Being led to https can interrupt this navigation and make it reject. The wait for the address
  // below is the real check.
  await page.goto(`http://${SITE}/#/settings`).catch(() => {})
  await page.waitForURL(`https://${SITE}/#/settings`)
  await expect
    .poll(() => sent)
    .toEqual([
      {
        type: 'engine_fail',
        stage: 'browser_unsupported',
        message: 'modules',
        sessionId: expect.stringMatching(/^[0-9a-z]{1,8}$/),
        ctx: { source: 'bootstrap', build: expect.stringMatching(/^[0-9a-f]{8}$/) },
      },
    ])
})
