/*
 * Follows a mistake from the board into a study collection and back, with sign-in, a shared game,
 * a second device, several books and practice in between. Each test makes its own accounts on the
 * server, so the card lists it compares hold nothing from other tests. The page is driven through
 * its buttons, while account.ask reads the server's state or changes it behind the page's back.
 * The Save button doubles as a sign of state: it reads Saved once the card is there, and then
 * opens it.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '../src/core/game/xiangqi'
import type { Collection } from '../src/core/records/collection'
import type { GameRecord } from '../src/core/records/gameRecord'
import { getContentForCloud } from '../src/views/main/record/recordContent'
import { openPage, picture } from './support/app'
import { boardDrawn, goOnWith, openBoard, play } from './support/boardPage'
import { type Account, newAccount, signInWithPassword } from './support/newAccount'
import { newNotebook } from './support/newNotebook'
import { browserWithGame } from './support/storedGame'
import { studyCard } from './support/studyCard'

/** Black leaves a cannon where Red's takes it. */
const MOVES = ['h2e2', 'h7h3']

/**
 * Gives the same two moves that other tests tap on the board. Black has just answered, so Red is
 * to move in the final position.
 */
function gameWithMistake(): Xiangqi {
  const game = new Xiangqi()
  for (const move of MOVES) game.makeMoveByString(move)
  return game
}

/**
 * Asks for position records only, so whole games saved to the same account don't show up among the
 * cards.
 */
const cardsOf = async (account: Account) => {
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list?kind=position')
  return items
}
/**
 * The exact match matters: otherwise "Save" would also find the button that reads "Saved", and
 * waiting for either state would prove nothing.
 */
const saveButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a mistake becomes a card, through the login page and on without another tap', async () => {
  const account = await newAccount()
  const page = await openPage({ context: browserWithGame(gameWithMistake()) })
  await saveButton(page, 'Save').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Sign in' }).click()
  await signInWithPassword(page, account.email)
  // Nothing clicks Save a second time after the login, so the pending action must have been
  // carried through it.
  await saveButton(page, 'Saved').waitFor()
  await picture(page, 'study-card-saved')

  const [card, ...others] = await cardsOf(account)
  expect(others).toEqual([])
  // The card asks for the position before the mistake: Black is to move, and h7h3 is what was
  // played there. The winning chance comes from analysis and may be any number.
  expect(card).toMatchObject({
    title: 'Untitled game, move 1, Black to move',
    meta: { side: 'b', played_move: 'h7h3', win_before: expect.any(Number) },
  })

  // A card that is there already opens instead of being doubled.
  await saveButton(page, 'Saved').click()
  await page.waitForURL('**/#/records/collection/**')
  await page.getByText('Black to move').waitFor()
  await picture(page, 'study-card-opened')

  // One that is gone can be saved again.
  await page.getByRole('button', { name: 'Delete', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  // The click returns before the server has deleted the card, hence the polling.
  await expect.poll(() => cardsOf(account)).toEqual([])
  await page.goBack()
  await saveButton(page, 'Save').waitFor()
})

test('who reads a shared game keeps a mistake in it, though the login page comes between', async () => {
  const owner = await newAccount()
  const game = gameWithMistake()
  const { share_token } = await owner.ask<GameRecord>('/game-records/create', {
    title: 'Final',
    visibility: 'link',
    content: getContentForCloud(game),
  })
  const reader = await newAccount()
  // No account is passed to the browser, so the reader starts signed out and meets the login only
  // on saving.
  const page = await openBoard({ path: `/#/game/${share_token}` })
  await saveButton(page, 'Save').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Sign in' }).click()
  await signInWithPassword(page, reader.email)
  await saveButton(page, 'Saved').waitFor()
  // An array in toMatchObject must have the same length too, so this also rules out a second card.
  expect(await cardsOf(reader)).toMatchObject([{ title: 'Final, move 1, Black to move' }])
})

test('a card goes into the mistake book that another device has made meanwhile', async () => {
  const account = await newAccount()
  const page = await openPage({ path: '/#/records', context: account.browser })
  // The page has to learn that there are no collections before one is made elsewhere; without this
  // wait it might already see the new one.
  await page.getByText('No collections yet').waitFor()
  await account.ask('/collections/create', { title: 'Mine', kind: 'study' })
  // Only the hash changes, so the application keeps running with the list it loaded earlier. A
  // full load would fetch the new book and miss the case.
  await page.goto('/#/')
  await boardDrawn(page)
  await play(page, MOVES)
  await saveButton(page, 'Save').click()
  await saveButton(page, 'Saved').waitFor()
  expect(await account.ask('/collections/my?kind=study')).toMatchObject([{ title: 'Mine' }])

  // The other device deletes the card, and this one can save it again.
  const [{ id }] = await cardsOf(account)
  // Goes past the page, which still shows Saved. Following that button then leads to a book
  // without cards.
  await account.ask('/game-records/delete', { id })
  await saveButton(page, 'Saved').click()
  await page.getByText('No position cards yet').waitFor()
  await page.goBack()
  await saveButton(page, 'Save').waitFor()
})

