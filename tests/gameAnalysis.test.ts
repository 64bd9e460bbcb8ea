/*
 * Lets the real engine analyse a short game and checks what becomes of the results: they outlast a
 * reload, the work goes on behind a closed dialog, and neither a new move nor the next game of a
 * collection is held up by it. openGame returns only once the engine is ready, because each test
 * starts an analysis right after it. start chooses the depth, which decides whether the analysis
 * is soon over or still running while the test goes on.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { START_FEN } from '../src/core/board/position'
import { Xiangqi } from '../src/core/game/xiangqi'
import type { Collection } from '../src/core/records/collection'
import { openPage, type PageOptions, picture } from './support/app'
import { play } from './support/boardPage'
import { newAccount } from './support/newAccount'
import { browserWithGame } from './support/storedGame'

/** Red leaves a cannon to the rook. */
const MOVES = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'b2b9', 'a9b9', 'a0a1', 'b9b3']

function game(): Xiangqi {
  // The eight moves are played from the starting position, which makes nine positions to analyse.
  // That is the 9 in the texts below.
  const played = new Xiangqi()
  for (const move of MOVES) played.makeMoveByString(move)
  return played
}

const entry = (page: Page) => page.locator('.move-list .analysis')
const dialog = (page: Page) => page.getByRole('dialog', { name: 'Game analysis' })
/** Of the moves that are marked. */
const marks = (page: Page) =>
  page.locator('.move-list li', { has: page.locator('.badge') }).allInnerTexts()

async function openGame(options: PageOptions = {}): Promise<Page> {
  // The options come last, so a caller's own context replaces the one with the stored game.
  const page = await openPage({ context: browserWithGame(game()), ...options })
  // Readiness is read from the app's Pinia store. Until the app is mounted the fallbacks make the
  // result undefined, so the wait goes on instead of failing.
  await page.waitForFunction(() => {
    const app = document.querySelector('#app') ?? {}
    const { $pinia } = Reflect.get(app, '__vue_app__')?.config.globalProperties ?? {}
    return $pinia?._s.get('engine')?.isEngineReady
  })
  return page
}

/** Asks for an analysis of a certain depth, however long it takes. */
async function start(page: Page, depth: number) {
  await dialog(page).getByRole('spinbutton', { name: 'Time per move' }).fill('0')
  await dialog(page).getByRole('spinbutton', { name: 'Max depth' }).fill(String(depth))
  await dialog(page).getByRole('button', { name: 'Start' }).click()
}

test('a game that was analysed shows its results, and has the same marks after a reload', async () => {
  const page = await openGame()
  await entry(page).click()
  await page.getByRole('button', { name: 'Quick analysis' }).click()
  await picture(page, 'game-analysis-start')
  await start(page, 8)
  await page.getByText('Avg. loss').first().waitFor()
  await page.locator('.move-list .badge').first().waitFor()
  const marked = await marks(page)
  // C8+7 is b2b9: file b is the eighth from red's right, and the cannon goes seven ranks ahead.
  // The rook takes it with a9b9.
  expect(marked.join()).toContain('C8+7')

  await page.reload()
  // No analysis is started after the reload, so the marks have to come from what was kept.
  await expect.poll(() => marks(page)).toEqual(marked)
  await expect.poll(() => entry(page).innerText()).toBe('Analysis results')
})

test('an analysis goes on behind the game, until a move changes it', async () => {
  const page = await openGame({ size: 'phone' })
  await entry(page).tap()
  await page.getByRole('button', { name: 'Thorough analysis' }).tap()
  // The depth has to keep the engine busy through all the steps below, where the entry still reads
  // 0/9.
  await start(page, 30)
  await dialog(page)
    .getByText(/Position [1-7] \/ 9/)
    .waitFor()
  await picture(page, 'game-analysis')
  await dialog(page).getByRole('button', { name: 'Close' }).tap()
  await dialog(page).waitFor({ state: 'hidden' })
  // Stepping back only looks at another position and changes nothing in the game, so the analysis
  // must go on.
  await page.keyboard.press('ArrowLeft')
  await entry(page).getByText('Analyzed 0/9').tap()
  await dialog(page).getByRole('button', { name: 'Close' }).tap()
  await dialog(page).waitFor({ state: 'hidden' })

  // One step back the rook stands on b9 again and black is to move. b9b8 departs from the b9b3
  // that was played, and so changes the game.
  await play(page, ['b9b8'])
  await expect.poll(() => entry(page).innerText()).toBe('Review')
  expect(await page.getByText('Game analysis canceled').count()).toBe(0)
})

test('the next game comes without a question while this one is being analysed', async () => {
  const account = await newAccount()
  const { id } = await account.ask<Collection>('/collections/create', { title: 'Cup' })
  // The records are stored as standing at the start, before the first move.
  const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }
  const content = { v: 2, ...game().serializeMoveTreeParts(), ptr }
  const records = ['Round 1', 'Round 2'].map((title) => ({ title, content }))
  await account.ask('/game-records/batch-create', { records, collection_id: id })
  const page = await openGame({ path: `/#/c/${id}/1`, context: account.browser })
  // Each save of a record takes half a second longer, so the next game is asked for while saving
  // is slow.
  await page.route('**/api/game-records/update', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.continue()
  })
  await page.locator('.banner', { hasText: '1/2' }).waitFor()
  await entry(page).click()
  await page.getByRole('button', { name: 'Quick analysis' }).click()
  await start(page, 17)
  // From the second position on, at least one has been dealt with and there is something to save.
  await dialog(page)
    .getByText(/Position [2-7] \/ 9/)
    .waitFor()
  await dialog(page).getByRole('button', { name: 'Close' }).click()
  await page.getByRole('button', { name: 'Next game' }).click()
  // No dialog is answered between the click and this banner, so a question would make the wait run
  // out.
  await page.locator('.banner', { hasText: '2/2' }).waitFor({ timeout: 10_000 })
})
