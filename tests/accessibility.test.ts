/*
 * Runs axe-core in a browser over the application's screens, its dialogs and menus, and the pages
 * beside it. One long test per screen size goes through them with a single account, so later steps
 * rest on what earlier ones left behind, such as the book and the played moves. visit loads an
 * address, lookInto opens something and closes it again, and both have the page judged by
 * findObstacles through look. The last test leaves axe aside and reads the status texts.
 */
import axe from 'axe-core'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { VNode } from 'vue'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { openPage } from './support/app'
import { openBoard, play, tool } from './support/boardPage'
import { type Account, newAccount } from './support/newAccount'
import { newBook } from './support/newBook'
import { newNotebook } from './support/newNotebook'
import { studyCard } from './support/studyCard'

declare global {
  // Lets the callbacks that run inside the page use window.axe with its types, once the source has
  // been put in.
  interface Window {
    axe: typeof axe
  }
}

/** Addresses, each with a heading by which its screen is known. */
const SCREENS = {
  '/#/settings': 'Settings',
  '/#/settings/play': 'Play vs AI',
  '/#/settings/analysis': 'Analysis & markers',
  '/#/settings/display': 'Display & language',
  '/#/settings/sound': 'Sound & animation',
  '/#/settings/about': 'About',
  '/#/settings/play/advanced': 'Advanced',
  '/#/settings/analysis/advanced': 'Browser support',
  '/#/records': 'Library',
  '/#/records/all': 'All games',
  '/#/records/collections': 'All collections',
  '/#/records/recent': 'Recently read',
  '/#/account/delete': 'Delete account',
  '/#/feedback': 'Feedback',
  '/#/settings/skins/edit/new': 'My board',
}
const PAGES = {
  '/auth/': 'Sign in',
  '/auth/#/setup-profile': '',
  '/legal/agreement.html': '',
  '/legal/privacy-en.html': 'Privacy Policy',
  '/browser-help.html': '',
  '/setup-guide/': '',
  '/guide/': '',
}

/** What keeps people out who can't see the page, or not well. */
async function findObstacles(page: Page): Promise<string[]> {
  // Going to an address that differs only after the # keeps the document and the axe in it, while
  // a full load drops both. Asking first also keeps repeated polls from putting the source in
  // again.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source)
  const { violations } = await page.evaluate(() => window.axe.run())
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id} ${html}`))
}

/** While a screen loads, some of it is pale for a moment. */
const look = (page: Page, name: string) =>
  expect.poll(() => findObstacles(page), { message: name, timeout: 20_000 }).toEqual([])

async function visit(page: Page, path: string, heading: string) {
  await page.goto(path)
  // Without this wait axe could judge the screen that was there before.
  await page.getByRole('heading', { name: heading }).first().waitFor()
  await look(page, path)
  // The wait above takes a heading of any level, so this checks separately that the screen has
  // exactly one main title.
  expect(await page.getByRole('heading', { level: 1 }).count(), `titles of ${path}`).toBe(1)
}

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).or(page.getByRole('menuitem', { name })).first().click()

/** What opens is looked at and closed again. */
async function lookInto(page: Page, button: string | RegExp, title?: string) {
  await press(page, button)
  const dialog = page.getByRole('dialog', { name: title })
  // With a title, only the dialog of that name will do. Without one, it is whichever open dialog
  // or menu comes last in the document.
  const opened = title ? dialog : dialog.or(page.getByRole('menu')).last()
  await opened.waitFor()
  await look(page, String(button))
  await page.keyboard.press('Escape')
  // Until it is gone it could catch the next press, or be judged together with the next screen.
  await opened.waitFor({ state: 'hidden' })
}

/** Addresses under which strangers read a collection and the first of its games. */
async function shareBook(account: Account, id: string) {
  const book = await account.ask<Collection>('/collections/update', { id, is_public: true })
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  // The id and the version come from the list fetched just before, so the change names the state
  // of the game that it is based on.
  const change = { id: items[0].id, version: items[0].version, visibility: 'link' }
  const game = await account.ask<GameRecord>('/game-records/update', change)
  return { collection: `/#/collection/${book.share_token}`, game: `/#/game/${game.share_token}` }
}

