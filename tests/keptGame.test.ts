/*
 * Follows a game through all that may interrupt it: reloads, a closed browser, a lost connection,
 * a login, another device or a second tab. Games are played on the page, while the account's own
 * requests to the server play the other device and read what was really saved. Nearly every check
 * therefore compares a number of moves, in the list on the page or in the saved record. holdTools
 * keeps back what loads after the board until its returned function is called, which lets a test
 * play before the rest is there.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import type { GameRecord, RecordContent } from '@/core/records/gameRecord'
import { getContentForCloud } from '@/views/main/record/recordContent'
import { endCovered, openPage, picture } from './support/app'
import {
  boardDrawn,
  currentMove,
  goOnWith,
  holdTools,
  movesOf,
  openBoard,
  play,
  tool,
} from './support/boardPage'
import { type Account, newAccount, signInWithPassword } from './support/newAccount'

/**
 * Four moves to build on. In many tests i0h0 follows as the fifth and b9c7 as the sixth, which is
 * where the expected counts of 4, 5 and 6 come from.
 */
const OPENING = ['h2e2', 'h9g7', 'h0g2', 'i9h9']

async function saveBoard(page: Page) {
  await goOnWith(page, 'saveRecord')
  const dialog = page.getByRole('dialog', { name: 'Save game' })
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  // Whoever saves goes on to play, and the first tap would otherwise land on the veil.
  await overlayGone(page)
}

/** The veil under a dialog takes the taps until it has faded. */
const overlayGone = (page: Page) => page.locator('.van-overlay').last().waitFor({ state: 'hidden' })

/** The note is on the last move, which the board shows. */
function contentOf(moves: readonly string[], note = ''): RecordContent {
  // The content is made by the app's own function, so the server gets it in the form that the page
  // would send.
  const game = new Xiangqi()
  for (const move of moves) game.makeMoveByString(move)
  game.moveTree.comment = note
  return getContentForCloud(game)
}

async function savedRecord(account: Account): Promise<GameRecord> {
  // Takes the first record of the list, as an account has one game at a time in these tests. With
  // an empty list this throws, which a caller has to expect while nothing is saved.
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  return account.ask(`/game-records/detail?id=${items[0].id}`)
}

async function openSaved(account: Account): Promise<Page> {
  const { id } = await savedRecord(account)
  return openBoard({ path: `/#/r/${id}`, context: account.browser })
}

/**
 * Asks the server anew with each call, so it can be polled.
 */
const savedMoves = async (account: Account) => (await savedRecord(account)).move_count

/** The browser ends without a word to the page, and is started again. */
async function restart(page: Page): Promise<Page> {
  // The context is taken before the page closes. It outlives the page, and so does what the site
  // has stored in it.
  const context = page.context()
  await page.close()
  const next = await context.newPage()
  await next.goto('/')
  await boardDrawn(next)
  return next
}

test('a saved game goes on saving itself, with its notes', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  await saveBoard(page)
  // Nobody asks for a save from here on: both the move and the note have to reach the server by
  // themselves.
  await play(page, ['i0h0'])
  await page.getByText('Add a note').click()
  await page.keyboard.type('the chariot comes out')
  await expect
    .poll(async () => (await savedRecord(account)).content?.moveTree)
    .toContain('the chariot comes out')
  expect(await savedMoves(account)).toBe(5)
})

test('a saved game is saved with the moves that are played before there is more than a board', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  await saveBoard(page)

  // In the first round the tools come after the move and save it. In the second the page is
  // reloaded before they come, so the move has to be kept over the reload and saved from there.
  for (const [move, isLeft] of [
    ['i0h0', false],
    ['b9c7', true],
  ] as const) {
    // Set up before the reload, so that the requests of the new page are held as well.
    const letIn = await holdTools(page)
    await page.reload()
    await boardDrawn(page)
    await play(page, [move])
    if (isLeft) await page.reload()
    letIn()
    await expect.poll(() => savedMoves(account)).toBe(isLeft ? 6 : 5)
  }
})

test('a game that went on at another device goes on here from there', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  await saveBoard(page)
  const { id, version } = await savedRecord(account)
  const content = contentOf([...OPENING, 'i0h0', 'b9c7'], 'both horses are out')
  // The version goes along with the update, as it does for a device that knows the latest state.
  await account.ask('/game-records/update', { id, version, content })

  const back = await restart(page)
  await movesOf(back).nth(5).waitFor()
  // n2+3 is b9c7, the sixth move, which was never played in this browser. Black counts the files
  // from a, so b is 2 and c is 3.
  expect(await currentMove(back).textContent()).toContain('n2+3')
  await back.getByText('both horses are out').waitFor()
  // This rook reached h0 only through the fifth move, made at the other device. Saving seven moves
  // shows that the game was continued and not replaced.
  await play(back, ['h0h6'])
  await expect.poll(() => savedMoves(account)).toBe(7)
})

