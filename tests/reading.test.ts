/*
 * Reads through collections of games as a user does: leafing, choosing from the contents, signing
 * in halfway and trying moves out. newBook fills a collection with numbered games, so the bar, the
 * title and the note tell which game is on the board. Other changes, such as deleting or sharing a
 * game's collection, go straight to the server through account.ask while the page is open or
 * before it is. Much of it guards one promise: moves and notes of the user outlive leafing,
 * reloads and shifted numbers.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { GameRecord } from '@/core/records/gameRecord'
import { type PageOptions, endCovered, openPage, picture } from './support/app'
import { boardDrawn, movesOf, play, tool } from './support/boardPage'
import { type Account, newAccount, signInWithPassword } from './support/newAccount'
import { newBook } from './support/newBook'

/**
 * Ten moves of one line, red and black in turn. One test plays the first three and later the other
 * seven, so they have to stay in this order.
 */
const TRIES = 'h2e2 h9g7 h0g2 i9h9 i0h0 c6c5 h0h6 b9c7 b0c2 c9e7'.split(' ')

/**
 * The options come last, so a test can pass an empty context to read without being signed in.
 */
const openBook = (account: Account, id: string, options: PageOptions = {}) =>
  openPage({ path: `/#/c/${id}/1`, context: account.browser, ...options })

const bar = (page: Page, text: string) => page.locator('.banner', { hasText: text })

test('leafs through a book as fast as one taps, and never shows another game', async () => {
  const account = await newAccount()
  const page = await openBook(account, await newBook(account, 300))
  await bar(page, '1/300').waitFor()
  const next = page.getByRole('button', { name: 'Next game' })
  // The clicks don't wait for the games to load. From game 1, thirty of them have to end at 31,
  // whatever order the replies come in.
  for (let taps = 0; taps < 30; taps += 1) await next.click()
  await bar(page, '31/300').getByText('Round 31').waitFor()
  await expect.poll(() => page.locator('textarea').inputValue()).toBe('This is game 31')
  await picture(page, 'reading')

  // The signs stand close together, and a press beside one still means it.
  const sign = await page.getByRole('button', { name: 'Previous game' }).evaluate((button) => {
    // The range measures the sign itself, which can be narrower than its button. The click then
    // lands 6 pixels to the right of its middle and still has to go back from 31 to 30.
    const range = document.createRange()
    range.selectNodeContents(button)
    const { x, y, width, height } = range.getBoundingClientRect()
    return { x: x + width / 2, y: y + height / 2 }
  })
  await page.mouse.click(sign.x + 6, sign.y)
  await bar(page, '30/300').getByText('Round 30').waitFor()

  // Goes on in the middle of editing, from a cleared board, and expects the usual tools with the
  // next game.
  await tool(page, 'Edit').click()
  await page.getByRole('button', { name: 'Clear' }).click()
  await next.click()
  await tool(page, 'Edit').waitFor()
})

test('the board stays where it is when the game of an address comes with its bar', async () => {
  const account = await newAccount()
  const id = await newBook(account, 2)
  const page = await openPage({ path: 'about:blank', context: account.browser })
  let letIn = () => {}
  // The function given to a promise runs at once, so letIn is the real release before any request
  // can wait for it. Until it is called, the board stands without its game and bar, and its place
  // can be measured.
  const wanted = new Promise<void>((resolve) => (letIn = resolve))
  await page.route(/\/api\/game-records/, async (route) => {
    await wanted
    await route.continue()
  })
  await page.goto(`/#/c/${id}/1`)
  await boardDrawn(page)
  const place = () => page.locator('.board-slab').boundingBox()
  const before = await place()
  letIn()
  await bar(page, '1/2').waitFor()
  expect(await place()).toEqual(before)
})

test('goes on from the contents, past a game that is gone, and back to the place in the list', async () => {
  const account = await newAccount()
  const id = await newBook(account, 60)
  const page = await openBook(account, id, { size: 'phone' })
  await bar(page, '1/60').waitFor()
  // With one game to a page, page 44 holds just game 44.
  const place = `/collections/detail?id=${id}&page=44&page_size=1`
  const { items } = await account.ask<{ items: GameRecord[] }>(place)
  await account.ask('/game-records/delete', { id: items[0].id })

  await page.getByRole('button', { name: '1/60' }).click()
  const contents = page.getByRole('dialog', { name: 'Spring Open' })
  await contents.getByPlaceholder('Filter by title / players').fill('round 43')
  await picture(page, 'reading-contents')
  await contents.getByRole('button', { name: 'Round 43' }).click()
  await bar(page, '43/60').waitFor()
  const next = page.getByRole('button', { name: 'Next game' })
  // Game 44 is gone but keeps its number, so the next step leads to 45 of 60 and not to 44 of 59.
  await next.click()
  await page.getByText('Could not open this game').waitFor()
  await next.click()
  await bar(page, '45/60').getByText('Round 45').waitFor()

  await page.getByRole('button', { name: 'Spring Open' }).click()
  // Game 45 is on the third page of the list, and the way back has to open that one instead of the
  // first.
  await page.waitForURL(`**/#/records/collection/${id}?page=3&*`)
})

