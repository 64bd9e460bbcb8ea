/*
 * Checks how the application starts and keeps its state: language, Escape, screens left and
 * returned to, damaged or refused storage, early moves and a clock set back. Each test opens its
 * own page and judges by what that page shows, its address or the server's replies. Tests that
 * must interfere before the application loads open about:blank first, install their script or
 * route, and only then go to the real address.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'
import {
  boardDrawn,
  currentMove,
  holdTools,
  movesOf,
  openBoard,
  play,
  tapSquare,
  tool,
} from './support/boardPage'

const DISPLAY_SETTINGS = '/#/settings/display'
const language = (page: Page) => page.evaluate(() => document.documentElement.lang)
/** Of the application, not of the words before it. */
const titleOf = (page: Page) =>
  page.locator('#app').getByRole('heading', { level: 1 }).textContent()

// Each row holds the window size, the starting locale, the heading before the change, the button
// that opens the list, and the heading after it.
test.each([
  ['phone', 'zh-CN', '显示与语言', '语言', 'Hiển thị & ngôn ngữ'],
  ['desktop', 'en-US', 'Settings', 'Language English', 'Cài đặt'],
] as const)(
  'on a %s in %s the user changes the language',
  async (size, locale, title, row, after) => {
    const page = await openPage({ size, locale, path: DISPLAY_SETTINGS })
    expect([await titleOf(page), await language(page)]).toEqual([title, locale])
    await picture(page, 'settings')

    await page.getByRole('button', { name: row }).click()
    await page.getByRole('option', { selected: true }).waitFor()
    await picture(page, 'settings-language')
    await page.getByRole('option', { name: 'Tiếng Việt' }).click()
    await page.getByRole('heading', { name: after, level: 1 }).waitFor()
    // Only a choice that was stored outlives the reload; one merely applied to the running page
    // would fall back to the browser's locale.
    await page.reload()
    expect([await titleOf(page), await language(page)]).toEqual([after, 'vi-VN'])
  },
)

test('one Escape closes one thing', async () => {
  const page = await openPage({ path: '/' })
  // The router listens for a new address only once it has shown the first one.
  await page.locator('.main-view').waitFor()
  await page.evaluate(() => (location.hash = '#/settings/display'))
  // Runs through the wide and the narrow layout. The address must stay the same, which shows that
  // Escape closed the list and not the settings behind it.
  for (const size of [1440, 600]) {
    await page.setViewportSize({ width: size, height: 900 })
    await page.getByRole('button', { name: 'Language English' }).click()
    await page.getByRole('option').first().waitFor()
    await page.keyboard.press('Escape')
    await page.getByRole('option').first().waitFor({ state: 'hidden' })
    expect(page.url()).toContain('/settings/display')
  }
  // With no list open, each further Escape goes up one level: from display to settings, then to
  // the board. The window is still 600 wide here.
  await page.keyboard.press('Escape')
  await page.waitForURL('**/#/settings')
  await page.keyboard.press('Escape')
  await page.waitForURL('**/#/')
})

test('the analysis screen stays alive behind the other screens, without its menus', async () => {
  const page = await openPage()
  // A handle holds on to this one element, while a locator would also find a replacement. That is
  // why isConnected at the end tells a kept screen from one built anew.
  const main = await page.locator('.main-view').elementHandle()
  await page.getByRole('button', { name: 'Flip' }).click()
  await page.getByRole('menu').waitFor()
  await page.evaluate(() => (location.hash = '#/settings'))
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
  expect(await page.getByRole('menu').count()).toBe(0)
  await page.goBack()
  await page.locator('.main-view').waitFor({ state: 'attached' })
  expect(await main?.evaluate((element) => element.isConnected)).toBe(true)
})

