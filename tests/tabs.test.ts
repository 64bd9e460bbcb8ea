/*
 * Checks what becomes of a game when several tabs, reloads, links and users share one browser.
 * Records are made through the endpoints, the first tab comes from openBoard, and further tabs
 * open in its context, so that they share localStorage. Which game a tab shows is mostly told by
 * its number of moves: 10 or 11 for the two prepared games, 0 for an empty board. The tests wait
 * for these counts before they close or reload a tab.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import type { GameRecord } from '@/core/records/gameRecord'
import { getContentForCloud } from '@/views/main/record/recordContent'
import { cover, picture } from './support/app'
import { boardDrawn, movesOf, openBoard, play, tool } from './support/boardPage'
import { type Account, PASSWORD, newAccount, signInWithPassword } from './support/newAccount'

/**
 * The two games differ in length, 10 moves and 11, so a count is enough to tell them apart.
 */
const TEN_MOVES = 'h2e2 h9g7 h0g2 i9h9 i0h0 c6c5 h0h6 b9c7 b0c2 c9e7'.split(' ')
const OTHER_MOVES = 'b2e2 b9c7 b0c2 a9b9 a0b0 g6g5 b0b6 h9g7 h0g2 g9e7 c3c4'.split(' ')
/**
 * The link itself holds the position, with just the two kings on the board, so no record has to be
 * loaded for it.
 */
const ENDING = '/#/4k4/9/9/9/9/9/9/9/9/3K5 w'

/**
 * The guard before a game is lost is an alertdialog. Ordinary windows such as the one for saving
 * have the role dialog and aren't found by this.
 */
const question = (page: Page) => page.getByRole('alertdialog')
const answer = (page: Page, name: string) =>
  question(page).getByRole('button', { name, exact: true }).click()
/**
 * Polls, because the moves may appear some time after the action that leads to them.
 */
const expectMoves = (page: Page, count: number) =>
  expect.poll(() => movesOf(page).count()).toBe(count)

/** Another tab of the same browser. */
async function openTab(page: Page, path = '/'): Promise<Page> {
  // A page of the same context shares localStorage with the others but has its own sessionStorage.
  // The given page may be closed already, as its context can still open new ones.
  const tab = await page.context().newPage()
  await cover(page)
  await tab.goto(path)
  await boardDrawn(tab)
  return tab
}

