/*
 * Plays games on the board and then starts a new one, leaves for another page or follows an
 * address, to check when the page asks before a game is lost and what the answers do. moveCount is
 * the main measure: it keeps the old number while a question is open, drops to 0 once the board is
 * given up, and returns after Undo. Tests with an account also look at savedGames, which asks the
 * server and not the page.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { picture } from './support/app'
import { boardDrawn, movesOf, openBoard, play, tool } from './support/boardPage'
import { type Account, newAccount, signInWithPassword } from './support/newAccount'

/**
 * Five moves a side, so red is to move again afterwards.
 */
const TEN_MOVES = 'h2e2 h9g7 h0g2 i9h9 i0h0 c6c5 h0h6 b9c7 b0c2 c9e7'.split(' ')

const moveCount = (page: Page) => movesOf(page).count()
const question = (page: Page) => page.getByRole('alertdialog')
/**
 * By default a name matches as part of a text and without regard to case, so without exact "Save"
 * would also find "Don't save".
 */
const answer = (page: Page, name: string) =>
  question(page).getByRole('button', { name, exact: true }).click()

async function writeNote(page: Page, text: string) {
  await page.getByText('Add a note').click()
  await page.keyboard.type(text)
}

/** The save button's menu, and one of its choices. */
async function choose(page: Page, name: string) {
  await page.getByRole('button', { name: 'Save / share' }).click()
  await page.getByRole('menuitem', { name }).click()
}

async function confirmSaving(page: Page) {
  const dialog = page.getByRole('dialog', { name: 'Save game' })
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  await dialog.waitFor({ state: 'hidden' })
}

async function savedGames({ ask }: Account) {
  const { items } = await ask<{ items: { title: string; move_count: number }[] }>(
    '/game-records/list',
  )
  return items.map(({ title, move_count }) => `${title}: ${move_count}`)
}

test.each([
  ['phone', 'zh-CN', '不保存，开始新局', '撤销'],
  ['tablet', 'en-US', "Don't save, new game", 'Undo'],
  ['desktop', 'en-US', "Don't save, new game", 'Undo'],
] as const)(
  'on a %s in %s a long game makes way only when asked, and comes back turned as it was',
  async (size, locale, discard, undo) => {
    const page = await openBoard({ size, locale })
    await play(page, TEN_MOVES)
    await page.locator('[data-tour=flip] button').click()
    await page.getByRole('menuitem').last().click()

    const newGame = page.locator('[data-tour=newGame] button')
    // The second click may land while the question is opening. Ten moves after Escape show that
    // neither the clicks nor the key gave the game away.
    await newGame.dblclick()
    await picture(page, 'guard-moves')
    await page.keyboard.press('Escape')
    await question(page).waitFor({ state: 'hidden' })
    expect(await moveCount(page)).toBe(10)

    await newGame.click()
    await answer(page, discard)
    await expect.poll(() => moveCount(page)).toBe(0)
    await picture(page, 'guard-undo')
    await page.getByRole('button', { name: undo }).click()
    await expect.poll(() => moveCount(page)).toBe(10)
    // After a reload the game has to come from what was stored, so Undo must have written it back,
    // together with the way the board was turned.
    await page.reload()
    await expect.poll(() => moveCount(page)).toBe(10)
    expect(await page.evaluate(() => localStorage.getItem('QIVORA_MOVE_TREE_PTR'))).toContain(
      '"flipHorizontal":true',
    )
  },
)

test('the way back covers neither the board nor its buttons on a phone held sideways', async () => {
  const page = await openBoard({
    size: 'phone',
    context: { viewport: { width: 844, height: 390 } },
  })
  await play(page, TEN_MOVES)
  await tool(page, 'New').click()
  await answer(page, "Don't save, new game")
  const covered = await page.getByRole('button', { name: 'Undo' }).evaluate((undo) => {
    const bar = undo.parentElement?.getBoundingClientRect()
    // Compares sideways alone: an element counts as covered as soon as its right edge passes the
    // left edge of the bar that holds Undo.
    return [...document.querySelectorAll('.chess-board, .navigation-bar button')].filter(
      (element) => bar && element.getBoundingClientRect().right > bar.left,
    ).length
  })
  expect(covered).toBe(0)
})

test('a position that was set up by hand makes way only when asked', async () => {
  const page = await openBoard({ path: '/#/4k4/9/9/9/9/9/9/9/9/3K5 w' })
  await tool(page, 'Edit').click()
  // Changing the side to move is enough to make the page ask later; no move is played.
  await page.getByText('Black', { exact: true }).click()
  await page.getByRole('button', { name: 'Done' }).click()
  await tool(page, 'New').click()
  await question(page).waitFor()
})