test('whoever isn’t signed in can do so, and reads on in the own book', async () => {
  const account = await newAccount()
  const page = await openBook(account, await newBook(account, 3), { context: {} })
  await page.getByRole('button', { name: 'Sign in' }).click()
  await signInWithPassword(page, account.email)
  // The book opens without going to its address again.
  await bar(page, '1/3').waitFor()
})

test('reads what somebody shared, and leaves it as it is', async () => {
  const account = await newAccount()
  const id = await newBook(account, 3)
  await account.ask('/collections/update', { id, is_public: true })
  // No account is given, so this reader isn't signed in. Sorted by title downwards, the three
  // games are Round 3, 2 and 1, and the second place is Round 2 either way.
  const page = await openPage({
    path: `/#/c/${id}/2?sort=title_desc`,
    size: 'phone',
    locale: 'zh-CN',
  })
  await bar(page, '2/3').waitFor()
  await bar(page, '分享的棋谱（只读）').getByText('Round 2').waitFor()
  await picture(page, 'reading-shared')
})

test('moves that were tried out on an own game are never lost by the next one', async () => {
  const account = await newAccount()
  const page = await openBook(account, await newBook(account, 2))
  await bar(page, '1/2').waitFor()
  await boardDrawn(page)
  // Three moves go without a question, and 'Undo' brings them back along with their game. All ten
  // moves raise the question whether to save.
  await play(page, TRIES.slice(0, 3))
  await movesOf(page).nth(2).waitFor()
  const next = page.getByRole('button', { name: 'Next game' })
  await next.click()
  await bar(page, '2/2').waitFor()
  await page.getByRole('button', { name: 'Undo' }).click()
  await bar(page, '1/2').getByText('Round 1').waitFor()
  await expect.poll(() => movesOf(page).count()).toBe(3)

  await play(page, TRIES.slice(3))
  await movesOf(page).nth(9).waitFor()
  await next.click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Save', exact: true }).click()
  await bar(page, '2/2').waitFor()
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  // The ten moves are saved to the first game, and the second one has none. Sorting by text is
  // enough here, as 0 comes before 10.
  expect(items.map(({ move_count }) => move_count).toSorted()).toEqual([0, 10])
})

test('a note stays on the board after a reload, whatever its address leads to by then', async () => {
  const account = await newAccount()
  await newBook(account, 4)
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  const page = await openPage({ path: '/#/all/2', context: account.browser })
  const note = page.locator('textarea')
  const question = page.getByRole('alertdialog')
  await bar(page, '2/4').getByText(items[1].title).waitFor()
  await note.fill('My own note')
  // With the first game deleted, the address of place 2 leads to the third game. The note belongs
  // to the second, which has to stay on the board and is now 1 of 3.
  await account.ask('/game-records/delete', { id: items[0].id })
  await endCovered(page)
  await bar(page, '1/3').getByText(items[1].title).waitFor()
  expect([await note.inputValue(), await question.count()]).toEqual(['My own note', 0])

  // Leaving the game is what raises the question; the return to the page didn't.
  await page.getByRole('button', { name: 'Next game' }).click()
  await question.getByRole('button', { name: "Don't save" }).click()
  await bar(page, '2/3').getByText(items[2].title).waitFor()
  // The same with an address that names a single game and a move in it.
  await page.goto(`/#/r/${items[3].id}?path=h2e2`)
  await page.getByText(items[3].title).first().waitFor()
  await note.fill('My own note')
  await endCovered(page)
  await tool(page, 'New').waitFor()
  expect([await note.inputValue(), await question.count()]).toEqual(['My own note', 0])
})

test('whoever comes back from another screen finds the board, and nothing that lay over it', async () => {
  const account = await newAccount()
  const page = await openBook(account, await newBook(account, 2), { size: 'phone' })
  // Expects an open dialog, leaves it for the settings by the hash alone, and comes back through
  // the history.
  const goAwayAndBack = async () => {
    await page.getByRole('dialog').waitFor()
    await page.evaluate(() => void (location.hash = '#/settings'))
    await page.getByRole('heading', { name: 'Settings' }).waitFor()
    await page.goBack()
  }
  await page.getByRole('button', { name: '1/2' }).click()
  await goAwayAndBack()
  // A click waits until nothing covers the button, so it would time out if the contents still lay
  // over the board. The last click of the test checks the same for the game info.
  await page.getByRole('button', { name: 'Next game' }).click()
  await bar(page, '2/2').waitFor()

  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  await page.goto(`/#/r/${items[0].id}`)
  const info = page.getByRole('button', { name: /^Game info/ })
  await info.click()
  await goAwayAndBack()
  await info.click()
})
