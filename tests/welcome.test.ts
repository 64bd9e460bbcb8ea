/*
 * Checks what greets a newcomer: the guide to the engine, the hint about the menu and the offer to
 * install. Several tests are about when the guide has to hold back, and they run the page's clock
 * by hand so that waiting takes no real time. For that the clock is installed before the
 * application loads, which is why they open another page first.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { holdTime, openPage, picture } from './support/app'
import { boardDrawn, goOnWith, holdTools, tool } from './support/boardPage'
import { fingerOn } from './support/fingerOn'
import { newAccount } from './support/newAccount'
import { browserWithGame } from './support/storedGame'

const guide = (page: Page) => page.getByRole('dialog', { name: 'Let the engine analyze' })
const menuHint = (page: Page) => page.getByRole('status').filter({ hasText: 'Library, recently' })
const installHint = (page: Page) => page.getByRole('region', { name: 'Install Qivora' })

/** As a browser does soon after it has opened the page. */
const offerInstallation = (page: Page) =>
  page.evaluate(() => {
    // Scripts can dispatch a plain event under this name, so the two members that a browser would
    // supply are attached to it as stubs.
    const event = new Event('beforeinstallprompt', { cancelable: true })
    window.dispatchEvent(Object.assign(event, { prompt: () => {}, userChoice: {} }))
  })

test('every visit has one greeting, and the first of them is the guide', async () => {
  const page = await openPage({ newcomer: true })
  // One entry for each visit: the guide, twice the hint about the menu, then the offer to install.
  // The reload at the end of a round begins the next visit.
  for (const greeting of [guide, menuHint, menuHint, installHint]) {
    await boardDrawn(page)
    // The event is lost with each reload, so it is repeated. It comes in all four rounds, yet the
    // offer may appear just in the last.
    await offerInstallation(page)
    await greeting(page).waitFor()
    // Adds up all three greetings, so a second one beside the expected one would give 2 and fail.
    const shown = [guide, menuHint, installHint].map((other) => other(page).count())
    expect((await Promise.all(shown)).reduce((sum, count) => sum + count)).toBe(1)
    await picture(page, 'welcome')
    await page.reload()
  }
})

test.each(['phone', 'tablet', 'desktop'] as const)(
  'the guide leads a newcomer on a %s from the first score to his own game',
  async (size) => {
    const page = await openPage({ newcomer: true, size })
    const next = page.getByRole('button', { name: 'Next', exact: true })
    await guide(page).waitFor()
    await picture(page, 'guide-analyze')
    await tool(page, 'Analyze').click()
    // The name holds the score, such as "Red 35" or "Red -12". The long timeout leaves the engine
    // time to load and to search.
    await page.getByRole('dialog', { name: /^Red -?\d+$/ }).waitFor({ timeout: 60_000 })
    await picture(page, 'guide-score')
    await next.click()
    await picture(page, 'guide-panels')
    await next.click()
    await picture(page, 'guide-entry')
    await page.getByRole('dialog').getByRole('button', { name: 'Import game' }).click()
    await page.getByRole('dialog', { name: 'Now your own game' }).waitFor({ state: 'detached' })
    await page.getByRole('textbox').first().waitFor()
  },
)

test('the guide waits until a menu is closed that a newcomer has opened', async () => {
  const page = await openPage({ newcomer: true, path: 'about:blank' })
  await page.clock.install()
  await holdTime(page)
  await page.goto('/')
  const save = tool(page, 'Save / share')
  // On a slow machine the guide would be there first. So the page gets hardly more time than it takes to draw.
  while (!(await save.isVisible())) {
    // Each round gives the page 1 ms on its own clock but 20 ms of real time. It can load and draw
    // while its timers hardly advance.
    await page.clock.runFor(1)
    await page.waitForTimeout(20)
  }
  // A dispatched event goes without the checks that Playwright makes before a click, so it doesn't
  // wait for the button to settle while time is held.
  await save.dispatchEvent('click')
  const menu = page.getByRole('menuitem').first()
  await menu.waitFor()
  // Five seconds on the page's clock with the menu open: the menu has to stay and the guide has to
  // keep away.
  await page.clock.runFor(5000)
  expect([await menu.isVisible(), await guide(page).count()]).toEqual([true, 0])
  await page.keyboard.press('Escape')
  await page.clock.runFor(1000)
  await guide(page).waitFor()
})