test('a game that was deleted at another device can be saved as a new one', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  await saveBoard(page)
  const { id } = await savedRecord(account)
  await account.ask('/game-records/delete', { id })
  // The move sets off the next save, and that is how the page learns that its record is gone.
  await play(page, ['i0h0'])
  await page.getByText('The uploaded game was deleted. Save a copy instead.').waitFor()
  await page.getByRole('toolbar').getByRole('button', { name: 'Save' }).click()
  await page.getByText('Save as new game').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click()
  // Until the copy is there the list is empty and savedMoves fails. Counting that as 0 lets the
  // poll go on.
  await expect.poll(() => savedMoves(account).catch(() => 0)).toBe(5)
})

test('who has to sign in first comes back to the game, and saves it then', async () => {
  // The account exists, but the page is opened without its context, so nobody is signed in there.
  const { email } = await newAccount()
  const page = await openBoard()
  await play(page, OPENING)
  await page.getByRole('toolbar').getByRole('button', { name: 'Save / share' }).click()
  await page.getByRole('menuitem', { name: 'Save to My Games' }).click()
  await page.getByRole('button', { name: 'Sign in' }).click()
  await signInWithPassword(page, email)

  // The dialog has to open by itself after the login, without a second way through the menu.
  const dialog = page.getByRole('dialog', { name: 'Save game' })
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  await dialog.waitFor({ state: 'hidden' })
  await movesOf(page).nth(3).waitFor()
  await page.getByRole('button', { name: 'Save / share · Saved' }).waitFor()
  // The address is the plain board again, with nothing left in it of the action that waited for
  // the login.
  expect(new URL(page.url()).hash).toBe('#/')
})

/** Saves a game with the opening's moves, which whoever has its link may read. */
function shareGame(account: Account): Promise<GameRecord> {
  const title = 'Final of the spring tournament, third board, second game after the break'
  const content = contentOf(OPENING)
  return account.ask('/game-records/create', { title, content, visibility: 'link' })
}

test.each([
  ['phone', 'zh-CN'],
  ['tablet', 'en-US'],
  ['desktop', 'en-US'],
] as const)('a stranger reads a shared game on a %s in %s', async (size, locale) => {
  const owner = await newAccount()
  const { id, share_token } = await shareGame(owner)
  const page = await openBoard({ path: `/#/game/${share_token}`, size, locale })
  await movesOf(page).nth(3).waitFor()
  // A reader may try moves on a game that is not his own.
  await play(page, ['i0h0'])
  await movesOf(page).nth(4).waitFor()
  await picture(page, 'record-shared')

  // The link stays the same, but from now on it is refused to strangers. The page notices at its
  // next load.
  await owner.ask('/game-records/update', { id, visibility: 'private' })
  await page.reload()
  const failure = page.getByRole('alert')
  await failure.waitFor()
  await picture(page, 'record-refused')
  await failure.getByRole('button').last().click()
  await failure.waitFor({ state: 'hidden' })
  // The way out leads to a board at the starting position, or the opening could not be played on
  // it.
  await play(page, OPENING)
  await movesOf(page).nth(3).waitFor()
})

test('what was typed about a game is still there when the page or the session ends before it is saved', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  const dialog = page.getByRole('dialog', { name: 'Save game' })
  const describeGame = async () => {
    await page.getByRole('toolbar').getByRole('button', { name: 'Save / share' }).click()
    await page.getByRole('menuitem', { name: 'Save to My Games' }).click()
  }
  await describeGame()
  await dialog.getByLabel('Title').fill('Final round')
  await endCovered(page)
  await describeGame()
  expect(await dialog.getByLabel('Title').inputValue()).toBe('Final round')
  // The session ends at the server only. The page still takes itself for signed in until its next
  // request is refused.
  await account.ask('/auth/logout', { refresh_token: account.stored.refresh_token })
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  await page.getByText('Your session has expired').waitFor()
  // The first try told of the expired session. The second leads to the login, and the title has to
  // outlast that as well.
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  await page.getByRole('button', { name: 'Sign in' }).click()
  await signInWithPassword(page, account.email)
  expect(await dialog.getByLabel('Title').inputValue()).toBe('Final round')
})

