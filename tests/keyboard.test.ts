/*
 * Drives the app in a browser with key presses and taps, then checks which element holds the
 * focus. Each test opens its own page and depends on the order of its steps, because a press acts
 * on whatever the step before left open or focused. Focus is read through hasFocus, which polls,
 * so a check is also the wait that makes the next press land in the right place. The locators are
 * lazy: they look the element up anew each time, even after the app has redrawn it.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, SIZES } from './support/app'
import { openBoard, tool } from './support/boardPage'
import { newAccount } from './support/newAccount'
import { newBook } from './support/newBook'

declare global {
  interface CloseWatcher {
    requestClose: () => void
  }
  // Optional, because it exists only once the init script of the phone test has run and the page
  // has made a watcher.
  interface Window {
    back?: () => void
  }
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const editorTitle = (page: Page) => page.getByRole('heading', { name: 'Edit position' })
/**
 * The comparison runs inside the page, where document.activeElement lives. Callers must await the
 * result, or the next key may be pressed before the focus has moved.
 */
const hasFocus = (element: Locator) =>
  expect.poll(() => element.evaluate((it) => it === document.activeElement)).toBe(true)

test('the keyboard works what lies on top alone, and returns to where it was', async () => {
  const page = await openBoard()
  // Pressing through a locator focuses the element first, so Menu is the place the focus has to
  // come back to.
  await button(page, 'Menu').press('Enter')
  await hasFocus(page.getByRole('dialog').getByRole('button', { name: 'Sign in' }))
  for (let step = 0; step < 30; step += 1) {
    await page.keyboard.press('Tab')
    // Checked after each Tab, so even one step onto the page behind fails. The dialog has to be
    // rendered outside #app for this to hold.
    expect(await page.locator('#app :focus').count()).toBe(0)
  }
  await page.keyboard.press('Escape')
  await hasFocus(button(page, 'Menu'))
})

test('Escape closes one thing a press', async () => {
  const page = await openPage({ path: '/#/settings/board' })
  const skins = page.getByRole('button', { name: 'Board skin' })
  await skins.press('Enter')
  const browser = page.getByRole('dialog', { name: 'Choose board' })
  await browser.waitFor()
  await page.keyboard.press('Escape')
  // If the first press had closed the settings as well, this button would be gone and the check
  // would fail. Waiting for the dialog to hide keeps the second press from being spent on it.
  await hasFocus(skins)
  await browser.waitFor({ state: 'hidden' })
  await page.keyboard.press('Escape')
  await page.locator('.board-slab').waitFor()
})

test('"back" on a phone closes what is open and stays on the page', async () => {
  const page = await openBoard({ size: 'phone' })
  // A test can't press it: the browser's part is played by the last one that was to be asked.
  await page.addInitScript(() => {
    const { CloseWatcher } = window
    if (!CloseWatcher) throw new Error('This browser has no such thing')
    // Each new watcher points window.back at itself, so a call reaches the one made last, as the
    // browser's own back gesture would.
    window.CloseWatcher = class extends CloseWatcher {
      constructor() {
        super()
        window.back = () => this.requestClose()
      }
    }
  })
  // Init scripts run only when a document loads, so the page that is already open needs a reload
  // to get the replaced class.
  await page.reload()
  // Does nothing while no watcher has been made; the wait for something to hide then fails
  // instead.
  const back = () => page.evaluate(() => window.back?.())

  await button(page, 'Menu').tap()
  await page.getByRole('button', { name: 'Display mode' }).tap()
  const sheet = page.getByRole('dialog', { name: 'Display mode' })
  await sheet.waitFor()
  await back()
  await sheet.waitFor({ state: 'hidden' })

  await tool(page, 'Edit').tap()
  await editorTitle(page).waitFor()
  // The editor is expected to outlast Escape and to close on back alone.
  await page.keyboard.press('Escape')
  await editorTitle(page).waitFor()
  await back()
  await editorTitle(page).waitFor({ state: 'hidden' })
  expect(new URL(page.url()).hash).toBe('#/')
})

test('the focus stays when what had it goes', async () => {
  const page = await openBoard()
  await page.locator('.cloud .row').first().press('Enter')
  await page.getByRole('img', { name: 'Black to move, ' }).waitFor()
  // The focus is expected on the container, not on the row that was pressed for the position
  // before.
  await hasFocus(page.locator('.cloud'))

  await tool(page, 'Edit').press('Enter')
  await hasFocus(editorTitle(page))
  await button(page, 'Cancel').press('Enter')
  await hasFocus(tool(page, 'Edit'))
})

