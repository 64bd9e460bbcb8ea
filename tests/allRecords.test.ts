/*
 * Drives the game list in a real browser while the same account also talks to the server directly,
 * which lets a test play a second device. Each test makes its own accounts and fills a book
 * through newBook, so the counts it expects are exact. Changes made in the page are mostly checked
 * by asking the server again, and changes made on the server by waiting for the page to show them.
 * The order of the two sides matters: an update sent before the page has loaded, or after a form
 * has closed, would no longer produce the conflict under test.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { endCovered, openPage, picture } from './support/app'
import { newAccount, signInWithPassword } from './support/newAccount'
import { newBook } from './support/newBook'

const rows = (page: Page) => page.locator('[id^=record-]')
/**
 * The exact match matters because "Select" is also the start of "Select page" and "Select all 45
 * games", and a loose name would match several buttons at once.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The games of a page follow by themselves, so the first one tells which page it is. */
async function waitForFirst(page: Page, title: string) {
  // This is a substring test, so "Round 1" would also accept "Round 12". It is enough to tell the
  // first page, which starts at Round 1, from the second, which starts at Round 21.
  await expect.poll(() => rows(page).first().textContent()).toContain(title)
}

test('games chosen on several pages are filed together, taken out again and deleted', async () => {
  const account = await newAccount()
  await newBook(account, 45)
  for (const title of ['Endings', 'To learn']) await account.ask('/collections/create', { title })
  const page = await openPage({
    path: '/#/records/all?sort=created_at_asc',
    context: account.browser,
  })
  // Asks the server anew on each call and turns the collections into a title-to-count object, so
  // one toEqual also notices a collection that should not be there.
  const counts = async () => {
    const collections = await account.ask<Collection[]>('/collections/my')
    return Object.fromEntries(collections.map(({ title, item_count }) => [title, item_count]))
  }

  await button(page, 'Select').click()
  // One game is chosen on the first page and must stay chosen when the page changes: 1 here and
  // the 20 of the second page make the 21 expected below.
  await rows(page).nth(2).click()
  await button(page, 'Next page').click()
  // Without this wait, "Select page" could still act on the first page, whose 20 games already
  // include the chosen one, and the total would be 20.
  await waitForFirst(page, 'Round 21')
  await button(page, 'Select page').click()
  await page.getByText('21 games selected').waitFor()
  await picture(page, 'records-select')
  await button(page, 'Add to collection').click()
  const picker = page.getByRole('dialog', { name: 'Add 21 games' })
  for (const name of ['Endings', 'To learn']) await picker.getByLabel(name).check()
  await picker.getByRole('button', { name: 'Add' }).click()
  await page.getByText('Added 21 games to 2 collections').waitFor()
  expect(await counts()).toEqual({ 'Spring Open': 45, Endings: 21, 'To learn': 21 })

  await rows(page).first().hover()
  await rows(page).first().getByRole('button', { name: 'Collections' }).click()
  const memberships = page.getByRole('dialog', { name: 'Collections' })
  // The first row is one of the 21 games just filed. Taking it out of one collection lowers
  // Endings to 20 and must leave the other two counts alone.
  await memberships.getByLabel('Endings').uncheck()
  await memberships.getByRole('button', { name: 'Confirm' }).click()
  await page.getByText('Updated').waitFor()
  expect(await counts()).toEqual({ 'Spring Open': 45, Endings: 20, 'To learn': 21 })

  await button(page, 'Select').click()
  // This choice reaches past the 20 rows on show to all 45 games. The click on the first row then
  // takes that one out again, which leaves 44 to delete.
  await page.getByRole('button', { name: 'Select all 45 games' }).click()
  await page.getByText('45 games selected').waitFor()
  await rows(page).first().click()
  await button(page, 'Delete').click()
  await page.getByText('Delete 44 games?').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await page.getByText('Deleted 44 games').waitFor()
  // The page that was shown is no more.
  await expect.poll(() => rows(page).count()).toBe(1)
  // The single game left fits on the first page, so the address must have dropped its page
  // parameter.
  expect(page.url()).not.toContain('page=')
})

test('details that another device has given a game stay when it is edited in an older list', async () => {
  const account = await newAccount()
  await newBook(account, 1)
  const page = await openPage({ path: '/#/records/all', context: account.browser })
  await waitForFirst(page, 'Round 1')
  // Reads the stored game from the server, not from the page. The account owns one game, so the
  // first item is the right one.
  const game = async () =>
    (await account.ask<{ items: GameRecord[] }>('/game-records/list')).items[0]
  const { id } = await game()
  const elsewhere = { tags: ['endgame'], red_player: 'Lin', visibility: 'link' }
  // Sent after the list has loaded, so the page still holds the game without these details when
  // the form opens.
  await account.ask('/game-records/update', { id, ...elsewhere })

  const form = page.getByRole('dialog', { name: 'Edit game info' })
  const edit = async () => {
    await rows(page).first().hover()
    await rows(page).first().getByRole('button', { name: 'Edit' }).click()
  }
  await edit()
  await form.getByLabel('Title').fill('Final')
  // The title is typed before the newer tags are seen to arrive, so the refresh must fill in the
  // tags without undoing the typing.
  await expect.poll(() => form.getByLabel('Tags').inputValue()).toBe('endgame')

  await account.ask('/game-records/update', { id, black_player: 'Xu' })
  await endCovered(page)
  // No Save is pressed between the two openings, yet the final check expects the title "Final"
  // from the first one.
  await edit()
  await expect.poll(() => form.getByLabel('Black').inputValue()).toBe('Xu')
  await form.getByLabel('Tags').fill('endgame cup')
  await form.getByRole('button', { name: 'Game details' }).click()
  await form.getByLabel('Venue').fill('Hangzhou')
  const meta = { event: 'Spring Open', round: '7' }
  // Changes the same fields while the form is open, so saving has to merge. The form started from
  // the tag "endgame" and added "cup", while the server replaced "endgame" with "rook": the result
  // is "rook", "cup". In meta, event and round come from here and place from the form.
  await account.ask('/game-records/update', { id, tags: ['rook'], meta })
  await form.getByRole('button', { name: 'Save' }).click()
  await form.waitFor({ state: 'hidden' })
  // toMatchObject ignores further fields of the game, but compares the tags array in full,
  // including its order.
  expect(await game()).toMatchObject({
    ...elsewhere,
    black_player: 'Xu',
    title: 'Final',
    tags: ['rook', 'cup'],
    meta: { ...meta, place: 'Hangzhou' },
  })

  await edit()
  // The game disappears while its form is open, so the save is what discovers the loss and must
  // report it.
  await account.ask('/game-records/delete', { id })
  await form.getByLabel('Tags').fill('lost')
  await form.getByRole('button', { name: 'Save' }).click()
  await page.getByText('This game no longer exists').waitFor()
})