// The functions are sent to the page as source text, so they can't use anything from this file's
// scope.
test.each([
  ['unreadable settings', () => localStorage.setItem('pikafish_settings', '{not json')],
  [
    'a storage that refuses everything',
    () => {
      const refuse = () => {
        throw new DOMException('denied', 'SecurityError')
      }
      // The getters throw as soon as a storage is looked up on the window, before any method of it
      // is called.
      for (const name of ['localStorage', 'sessionStorage', 'indexedDB']) {
        Object.defineProperty(window, name, { get: refuse })
      }
    },
  ],
])('the application opens with %s', async (_name, prepare) => {
  const page = await openPage({ path: 'about:blank' })
  await page.addInitScript(prepare)
  await page.goto('/#/settings')
  expect(await titleOf(page)).toBe('Settings')
})

test.each([7, 'text', {}])(
  'the board opens with %j in the place of every setting',
  async (wrong) => {
    const page = await openPage()
    await boardDrawn(page)
    await page.addInitScript((value) => {
      const isGroup = (item: unknown) => typeof item === 'object' && item !== null
      // Replaces the leaves and keeps the nesting: with 7, { ui_settings: { tourSeen: true } }
      // becomes { ui_settings: { tourSeen: 7 } }. A group whose key ends with Skin is replaced
      // whole, and null counts as a leaf.
      const spoil = (group: object): object =>
        Object.fromEntries(
          Object.entries(group).map(([key, item]) => [
            key,
            isGroup(item) && !key.endsWith('Skin') ? spoil(item) : value,
          ]),
        )
      localStorage.pikafish_settings = JSON.stringify(
        spoil(JSON.parse(localStorage.pikafish_settings)),
      )
    }, wrong)
    await page.reload()
    await boardDrawn(page)
  },
)

test('a move counts, and is kept, that is played before there is more than a board', async () => {
  const page = await openPage({ path: 'about:blank' })
  // The route has to stand before the page loads, or the request for the tools would slip past it.
  const letIn = await holdTools(page)
  await page.goto('/')
  await boardDrawn(page)
  await play(page, ['h2e2'])
  // Proves that the tools were still held back when the move was played. The reload comes before
  // letIn too, so the first move has to return from storage.
  expect(await page.getByRole('toolbar').count()).toBe(0)
  await page.reload()
  await boardDrawn(page)
  await play(page, ['h9g7'])
  await page.keyboard.press('ArrowLeft')
  letIn()
  await expect.poll(() => movesOf(page).count()).toBe(2)
  // ArrowLeft went back from h9g7 to h2e2, which is written C2=5: the cannon goes from Red's
  // second file, counted from the right, to the fifth.
  expect(await currentMove(page).textContent()).toContain('C2=5')
  await page.reload()
  await expect.poll(() => movesOf(page).count()).toBe(2)
})

test('a piece stays picked up while everything around the board arrives', async () => {
  const page = await openPage({ path: 'about:blank' })
  const letIn = await holdTools(page)
  await page.goto('/')
  await boardDrawn(page)
  await play(page, ['h2e2'])
  await tapSquare(page, 'h9')
  letIn()
  // Makes sure that the tools arrive between the two taps; otherwise the move could be finished
  // before them and the test would prove nothing.
  await tool(page, 'New').waitFor()
  await tapSquare(page, 'g7')
  await expect.poll(() => movesOf(page).count()).toBe(2)
})

test('the board takes moves after the clock was set back by a day', async () => {
  const page = await openBoard()
  await play(page, ['h2e2'])
  await movesOf(page).first().waitFor()
  await page.evaluate(() => {
    const now = Date.now
    // A day in milliseconds. The clock still runs, but the second move gets an earlier time than
    // the first.
    Date.now = () => now() - 86_400_000
  })
  await play(page, ['h9g7'])
  await movesOf(page).nth(1).waitFor()
})

test('the pages are isolated, and a missing file is no page', async () => {
  const page = await openPage()
  // Browsers grant this only to pages served with the opener and embedder policy headers, and
  // SharedArrayBuffer depends on it.
  expect(await page.evaluate(() => crossOriginIsolated)).toBe(true)
  const missing = await page.request.get('/assets/main-old.js')
  expect(missing.status()).toBe(404)
})