test('with several mistake books the player chooses one, and practises from the board', async () => {
  const account = await newAccount()
  // It takes two books to bring up the choice; with a single one, as in the test before, the card
  // goes straight in.
  for (const title of ['Openings', 'Endgames']) {
    await account.ask<Collection>('/collections/create', { title, kind: 'study' })
  }
  const page = await openBoard({ context: account.browser })
  await play(page, MOVES)
  await saveButton(page, 'Save').click()
  // A locator is looked up anew at each use, so the same one serves after the reload.
  const sheet = page.getByRole('dialog', { name: 'Choose a mistake book' })
  await sheet.waitFor()
  await picture(page, 'study-notebooks')
  await sheet.getByRole('button', { name: 'Endgames' }).click()
  await saveButton(page, 'Saved').waitFor()

  await page.reload()
  await saveButton(page, 'Save').click()
  // Endgames was created second but now comes first, because it was used last.
  const first = await sheet.getByRole('listitem').first().innerText()
  expect(first).toMatch(/^Endgames\s+last used · already in$/)
  await picture(page, 'study-notebooks-known')
  await sheet.getByRole('button', { name: 'Endgames' }).click()
  await page.getByText('Already in your mistake book').waitFor()

  const [card, ...others] = await cardsOf(account)
  // Choosing the book that already holds the card must not have added another.
  expect(others).toEqual([])
  await page.goto(`/#/r/${card.id}`)
  await page.getByText('Black to move', { exact: true }).waitFor()
  await picture(page, 'study-card-on-board')
  await page.getByRole('button', { name: 'Practice', exact: true }).click()
  await page.waitForURL('**/#/study/card/**')
})

test('what practice found out about a card doesn’t keep the board from saving it', async () => {
  const account = await newAccount()
  const notebook = await newNotebook(account, [studyCard({ meta: { side: 'w' } })])
  const [{ id }] = await cardsOf(account)
  const page = await openBoard({ path: `/#/r/${id}`, context: account.browser })
  await page.getByRole('button', { name: 'Practice', exact: true }).click()
  await page.waitForURL('**/#/study/card/**')
  await boardDrawn(page)
  // The wait starts before the move, since a quick reply could otherwise pass unnoticed. The same
  // goes for the detail request below.
  const saved = page.waitForResponse('**/api/game-records/update')
  await play(page, ['e3e4'])
  await saved
  const caughtUp = page.waitForResponse('**/api/game-records/detail?**')
  await page.getByRole('button', { name: 'Analyze on board' }).click()
  // The board must have fetched the record with the practice results before it saves; saving
  // earlier would test a different case.
  await caughtUp

  await play(page, ['h2e2', 'h9g7'])
  await goOnWith(page, 'saveNow')
  await page.getByText('Saved to the cloud').waitFor()
  const { items } = await account.ask<{ items: GameRecord[] }>(
    `/game-records/list?collection_id=${notebook}`,
  )
  // The rate for e3e4 was written during practice, and the board's later save with two other moves
  // must leave it in place.
  expect(items).toMatchObject([{ meta: { move_win_rates: { e3e4: expect.any(Number) } } }])
})

test('finds the right answers to a card that has none, when its address asks for them', async () => {
  const account = await newAccount()
  const game = gameWithMistake()
  // The tree is serialized as JSON text, so it is parsed here to be spread into the content
  // object.
  const parts = JSON.parse(game.serializeMoveTree())
  const { id } = await account.ask<GameRecord>('/game-records/create', {
    title: 'Card',
    kind: 'position',
    fen: game.getFen(),
    content: { v: 2, ...parts, ptr: JSON.parse(game.serializeMoveTreePtr()) },
    meta: { side: 'w', played_move: 'h2e2', note: 'kept' },
  })
  // A plain page of the same origin gives access to its localStorage before the application
  // starts. The next address has another path, so it loads the application, which then reads these
  // settings.
  const page = await openPage({ path: '/legal/privacy-en.html', context: account.browser })
  await page.evaluate(() => {
    const ui_settings = { thoroughMovetime: 0.1, thoroughMaxMoves: 2 }
    localStorage.setItem('pikafish_settings', JSON.stringify({ ui_settings }))
  })
  await page.goto(`/#/r/${id}?fixCard=1`)
  // Two squares, each a file from a to i and a rank digit, as in h2e2. The engine may choose any
  // move, so only the form is checked.
  const move = expect.stringMatching(/^[a-i]\d[a-i]\d$/)
  await expect
    .poll(async () => (await cardsOf(account))[0].meta)
    .toMatchObject({ note: 'kept', best_move: move, accept_moves: expect.arrayContaining([move]) })
})