test('the address keeps search, sort and page, and "back" from a game leads to its row', async () => {
  const account = await newAccount()
  await newBook(account, 45)
  const page = await openPage({ path: '/#/records', context: account.browser, size: 'phone' })
  await page.getByPlaceholder('Search').fill('round')
  await page.getByPlaceholder('Search').press('Enter')
  await page.getByText('Recently added').tap()
  await page.getByRole('menuitemradio', { name: 'Oldest added' }).tap()
  await waitForFirst(page, 'Round 1')
  await page.getByLabel('Go to page').last().fill('2')
  await page.getByLabel('Go to page').last().press('Enter')
  // Page 2 holds Rounds 21 to 40, so Round 33, opened below, is on it.
  await waitForFirst(page, 'Round 21')
  await picture(page, 'records-all')

  // Search, sort and page are part of the address, and a reload has to restore the same list from
  // there.
  await page.reload()
  await waitForFirst(page, 'Round 21')
  await page.getByText('Round 33', { exact: true }).tap()
  // The position counts through the whole search result of 45, not through the 20 rows of the
  // page, where this game would be thirteenth.
  await page.getByText('33/45').waitFor()
  await page.goBack()
  await expect.poll(() => page.getByText('Round 33', { exact: true }).isVisible()).toBe(true)
  await expect.poll(() => page.url()).toMatch(/all\?q=round&sort=created_at_asc&page=2$/)
})

test('who signs in next finds neither the tags nor the choice of the account before', async () => {
  const [before, next] = [await newAccount(), await newAccount()]
  const book = await newBook(before, 1)
  const { items } = await before.ask<{ items: GameRecord[] }>(`/collections/detail?id=${book}`)
  const [{ id, version }] = items
  await before.ask('/game-records/update', { id, version, tags: ['cup'] })
  const page = await openPage({ path: '/#/records/all', context: before.browser })
  await button(page, 'Tag').waitFor()
  await button(page, 'Select').click()
  await rows(page).first().click()
  await page.getByText('1 games selected').waitFor()

  // A second tab of the same browser context shares cookies and storage with the first, so signing
  // in here changes the account under a page that is still open.
  const tab = await page.context().newPage()
  await tab.goto('/auth/#/login')
  await signInWithPassword(tab, next.email)
  // This has to come before the count below, because count() answers at once and does not wait for
  // the old account's list to go.
  await page.getByText('No games yet').waitFor()
  expect(await button(page, 'Tag').count()).toBe(0)
  // The button reads "Select" again once the choice has ended, so its return shows that selecting
  // did not carry over.
  await button(page, 'Select').waitFor()
})

test('a game that another device has filed meanwhile outlives the deletion of its whole page', async () => {
  const account = await newAccount()
  const book = await newBook(account, 3)
  const games = async () => (await account.ask<{ items: GameRecord[] }>('/game-records/list')).items
  const [filed, ...others] = (await games()).map(({ id }) => id)
  const ids = { collection_id: book, game_record_ids: [filed, ...others] }
  // newBook files its games, so they are taken out of the book first; otherwise the uncategorized
  // list would be empty.
  await account.ask('/collections/batch-remove-items', ids)
  const path = '/#/records/all?mode=uncategorized'
  const page = await openPage({ path, context: account.browser })
  // All three rows must be there before "Select page", or fewer games would be chosen.
  await rows(page).nth(2).waitFor()
  await button(page, 'Select').click()
  await button(page, 'Select page').click()
  // Filed after the choice was made, so the page asks to delete a game whose state it no longer
  // knows.
  await account.ask('/collections/add-item', { collection_id: book, game_record_id: filed })

  const remove = async (question: string) => {
    // Both the bar and the dialog have a Delete button; the .acts scope picks the one that opens
    // the question.
    await page.locator('.acts').getByRole('button', { name: 'Delete' }).click()
    const dialog = page.getByRole('dialog', { name: question })
    await dialog.getByRole('button', { name: 'Delete' }).click()
  }
  await remove('Delete 3 games?')
  await page.getByText('1 game has changed elsewhere').waitFor()
  await page.getByText('2 games selected').waitFor()
  // One changed game holds back the whole batch: nothing is deleted, and the choice shrinks from 3
  // to the 2 unchanged games for a second try.
  expect(await games()).toHaveLength(3)
  await remove('Delete 2 games?')
  await page.getByText('No matching games').waitFor()
  expect((await games()).map(({ id }) => id)).toEqual([filed])
})