test('who saves a shared game gets a copy, with what was tried on it', async () => {
  const { share_token } = await shareGame(await newAccount())
  const reader = await newAccount()
  const page = await openBoard({ path: `/#/game/${share_token}`, context: reader.browser })
  await movesOf(page).nth(3).waitFor()
  // The fifth move exists only on the reader's board, so a copy with five moves includes what was
  // tried.
  await play(page, ['i0h0'])
  await page.getByRole('button', { name: 'Save to My Games' }).click()
  await page.waitForURL('**/#/r/*')
  await expect.poll(() => savedMoves(reader)).toBe(5)
})

test('who taps before a shared game has come finds the own one as it was', async () => {
  const { share_token } = await shareGame(await newAccount())
  const page = await openBoard()
  // The own game has two moves and another first move than the shared one, so the two can't be
  // taken for each other.
  await play(page, ['b2e2', 'h9g7'])
  await expect.poll(() => movesOf(page).count()).toBe(2)
  await page.goto(`/#/game/${share_token}`)
  await movesOf(page).nth(3).waitFor()
  const letIn = await holdTools(page)
  await page.reload()
  await boardDrawn(page)
  // The board can be played on already, but the shared game has not come yet. This move must end
  // up in neither game.
  await play(page, ['h2e2'])
  letIn()
  await movesOf(page).nth(3).waitFor()
  const next = await restart(page)
  // The plain address brings the own game back. Two moves mean that neither the early tap nor the
  // shared game has replaced it.
  await expect.poll(() => movesOf(next).count()).toBe(2)
})

test('a stranger who saves a shared game finds the copy after the login', async () => {
  const { email } = await newAccount()
  const { share_token } = await shareGame(await newAccount())
  const page = await openBoard({ path: `/#/game/${share_token}` })
  await page.getByRole('button', { name: 'Save to My Games' }).click()
  await page.getByRole('button', { name: 'Sign in' }).click()
  await signInWithPassword(page, email)
  // The address changes to that of a record of one's own, without another click on the save button
  // after the login.
  await page.waitForURL('**/#/r/*')
  await page.getByRole('button', { name: 'Save / share · Saved' }).waitFor()
  expect(await movesOf(page).count()).toBe(4)
})

test('what is played without a connection is saved once there is one', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  await saveBoard(page)
  await page.route('**/api/**', (route) => route.abort())
  // The wait is set up before the move, or the failure could pass unnoticed.
  const failed = page.waitForEvent('requestfailed', (request) => request.url().endsWith('/update'))
  await play(page, ['i0h0'])
  await failed
  // The account's requests don't go through the page's routes, so the server can still be asked
  // while the page is cut off.
  expect(await savedMoves(account)).toBe(4)
  await page.unroute('**/api/**')
  // No further move is made, so the save has to be tried again by the page itself. The long
  // timeout leaves room for the pause before that.
  await expect.poll(() => savedMoves(account), { timeout: 40_000 }).toBe(5)
})

test('the last move before the page goes is saved, and the next visit builds on it', async () => {
  const account = await newAccount()
  const page = await openBoard({ context: account.browser })
  await play(page, OPENING)
  await saveBoard(page)
  await play(page, ['i0h0'])
  // The move has to be in the list before the page is left. The guide is another document, so
  // going there ends this one with its save perhaps still to come.
  await movesOf(page).nth(4).waitFor()
  await page.goto('/guide/')
  await expect.poll(() => savedMoves(account)).toBe(5)

  await page.goto('/')
  await boardDrawn(page)
  await play(page, ['b9c7'])
  // The visit has to start from the five moves that were saved in leaving, and add the sixth to
  // the same record.
  await expect.poll(() => savedMoves(account)).toBe(6)
})

test('a position that is being set up is still there when its page comes back', async () => {
  const page = await openBoard({ size: 'phone' })
  await tool(page, 'Edit').click()
  await page.getByRole('button', { name: 'Clear' }).click()
  await page.reload()
  // The button belongs to setting up, so finding it shows that the page came back in that state.
  await page.getByRole('button', { name: 'Clear' }).waitFor()
  // A game that can't be opened leaves it there.
  await page.goto('/#/game/gone')
  await page.getByRole('alert').getByRole('button').last().click()
  await page.getByRole('button', { name: 'Clear' }).waitFor()
  // The login page brings it back as well.
  await page.goto('about:blank')
  await page.goto('/#/?pendingAction=saveRecord')
  await page.getByRole('button', { name: 'Done' }).click()
  // The advisor that stands there in a whole game is gone.
  await play(page, ['e0f0'])
  await expect.poll(() => movesOf(page).count()).toBe(1)

  // With a move played, setting up is over, and a reload has to show the game and not the editor.
  await page.reload()
  await boardDrawn(page)
  await tool(page, 'Edit').waitFor()
})