test('the guide ends with its screen, and greets nobody who came for a certain game', async () => {
  const page = await openPage({ newcomer: true })
  await guide(page).waitFor()
  // Changing the hash leaves the screen without a reload, so the guide has to close by itself.
  await page.evaluate(() => (location.hash = '#/settings'))
  await guide(page).waitFor({ state: 'detached' })

  const other = await openPage({ newcomer: true, path: 'about:blank' })
  await other.clock.install()
  // The position in the link stands for a game that somebody came for. Five seconds later there
  // must still be no guide.
  await other.goto('/#/4k4/4a4/3a5/9/9/9/9/4B4/4A4/4K4 w')
  await boardDrawn(other)
  await other.clock.runFor(5000)
  expect(await guide(other).count()).toBe(0)
})

test('the guide waits for a game that the engine can score', async () => {
  // The rook goes from a1 to a9 and gives check along the top rank, while the one on i8 covers the
  // rank below. That is mate, so there is nothing left to score.
  const game = new Xiangqi('3k5/8R/9/9/9/9/9/9/R8/4K4 w')
  game.makeMoveByString('a1a9')
  const context = browserWithGame(game)
  const page = await openPage({ newcomer: true, path: 'about:blank', context })
  await page.clock.install()
  await page.goto('/')
  await boardDrawn(page)
  await page.clock.runFor(5000)
  expect(await guide(page).count()).toBe(0)
  // Steps back to the position before the mate, where the game is still open. Now the guide may
  // come.
  await page.keyboard.press('ArrowLeft')
  await page.clock.runFor(5000)
  await guide(page).waitFor()
})

test('the guide waits until a newcomer has done what he signed in for', async () => {
  const { browser: context } = await newAccount()
  const page = await openPage({ newcomer: true, path: '/legal/privacy-en.html', context })
  await page.clock.install()
  // Holds the tools back until letIn is called. The first five seconds pass in between, while what
  // the user signed in for can't be finished.
  const letIn = await holdTools(page)
  await goOnWith(page, 'saveRecord')
  await boardDrawn(page)
  await page.clock.runFor(5000)
  letIn()
  const dialog = page.getByRole('dialog', { name: 'Save game' })
  await dialog.waitFor()
  // The guide has to keep away as long as the save dialog is open, and comes after Escape has
  // closed it.
  await page.clock.runFor(5000)
  expect(await guide(page).count()).toBe(0)
  await page.keyboard.press('Escape')
  await guide(page).waitFor()
})

test('the menu comes in from the edge, and shows what the buttons do', async () => {
  const page = await openPage({ size: 'phone' })
  await tool(page, 'Menu').waitFor()
  const finger = await fingerOn(page)
  // The finger starts 5 pixels from the left edge and moves 85 to the right but just 5 down, which
  // makes it a sideways swipe.
  await finger.down({ x: 5, y: 500 })
  for (const x of [20, 50, 90]) await finger.move({ x, y: 505 })
  await finger.up()
  await page.getByRole('button', { name: 'What the buttons do' }).click()
  const legend = page.getByRole('dialog', { name: 'What the buttons do' })
  await legend.waitFor()
  const rows = await legend.getByRole('listitem').allInnerTexts()
  // parseInt reads the number at the start of a row, so the rows have to count 1, 2, 3 and so on
  // without a gap.
  expect(rows.map((row) => parseInt(row, 10))).toEqual(rows.map((_, index) => index + 1))
  expect(rows.join()).toContain('Analysis panel on the left')

  // Moves the keyboard focus on twice, so that the picture is taken in that state.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await picture(page, 'tour')
  await page.keyboard.press('Escape')
  await legend.waitFor({ state: 'detached' })
})