test('a link in a new tab asks before it takes the place of an unsaved game', async () => {
  const account = await newAccount()
  const content = getContentForCloud(new Xiangqi())
  const fields = { title: 'Round 1', content, visibility: 'link' }
  // One record belongs to the user and is opened by its id. The other belongs to a second account
  // and is opened by its share token.
  const own = await account.ask<GameRecord>('/game-records/create', fields)
  const shared = await (await newAccount()).ask<GameRecord>('/game-records/create', fields)
  const page = await openBoard({ size: 'phone', context: account.browser })
  await play(page, TEN_MOVES)
  await expectMoves(page, 10)
  // With its tab closed, the game has to come from what the browser has stored.
  await page.close()

  // Takes the three kinds of link in turn: a position, the user's own record and somebody else's.
  // Cancelling leaves the ten moves as they were, so each round begins with the same unsaved game.
  for (const path of [ENDING, `/#/r/${own.id}`, `/#/game/${shared.share_token}`]) {
    const tab = await openTab(page, path)
    await question(tab).waitFor()
    await picture(tab, 'guard-link')
    await answer(tab, 'Cancel')
    // Cancelling also has to take the link out of the address, or a reload would ask again.
    await tab.waitForURL(/#\/$/)
    await expectMoves(tab, 10)
    await tab.close()
  }
})

test('a copy of a shared game leaves the unsaved one to the next visit', async () => {
  const content = getContentForCloud(new Xiangqi())
  const fields = { title: 'Final', content, visibility: 'link' }
  const shared = await (await newAccount()).ask<GameRecord>('/game-records/create', fields)
  // The visitor isn't the owner of the shared game, which is why the page offers to save a copy.
  const page = await openBoard({ context: (await newAccount()).browser })
  await play(page, TEN_MOVES)
  const tab = await openTab(page, `/#/game/${shared.share_token}`)
  await answer(tab, "Don't save, open")
  // Who has answered isn't asked again.
  await tab.getByRole('button', { name: 'Save to My Games' }).waitFor()
  // After the reload nothing answers a question. If one came up again, it would be in the way of
  // the next click.
  await tab.reload()
  await tab.getByRole('button', { name: 'Save to My Games' }).click()
  await tab.waitForURL('**/#/r/*')
  await tab.getByRole('button', { name: 'Save / share · Saved' }).waitFor()
  await page.close()
  await tab.close()
  // Both tabs are closed by now. A fresh one finds the ten moves, so neither opening nor saving
  // the shared game has used them up.
  await expectMoves(await openTab(page), 10)
})

test('a game that is given up for a shared one stays given up, unless that is taken back', async () => {
  const content = getContentForCloud(new Xiangqi())
  const fields = { title: 'Final', content, visibility: 'link' }
  const shared = await (await newAccount()).ask<GameRecord>('/game-records/create', fields)
  // Reassigned in the loop, as each round goes on in the tab that the one before has opened.
  let page = await openBoard()
  await play(page, TEN_MOVES)
  await expectMoves(page, 10)
  // The order matters. The round with the undo comes first and leaves the ten moves on the board,
  // which the second round needs in order to give them up for good.
  for (const isTakenBack of [true, false]) {
    await page.goto(`/#/game/${shared.share_token}`)
    await answer(page, "Don't save, open")
    await page.getByRole('button', { name: 'Save to My Games' }).waitFor()
    if (isTakenBack) await page.getByRole('button', { name: 'Undo', exact: true }).click()
    await expectMoves(page, isTakenBack ? 10 : 0)
    // The next tab opens while the old one still shows its game, and must agree with it both now
    // and after the old one has closed.
    const next = await openTab(page)
    // By default Playwright closes a page without its beforeunload handlers. With this option they
    // run, as when a user closes the tab.
    await page.close({ runBeforeUnload: true })
    page = next
    await tool(page, 'New').waitFor()
    await expectMoves(page, isTakenBack ? 10 : 0)
  }
})

test('a game that was played on from a shared one is there again after a reload', async () => {
  const content = getContentForCloud(new Xiangqi())
  const fields = { title: 'Final', content, visibility: 'link' }
  const shared = await (await newAccount()).ask<GameRecord>('/game-records/create', fields)
  // Begins at the shared game, so there is no earlier unsaved one and no question before the first
  // move.
  const page = await openBoard({ path: `/#/game/${shared.share_token}`, size: 'phone' })
  await page.getByRole('button', { name: 'Save to My Games' }).waitFor()
  await play(page, TEN_MOVES)
  await expectMoves(page, 10)
  await page.reload()
  // The address still names the shared game after the reload, so the page asks whether that may
  // replace the moves. Cancelling brings them back.
  await answer(page, 'Cancel')
  await page.waitForURL(/#\/$/)
  await expectMoves(page, 10)
})

test('each of two tabs keeps its game, and both are there again after they are closed', async () => {
  const first = await openBoard()
  const second = await openTab(first)
  await play(first, TEN_MOVES)
  await play(second, OTHER_MOVES)
  await expectMoves(second, 11)
  // Reloading the tabs one after the other shows that each finds its own game, and not the one
  // that was played last.
  await first.reload()
  await expectMoves(first, 10)
  await second.reload()
  await expectMoves(second, 11)
  await first.close()
  await second.close()

  // The tabs open one after the other, since each await finishes before the next begins. Both
  // earlier tabs are closed, so the two games have to be shared out between the new ones.
  const tabs = [await openTab(first), await openTab(first)]
  const counts = () => Promise.all(tabs.map((tab) => movesOf(tab).count()))
  // Sorted, because it doesn't matter which tab gets which game. Two tabs with the same game would
  // give 10 and 10, or 11 and 11, and fail.
  await expect.poll(async () => (await counts()).toSorted()).toEqual([10, 11])
})

test('what a second tab begins doesn’t take the place of the first one’s game', async () => {
  const first = await openBoard()
  await play(first, TEN_MOVES)
  // The reload makes the first tab show a game that it has read back, before the second one opens
  // and finds the same.
  await first.reload()
  await expectMoves(first, 10)
  const second = await openTab(first)
  await tool(second, 'New').click()
  await answer(second, "Don't save, new game")
  await expectMoves(second, 0)
  await question(second).waitFor({ state: 'hidden' })
  // A single move makes the second tab's game newer than the ten moves and easy to tell from them.
  await play(second, ['b2e2'])
  await expectMoves(second, 1)
  await cover(second)
  await first.reload()
  await expectMoves(first, 10)
  await first.close()
  // The new tab has to pick up the ten moves of the closed tab, not the one move that the second
  // still shows.
  await expectMoves(await openTab(second), 10)
})

test('a game that one tab gives up is kept for another one, even if that closes at once', async () => {
  const first = await openBoard()
  await play(first, TEN_MOVES)
  await expectMoves(first, 10)
  await cover(first)
  const second = await openTab(first)
  // Both tabs show the same ten moves now, so the first gives up a game that the second still has
  // open.
  await expectMoves(second, 10)
  await tool(first, 'New').click()
  await answer(first, "Don't save, new game")
  await expectMoves(first, 0)
  // Closes right after the first tab has given the game up, with the beforeunload handlers
  // running. The game must outlast both, and the next tab finds it.
  await second.close({ runBeforeUnload: true })
  await expectMoves(await openTab(first), 10)
})

test('a saved game leaves all tabs and the browser with its user', async () => {
  const account = await newAccount()
  const content = getContentForCloud(new Xiangqi())
  const fields = { title: 'Secret preparation', content }
  const { id } = await account.ask<GameRecord>('/game-records/create', fields)
  const first = await openBoard({ path: `/#/r/${id}`, context: account.browser })
  const title = (page: Page) => page.getByText('Secret preparation').first()
  await title(first).waitFor()
  const second = await openTab(first, `/#/r/${id}`)
  await title(second).waitFor()

  // Visits the list of records as well, so that the title has been shown there too before the user
  // signs out.
  await first.goto('/#/records')
  await title(first).waitFor()
  await first.goto('/#/profile')
  await first.getByRole('button', { name: 'Sign out' }).click()
  // The second tab isn't reloaded or touched: the sign-out in the first has to reach it by itself.
  await title(second).waitFor({ state: 'hidden' })
  // Read in the second tab, this covers the localStorage that both share and the sessionStorage of
  // the second. The title must be in neither.
  const stored = () => second.evaluate(() => JSON.stringify([localStorage, sessionStorage]))
  await first.goto('/#/')
  await boardDrawn(first)
  expect(await title(first).isVisible()).toBe(false)
  await picture(first, 'signed-out')
  expect(await stored()).not.toContain('Secret preparation')
})

test('a saved game on which something was tried leaves all tabs with its user, and comes back', async () => {
  const account = await newAccount()
  const fields = { title: 'Secret preparation', content: getContentForCloud(new Xiangqi()) }
  const { id } = await account.ask<GameRecord>('/game-records/create', fields)
  const first = await openBoard({ path: `/#/r/${id}`, context: account.browser })
  const title = (page: Page) => page.getByText('Secret preparation').first()
  await title(first).waitFor()
  await play(first, ['h2e2'])
  await expectMoves(first, 1)
  // The second tab opens the same record and already has the move tried in the first. Its own move
  // makes two, and this later state is the one that has to come back.
  const second = await openTab(first, `/#/r/${id}`)
  await expectMoves(second, 1)
  await play(second, ['h9g7'])
  await expectMoves(second, 2)
  await cover(second)

  await first.goto('/#/profile')
  await first.getByRole('button', { name: 'Sign out' }).click()
  await first.waitForURL(/#\/$/)
  // The array holds the two tabs that were open during the sign-out and one that is opened after
  // it.
  for (const page of [first, second, await openTab(first)]) {
    await tool(page, 'New').waitFor()
    await expectMoves(page, 0)
    expect(await title(page).isVisible()).toBe(false)
  }
  // As from the library, which asks to sign in first.
  await first.goto(`/auth/#/login?redirect=/r/${id}`)
  await signInWithPassword(first, account.email)
  await first.waitForURL(/#\/r\//)
  await title(first).waitFor()
  // The record was saved without moves, so these two can come only from what was kept for the
  // user.
  await expectMoves(first, 2)
})

test('a game whose session has ended is shown to nobody else who signs in, and waits for its user', async () => {
  const account = await newAccount()
  const content = getContentForCloud(new Xiangqi())
  const make = (title: string) =>
    account.ask<GameRecord>('/game-records/create', { title, content })
  const { id } = await make('Secret preparation')
  const first = await openBoard({ path: `/#/r/${id}`, context: account.browser })
  const title = (page: Page) => page.getByText('Secret preparation').first()
  await title(first).waitFor()
  await play(first, ['h2e2', 'h9g7'])
  await expectMoves(first, 2)
  // The second tab shows another record of the same user, with nothing tried on it, so both a
  // changed and an unchanged game are covered.
  const second = await openTab(first, `/#/r/${(await make('Saved preparation')).id}`)
  await second.getByText('Saved preparation').first().waitFor()

  const signIn = async (email: string) => {
    await cover(first)
    // Removes the tokens by hand, so the session is gone without the steps that the sign-out
    // button would take.
    await first.evaluate(() => {
      for (const key of ['access_token', 'refresh_token', 'user_info']) localStorage.removeItem(key)
    })
    await first.goto('/auth/#/login')
    await signInWithPassword(first, email)
    await first.waitForURL(/#\/$/)
    await boardDrawn(first)
  }
  await signIn((await newAccount()).email)
  const third = await openTab(first)
  for (const page of [first, second, third]) {
    await tool(page, 'New').waitFor()
    await expectMoves(page, 0)
    // The word is part of both titles, so one search covers both records.
    expect(await page.getByText('preparation').count()).toBe(0)
    await cover(page)
  }
  // The other user makes a game of their own in the same tab. It mustn't overwrite the one that is
  // waiting.
  await play(first, ['b2e2'])
  await expectMoves(first, 1)
  await signIn(account.email)
  const next = await openTab(first)
  await title(next).waitFor()
  await expectMoves(next, 2)
})

test('a game that was never saved waits for its user, whatever others do on the computer', async () => {
  const [lin, wei] = [await newAccount(), await newAccount()]
  const page = await openBoard()
  const signIn = async ({ email }: Account) => {
    await page.goto('/auth/#/login')
    await signInWithPassword(page, email)
    await page.waitForURL(/#\/$/)
    await tool(page, 'New').waitFor()
  }
  const signOut = async () => {
    await page.goto('/#/profile')
    await page.getByRole('button', { name: 'Sign out' }).click()
    await page.waitForURL(/#\/$/)
  }
  await signIn(lin)
  await play(page, TEN_MOVES)
  await signOut()
  await signIn(wei)
  await expectMoves(page, 0)
  await signOut()
  // A tab without a signed-in user must not show the game either.
  const visitor = await openTab(page)
  await tool(visitor, 'New').waitFor()
  await expectMoves(visitor, 0)
  await visitor.close()

  await signIn(lin)
  await expectMoves(page, 10)
  await signOut()
  // Signed out, the tab still asks about a game here. Giving it up at this point must not take it
  // from its user, who finds the ten moves after the next sign-in.
  await tool(page, 'New').click()
  await answer(page, "Don't save, new game")
  await expectMoves(page, 0)
  await signIn(lin)
  await expectMoves(page, 10)
})

test('who signs in to save a game takes one along that they have made, but none of the last user', async () => {
  const [lin, wei] = [await newAccount(), await newAccount()]
  const page = await openBoard({ context: lin.browser })
  const saveAs = async ({ email }: Account) => {
    await page.goto('/#/profile')
    await page.getByRole('button', { name: 'Sign out' }).click()
    await page.waitForURL(/#\/$/)
    // Plays just the moves that are still missing: with two on the board, the other eight. With
    // all ten there, slice(10) is empty and nothing is played.
    await play(page, TEN_MOVES.slice(await movesOf(page).count()))
    await expectMoves(page, 10)
    await tool(page, 'New').click()
    await answer(page, 'Sign in and save')
    await signInWithPassword(page, email)
  }
  const dialog = page.getByRole('dialog', { name: 'Save game' })
  await play(page, TEN_MOVES.slice(0, 2))
  await expectMoves(page, 2)
  // Moves are added after the sign-out, so the game counts as made by whoever signs in next, and
  // the save dialog opens with all ten.
  await saveAs(wei)
  await dialog.waitFor()
  await expectMoves(page, 10)

  await dialog.getByRole('button', { name: 'Cancel' }).click()
  // This time the ten moves are left from the user before and none is added after the sign-out. So
  // the game is refused and the board ends up empty.
  await saveAs(lin)
  await page.getByText('That game belongs to another user').waitFor()
  await picture(page, 'changed-hands')
  await expectMoves(page, 0)
  expect(await dialog.isVisible()).toBe(false)
})

test('a saved game stays in all tabs when its account is deleted, which had the only other copy', async () => {
  const account = await newAccount()
  const game = new Xiangqi()
  for (const move of TEN_MOVES.slice(0, 3)) game.makeMoveByString(move)
  // The comment is part of the content, so the record holds something that couldn't be found by
  // playing the moves again.
  game.moveTree.comment = 'Nobody else knows this'
  const fields = { title: 'Final round', content: getContentForCloud(game) }
  const { id } = await account.ask<GameRecord>('/game-records/create', fields)
  const first = await openBoard({ path: `/#/r/${id}`, context: account.browser })
  await expectMoves(first, 3)
  const second = await openTab(first, `/#/r/${id}`)
  await expectMoves(second, 3)

  await first.goto('/#/account/delete')
  await first.getByRole('radio', { name: 'Password' }).click()
  // The way to confirm and the field have the same label, so the last match is taken.
  await first.getByLabel('Password', { exact: true }).last().fill(PASSWORD)
  await first.getByRole('button', { name: 'Delete account' }).click()
  // Needs the exact name, as "Delete" would also match the "Delete account" button.
  await first.getByRole('button', { name: 'Delete', exact: true }).click()
  await first.getByText('Account deleted').waitFor()
  // The reload shows that the game has been stored in both tabs. The question at the end shows
  // that it now counts as unsaved.
  for (const page of [first, second]) {
    await page.waitForURL('**/#/')
    await page.reload()
    await expectMoves(page, 3)
    await page.getByText('Final round').first().waitFor()
    await tool(page, 'New').click()
    await question(page).waitFor()
  }
})