/** No server asks for an update yet. */
const requireUpdate = (page: Page) =>
  page.locator('#app').evaluate((root: Element & { _vnode?: VNode }) => {
    // Vue keeps the root's vnode on the element it is mounted in, and Pinia registers itself there
    // as $pinia. So the stores can be reached from outside the application's modules.
    const pinia = root._vnode?.component?.appContext.config.globalProperties.$pinia
    if (!pinia) throw new Error('The application has no stores')
    // Written into the live state, so that the screen follows without being loaded again.
    pinia.state.value.clientConfig.fresh = {
      update: { status: 'required', latest_version: '9.0', notes: 'Reads every older game' },
    }
  })

test.each(['phone', 'desktop'] as const)(
  'axe-core finds nothing serious on any screen of a %s',
  async (size) => {
    const account = await newAccount()
    // Three games, which the button named 1/3 counts further down.
    const book = await newBook(account, 3)
    const cards = await newNotebook(account, [studyCard()])
    // Half faded, anything is too pale.
    const context = { ...account.browser, reducedMotion: 'reduce' as const }
    const page = await openPage({ size, context })

    await visit(page, '/', 'Qivora')
    await lookInto(page, 'Menu')
    // lookInto has closed the menu with Escape, so it must be opened again before its entry can be
    // pressed.
    await press(page, 'Menu')
    await lookInto(page, 'What the buttons do', 'What the buttons do')
    await lookInto(page, 'Import')
    await tool(page, 'Edit').click()
    await page.getByRole('heading', { name: 'Edit position' }).waitFor()
    await look(page, 'editor')
    await page.getByRole('button', { name: 'Cancel' }).click()
    await play(page, ['h2e2', 'h9g7'])
    await tool(page, 'Analyze').click()
    // The analysis runs until a first pass is shown. The same button then ends it, so that axe
    // judges lines that have stopped growing.
    await page.locator('.thinking .pass').first().waitFor()
    await tool(page, 'Analyze').click()
    await look(page, 'analysis')
    await press(page, 'Save / share')
    await lookInto(page, 'Share / export', 'Share / export')
    await press(page, 'Save / share')
    await lookInto(page, 'Save to My Games', 'Save game')

    await visit(page, '/#/settings/board', 'Board & pieces')
    await lookInto(page, /^Board skin/)
    await visit(page, `/#/records/collection/${book}`, 'Spring Open')
    await lookInto(page, 'More')
    await visit(page, `/#/c/${book}/1`, 'Qivora')
    await lookInto(page, '1/3')
    const shared = await shareBook(account, book)
    await visit(page, shared.collection, 'Spring Open')
    await visit(page, shared.game, 'Qivora')
    await visit(page, `/#/study/${cards}`, 'Red to move')
    await visit(page, '/#/profile', 'Account')
    await lookInto(page, /^Nickname/)
    for (const [path, heading] of Object.entries(SCREENS)) await visit(page, path, heading)

    // A page of its own, since the account's page above doesn't begin as a newcomer's.
    const newcomer = await openPage({ size, newcomer: true, context })
    await newcomer.getByRole('dialog', { name: 'Let the engine analyze' }).waitFor()
    await look(newcomer, 'guide')
    await requireUpdate(newcomer)
    await newcomer.getByRole('heading', { name: 'Update required' }).waitFor()
    await look(newcomer, 'update')
  },
  600_000,
)

test('axe-core finds nothing serious on the pages beside the application', async () => {
  const page = await openPage({ path: '/auth/', size: 'phone' })
  for (const [path, heading] of Object.entries(PAGES)) await visit(page, path, heading)
})

test('screen readers are told the move that the board shows, and the end of the game', async () => {
  // Black's king stands on d9, and the rook on a8 holds the rank below it. When the other rook
  // goes from i0 to i9 it gives check along the top rank, which is mate. Files count from Red's
  // right, so i is file 1 and the nine steps forward read R1+9.
  const page = await openBoard({ path: '/#/3k5/R8/9/9/9/9/9/9/9/4K3R w' })
  const said = (words: string) =>
    page.getByRole('status').getByText(words, { exact: true }).waitFor()
  await play(page, ['i0i9'])
  await said('R1+9, Black is checkmated')
  // One step back leads to the position before the only move, so the text must change from the
  // mate to the start.
  await page.keyboard.press('ArrowLeft')
  await said('Starting position')
})