test('two tabs with the same game don’t write over each other, and both go on', async () => {
  const account = await newAccount()
  await shareGame(account)
  const first = await openSaved(account)
  await movesOf(first).nth(3).waitFor()
  // Both tabs now hold the same state of the record. The first to save makes the other's outdated.
  const second = await openSaved(account)
  await movesOf(second).nth(3).waitFor()
  await play(second, ['i0h0'])
  await goOnWith(second, 'saveNow')
  await second.getByText('Saved to the cloud').waitFor()

  // Another fifth move than in the second tab, so the two games contradict each other and the save
  // has to be refused.
  await play(first, ['c3c4'])
  await goOnWith(first, 'saveNow')
  await first.getByText('Save it as a new game, or reopen it').waitFor()
  await picture(first, 'record-changed')
  expect(await savedMoves(account)).toBe(5)

  const save = first.getByRole('button', { name: 'Save / share' })
  await save.click()
  await picture(first, 'record-changed-menu')
  await first.getByRole('menuitem', { name: 'Reopen' }).click()
  const question = first.getByRole('alertdialog')
  await question.waitFor()
  await picture(first, 'record-reopened')
  await question.getByRole('button', { name: 'Reopen' }).click()
  // R1=2 is i0h0, the move from the second tab. Both tabs had five moves, so only its name tells
  // whose game was kept.
  await movesOf(first).getByText('R1=2').waitFor()
  await overlayGone(first)
  await play(first, ['b9c7'])
  await movesOf(first).nth(5).waitFor()
  await goOnWith(first, 'saveNow')
  // The sixth move is saved without complaint, so the tab goes on from the record that it
  // reopened.
  await expect.poll(() => savedMoves(account)).toBe(6)
})

test.each([
  ['at first', true],
  ['later', false],
])(
  'what is played %s on the position of a link is there after a reload',
  async (_when, isEarly) => {
    const page = await openPage({ path: 'about:blank' })
    // The hold is set before the first visit. In the later case it is lifted at once, and the move
    // waits for the toolbar; otherwise the move is played while only the board is there.
    const letIn = await holdTools(page)
    if (!isEarly) letIn()
    await page.goto('/#/4k4/9/9/9/9/9/9/9/9/3K5 w')
    await boardDrawn(page)
    if (!isEarly) await page.getByRole('toolbar').waitFor()
    await play(page, ['d0d1'])
    // With the first move the position leaves the address. After the reload the game can only come
    // from what the browser kept.
    await page.waitForURL(/#\/$/)
    letIn()
    await page.reload()
    await movesOf(page).first().waitFor()
  },
)

test('a link that lost its end takes no game away, and asks nothing', async () => {
  const page = await openBoard()
  // Ten moves, a game worth losing sleep over if the broken link were to replace it.
  await play(page, [...OPENING, 'i0h0', 'c6c5', 'h0h6', 'b9c7', 'b0c2', 'c9e7'])
  await movesOf(page).nth(9).waitFor()
  // Only three of the ten ranks are left, so this is no position. The page has to say so, clear
  // the address and keep all ten moves.
  await page.goto('/#/4k4/9/9')
  await page.getByText('Invalid FEN').waitFor()
  await page.waitForURL(/#\/$/)
  expect(await movesOf(page).count()).toBe(10)
})

test('no link from elsewhere shares a game', async () => {
  const account = await newAccount()
  // Created without a visibility, the game is private.
  const { id } = await account.ask<GameRecord>('/game-records/create', {
    title: 'Prepared at home',
    content: contentOf(OPENING),
  })
  // The address asks for sharing, as if someone had just come back from a login. It has to be
  // dropped from the address without being carried out, and the reload below must not bring it
  // back.
  const link = `/#/r/${id}?pendingAction=shareRecord`
  const page = await openBoard({ path: link, context: account.browser })
  await page.waitForURL(`**/#/r/${id}`)
  await movesOf(page).nth(3).waitFor()
  await page.reload()
  await movesOf(page).nth(3).waitFor()
  expect(await savedRecord(account)).toMatchObject({ visibility: 'private' })
})