test('a game that was given up on the way to the library isn’t asked about twice, and can come back', async () => {
  const page = await openBoard({ context: (await newAccount()).browser })
  await play(page, TEN_MOVES.slice(0, 3))
  await writeNote(page, 'My own note')
  await page.goto('/#/records')
  await answer(page, "Don't save")
  await page.waitForURL('**/#/records')
  await page.goto('/#/')
  await tool(page, 'New').click()
  // A question here would hold the count at 3 until the poll ran out, so reaching 0 shows that
  // none came.
  await expect.poll(() => moveCount(page)).toBe(0)
  await page.getByRole('button', { name: 'Undo', exact: true }).click()
  await page.getByText('My own note').first().waitFor()
  await tool(page, 'New').click()
  // Once brought back, the game counts as unsaved again.
  await question(page).waitFor()
})

test('a game that is saved first makes way for the one that was asked for', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, TEN_MOVES)
  await tool(page, 'New').click()
  await answer(page, 'Save')
  await confirmSaving(page)
  await expect.poll(() => moveCount(page)).toBe(0)
  expect(await savedGames(account)).toEqual(['Untitled game: 10'])
})

test('who goes back in place of an answer keeps the game, and isn’t asked any more', async () => {
  const page = await openBoard({ size: 'phone' })
  await play(page, TEN_MOVES)
  // The moves must be on the board before the address changes, or the last count would prove
  // nothing.
  await expect.poll(() => moveCount(page)).toBe(10)
  // Just the part after # changes, so the page isn't loaded anew and can hold the step back with
  // its question.
  await page.goto('/#/game/somebodys')
  await question(page).waitFor()
  await page.goBack()
  await question(page).waitFor({ state: 'hidden' })
  await page.waitForURL(/#\/$/)
  expect(await moveCount(page)).toBe(10)
})

test('a typed address doesn’t stop the way to the login page', async () => {
  const page = await openBoard()
  await play(page, TEN_MOVES)
  await page.goto('/#/game/somebodys')
  // Signing in leaves the board a second time, while the step to the typed address is still held
  // back. It has to go through all the same.
  await answer(page, 'Sign in and save')
  await page.waitForURL('**/auth/**')
})

test('a game of the user that finds no server is asked about, and given up without one', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, TEN_MOVES)
  await choose(page, 'Save to My Games')
  await confirmSaving(page)
  await page.route('**/api/**', (route) => route.abort())
  // The eleventh move exists in the page alone, since requests to the server now fail.
  await play(page, ['i3i4'])

  await tool(page, 'New').click()
  await picture(page, 'guard-offline')
  await answer(page, 'Save')
  await page.getByText('Network error').waitFor()
  // A failed save keeps the board: the eleven moves stay until the user gives them up.
  expect(await moveCount(page)).toBe(11)
  await tool(page, 'New').click()
  await answer(page, "Don't save")
  await expect.poll(() => moveCount(page)).toBe(0)

  await page.unroute('**/api/**')
  // The server still has the ten moves that were saved before the connection was cut.
  expect(await savedGames(account)).toEqual(['Untitled game: 10'])
})

test('what a stranger writes into a shared game becomes theirs, through the login page', async () => {
  const owner = await openBoard({
    context: {
      ...(await newAccount()).browser,
      permissions: ['clipboard-read', 'clipboard-write'],
    },
  })
  await play(owner, ['h2e2'])
  await choose(owner, 'Share / export')
  await picture(owner, 'share-board')
  await owner.getByRole('button', { name: 'Game link' }).click()
  await confirmSaving(owner)
  await owner.getByText('Game link copied').waitFor()
  const link = await owner.evaluate(() => navigator.clipboard.readText())

  // Taking just the hash of the link opens the shared game on the server under test, in a browser
  // that isn't signed in.
  const page = await openBoard({ path: new URL(link).hash })
  await movesOf(page).first().waitFor()
  await writeNote(page, 'the cannon takes the centre')
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('button', { name: 'Library' }).click()
  await picture(page, 'guard-shared')
  await answer(page, 'Save as my copy')

  const reader = await newAccount()
  await signInWithPassword(page, reader.email)
  await boardDrawn(page)
  // The note has to survive the trip through the login page, and the save dialog then opens
  // without being asked for again.
  await page.getByText('the cannon takes the centre').waitFor()
  await confirmSaving(page)
  expect(await savedGames(reader)).toEqual(['Untitled game (copy): 1'])
})