test('the arrow keys go through tabs and menus instead of the game behind them', async () => {
  const page = await openBoard({ size: 'phone' })
  const panel = (name: string) => page.getByRole('tab', { name, exact: true })
  await panel('Engine').press('ArrowRight')
  await hasFocus(panel('ChessDB'))
  await page.locator('.cloud .row').first().waitFor()

  const choice = (name: string) => page.getByRole('menuitem', { name })
  await tool(page, 'Flip').press('Enter')
  await hasFocus(choice('Rotate board'))
  await page.keyboard.press('ArrowDown')
  await hasFocus(choice('Mirror board'))
  await page.keyboard.press('Escape')
  await hasFocus(tool(page, 'Flip'))
})

test('the focus returns from a dialog to the tool that led there', async () => {
  const page = await openBoard()
  await tool(page, 'Save / share').press('Enter')
  await page.getByRole('menuitem', { name: 'Save to My Games' }).press('Enter')
  await page.getByRole('dialog', { name: 'Sign-in required' }).waitFor()
  await page.keyboard.press('Escape')
  await hasFocus(tool(page, 'Save / share'))

  // By way of a sheet that is gone by then.
  await page.keyboard.press('Enter')
  await page.getByRole('menuitem', { name: 'Share / export…' }).press('Enter')
  await page.getByRole('button', { name: 'Animated GIF' }).press('Enter')
  const form = page.getByRole('dialog', { name: 'Generate animated GIF' })
  await hasFocus(form.getByRole('textbox'))
  // Escape has to wait until the sheet has left the document, so that its button can't be what
  // gets the focus back.
  await page.getByRole('button', { name: 'Animated GIF' }).waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await hasFocus(tool(page, 'Save / share'))
})

test('in the library the focus goes from screen to screen, and back to the game that was read', async () => {
  const account = await newAccount()
  await newBook(account, 3)
  const page = await openPage({ path: '/#/records', context: account.browser })
  const game = (name: string) => page.locator('li').getByRole('button', { name, exact: true })
  await button(page, 'New').press('Enter')
  await hasFocus(page.getByRole('textbox', { name: 'Name' }))
  // Keys typed this way go to whatever has the focus, so the check above must come first.
  await page.keyboard.type('Endgames')
  await page.keyboard.press('Enter')
  await hasFocus(button(page, 'New'))
  await button(page, 'Spring Open 3 games').press('Enter')
  await hasFocus(page.getByRole('heading', { name: 'Spring Open', level: 1 }))
  await button(page, 'Select').press('Enter')
  await hasFocus(page.locator('.selection'))
  await button(page, 'Done').press('Enter')
  await hasFocus(page.locator(':has(> .list-tools)'))

  await game('2 Round 2').press('Enter')
  await hasFocus(page.getByRole('heading', { name: 'Qivora' }))
  await page.getByRole('button', { name: 'Spring Open' }).press('Enter')
  await hasFocus(game('2 Round 2'))

  await page.goto('/#/records/all')
  await page
    .locator('li', { hasText: 'Round 2' })
    .getByRole('button', { name: 'Delete' })
    .press('Enter')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).press('Enter')
  // Two games are left, and Round 1 is the second of them. The pressed button went with its row,
  // so the focus needs a new home.
  await game('2 Round 1').waitFor()
  await hasFocus(game('2 Round 1'))
})

test('a note is typed on while the phone is turned', async () => {
  const page = await openBoard({ size: 'phone' })
  await page.getByRole('tab', { name: 'Move', exact: true }).tap()
  const note = page.getByRole('textbox').and(page.locator(':visible'))
  await note.tap()
  await page.keyboard.type('upright, ')
  const { width, height } = SIZES.phone
  await page.setViewportSize({ width: height, height: width })
  // Upright, ChessDB is a tab; its heading shows that the wide layout has taken over.
  await page.getByRole('heading', { name: 'ChessDB' }).waitFor()
  await hasFocus(note)
  // Typed without another tap: the text joins up only if the field kept its content, focus and
  // caret through the change of layout.
  await page.keyboard.type('lying')
  expect(await note.inputValue()).toBe('upright, lying')
})
