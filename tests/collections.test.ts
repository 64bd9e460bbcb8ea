/*
 * Works through collections of games as their owner and as somebody with the link: nesting,
 * sharing, deleting, ordering and reading. The state lives on the server and is reached in two
 * ways: through the page, as a user would, and through account.ask, which plays another device or
 * checks what was really stored. newChain and newBook prepare it before the page opens. Changes
 * made elsewhere, lost answers and a cut connection then show whether the page notices them and
 * can repeat a request without doing the work twice.
 */
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { type PageOptions, openPage, picture } from './support/app'
import { fingerOn } from './support/fingerOn'
import { type Account, newAccount } from './support/newAccount'
import { newBook } from './support/newBook'

/**
 * The options come last, so a test can replace the account's browser context as well as add a
 * size.
 */
const openCollection = (account: Account, id: string, options: PageOptions = {}) =>
  openPage({ path: `/#/records/collection/${id}`, context: account.browser, ...options })

async function newChain(account: Account, length: number): Promise<string[]> {
  const ids: string[] = []
  for (let level = 1; level <= length; level += 1) {
    // A level needs the id of the one before it, so the requests run in turn. With length 3 the
    // parents are null, the id of Level 1 and the id of Level 2.
    const fields = { title: `Level ${level}`, parent_id: ids.at(-1) ?? null }
    ids.push((await account.ask<Collection>('/collections/create', fields)).id)
  }
  return ids
}

const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })
const titled = (page: Page, name: string) => page.getByRole('heading', { level: 2, name })

async function choose(page: Page, action: string) {
  // exact keeps this from also finding "More actions", the button that belongs to a game.
  await page.getByRole('button', { name: 'More', exact: true }).click()
  await page.getByRole('menuitem', { name: action }).click()
}

/** The server does what it was asked for, but nobody hears of it. */
async function loseAnswer(route: Route) {
  // The request has to be carried out before the abort. Aborting first would be a plain failure,
  // with nothing done that a second try could double.
  await route.fetch()
  await route.abort()
}

async function share(page: Page) {
  await choose(page, 'Share collection')
  const question = dialog(page, 'Share collection')
  await question.getByText('and its subcollections').waitFor()
  await question.getByRole('button', { name: 'Share collection' }).click()
}

test('a tree of collections grows to its twelfth level, is changed, and shrinks again', async () => {
  const account = await newAccount()
  const levels = await newChain(account, 11)
  // Index 10 is Level 11, the deepest one that may still have a collection inside.
  const page = await openCollection(account, levels[10])
  const form = dialog(page, 'New')
  await choose(page, 'New subcollection')
  await form.getByLabel('Name').fill('Level 12')
  await page.route('**/collections/create', loseAnswer, { times: 1 })
  await form.getByRole('button', { name: 'Confirm' }).click()
  await page.getByText('Network error').waitFor()
  // The server already has Level 12 from the first try. Confirming again must lead to that one and
  // not make a second, which the count of 12 below proves.
  await form.getByRole('button', { name: 'Confirm' }).click()
  await page.getByRole('button', { name: 'Level 12' }).click()
  await titled(page, 'Level 12').waitFor()
  expect(await account.ask('/collections/my')).toHaveLength(12)

  await choose(page, 'New subcollection')
  await form.getByLabel('Name').fill('Level 13')
  await form.getByRole('button', { name: 'Confirm' }).click()
  await page.getByText('nested at most 12 levels').waitFor()
  await form.getByRole('button', { name: 'Cancel' }).click()

  await choose(page, 'Rename')
  await dialog(page, 'Rename').getByLabel('Name').fill('The last one')
  await dialog(page, 'Rename').getByRole('button', { name: 'Confirm' }).click()
  await titled(page, 'The last one').waitFor()

  const moving = dialog(page, 'Move collection')
  await choose(page, 'Move to…')
  await moving.getByRole('option', { name: 'The last one' }).click()
  await moving.getByRole('button', { name: 'Confirm' }).click()
  await page.getByText('can’t be moved into itself').waitFor()
  await picture(page, 'collection-move')
  // Without exact this would also fit Level 10 and Level 11.
  await moving.getByRole('option', { name: 'Level 1', exact: true }).click()
  await moving.getByRole('button', { name: 'Confirm' }).click()
  await moving.waitFor({ state: 'hidden' })

  // What lay inside moves up to where the collection stood.
  await page.getByRole('button', { name: 'Back' }).click()
  await page.getByRole('button', { name: 'Level 2' }).click()
  await titled(page, 'Level 2').waitFor()
  await choose(page, 'Delete')
  await dialog(page, 'Delete collection').getByRole('button', { name: 'Delete' }).click()
  await titled(page, 'Level 1').waitFor()
  await page.getByRole('button', { name: 'Level 3' }).waitFor()
  await picture(page, 'collection-tree')
})

test('nobody takes a game in a shared collection for one that only they can see', async () => {
  const account = await newAccount()
  const id = await newBook(account, 1)
  const page = await openCollection(account, id, { size: 'phone' })
  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  const isOpen = async () => {
    const reply = await page.request.get(`/api/game-records/detail?id=${items[0].id}`)
    // The code inside the reply tells whether the game may be read: 0 stands for success.
    return (await reply.json()).code === 0
  }
  // A locator is looked up anew at each use, so it can be made before the dialog exists and serves
  // both visits.
  const form = dialog(page, 'Edit game info')
  const seeGame = async () => {
    await page.goto('/#/records/all')
    await page.getByRole('heading', { name: 'All games' }).waitFor()
    await page.getByRole('button', { name: 'More actions' }).click()
    await page.getByRole('menuitem', { name: 'Edit' }).click()
  }

  await page.context().grantPermissions(['clipboard-write'])
  await share(page)
  await page.getByText('Shared collection').waitFor()
  expect(await isOpen()).toBe(true)
  await seeGame()
  await form.getByText('Anyone with the link to “Spring Open” can see it').waitFor()
  await picture(page, 'collection-shared-game')
  await form.getByRole('button', { name: 'Cancel' }).click()
  await page.reload()
  await page.getByRole('listitem').getByRole('img', { name: 'Anyone with the link' }).waitFor()
  await page.goto('/#/records')
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const row = page.getByRole('listitem').filter({ hasText: 'Spring Open' })
  await row.getByRole('img', { name: 'Anyone with the link' }).waitFor()

  await row.getByRole('button').click()
  await titled(page, 'Spring Open').waitFor()
  await choose(page, 'Stop sharing')
  await dialog(page, 'Stop sharing').getByRole('button', { name: 'Stop sharing' }).click()
  await page.getByText('No longer shared').waitFor()
  // The game follows its collection: it is closed again once sharing ends, without a change to the
  // game itself.
  expect(await isOpen()).toBe(false)
  await seeGame()
  await form.getByText('Only you can see it').waitFor()
})

test('a deletion tells before what goes and what stays', async () => {
  const account = await newAccount()
  const book = await newBook(account, 3)
  const { items } = await account.ask<{ items: GameRecord[] }>(`/collections/detail?id=${book}`)
  const [other] = await newChain(account, 1)
  // Filing the first game elsewhere makes it one that the deletion must spare: of 3 games, 2 go
  // and 1 stays.
  const kept = { collection_id: other, game_record_id: items[0].id }
  await account.ask('/collections/add-item', kept)

  const page = await openCollection(account, book, { size: 'phone' })
  await choose(page, 'Delete')
  const question = dialog(page, 'Delete collection')
  await page.context().setOffline(true)
  await question.getByLabel('Also delete its games').check()
  await question.getByText('Couldn’t count').waitFor()
  // While the number of games is unknown, the deletion can't be confirmed.
  await expect.poll(() => question.getByRole('button', { name: 'Delete' }).isDisabled()).toBe(true)
  await page.context().setOffline(false)
  // Taking the tick away and setting it again starts a new count, now that the connection is back.
  await question.getByLabel('Also delete its games').uncheck()
  await question.getByLabel('Also delete its games').check()
  await question.getByText('its 2 games will be deleted').waitFor()
  await question.getByText('1 of these games are also in other collections').waitFor()
  await picture(page, 'collection-delete')

  // Another device has filed one more of them before the answer comes.
  await account.ask('/collections/add-item', { ...kept, game_record_id: items[1].id })
  // The user has agreed to 2 games, and now just 1 would go. The first Delete therefore removes
  // nothing and shows the new number; the second one agrees to that.
  await question.getByRole('button', { name: 'Delete' }).click()
  await question.getByText('its 1 games will be deleted').waitFor()
  await question.getByRole('button', { name: 'Delete' }).click()
  await page.waitForURL('**/#/records')
  const left = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  // The two games that are also in the other collection stay, and the third is gone.
  const titles = [items[0].title, items[1].title]
  expect(left.items.map(({ title }) => title).toSorted()).toEqual(titles)
})

const sheet = (page: Page) => dialog(page, 'Reorder')

/**
 * The title is matched exactly, since "Round 1" would otherwise also find Round 10 to Round 19.
 */
const rowOf = (page: Page, title: string) =>
  sheet(page).locator('li', { has: page.getByText(title, { exact: true }) })

async function openOrder(page: Page) {
  await page.getByRole('button', { name: 'Default order' }).click()
  await page.getByRole('menuitem', { name: 'Reorder…' }).click()
  await rowOf(page, 'Round 1').waitFor()
}

async function handleOf(page: Page, title: string) {
  const handle = rowOf(page, title).getByRole('button', { name: 'Drag to reorder' })
  // It may still be on its way up with the sheet, or to its place.
  await handle.click({ trial: true })
  // Measured from the corner of the window, as the mouse and the finger need it, so the point
  // holds just until the list scrolls.
  const box = await handle.boundingBox()
  if (!box) throw new Error(`${title} isn't on the page`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** The first titles of the collection, as the server has them. */
async function firstOf(account: Account, id: string, count: number) {
  // Titles are cut down to their numbers, so that an order reads like "60 3 1 4".
  const path = `/collections/detail?id=${id}&page_size=${count}`
  const { items } = await account.ask<{ items: GameRecord[] }>(path)
  return items.map(({ title }) => title.replace('Round ', '')).join(' ')
}

// The order on its way: Round 1 dragged to the third place gives 2 3 1 4; Round 2 dragged to the
// end gives 3 1 4 and so on up to 60 2; Round 60 sent to place 2 gives 3 60 1 4; Round 3 moved
// down by one gives 60 3 1 4.
test('the games of a book are put in order by mouse, buttons and number', async () => {
  const account = await newAccount()
  const id = await newBook(account, 60)
  const page = await openCollection(account, id)
  await openOrder(page)
  const from = await handleOf(page, 'Round 1')
  const to = await handleOf(page, 'Round 3')
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(to.x, to.y, { steps: 5 })
  await picture(page, 'collection-order')
  await page.mouse.up()

  // The same point now holds Round 2, as Round 1 has left the first place.
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // Held 30 pixels above the lower edge, the pointer makes the list scroll until Round 60 comes
  // into view.
  await page.mouse.move(from.x, (page.viewportSize()?.height ?? 0) - 30)
  await rowOf(page, 'Round 60').waitFor()
  // The number before the title is the place. Round 2 moves on while the list scrolls, so the text
  // is read again until it has reached the end.
  await expect.poll(() => rowOf(page, 'Round 2').textContent()).toBe('60Round 2')
  await page.mouse.up()

  await rowOf(page, 'Round 60').getByRole('button', { name: 'Move to' }).click()
  const place = dialog(page, 'Move to position')
  await place.getByRole('spinbutton').fill('2')
  await place.getByRole('button', { name: 'Confirm' }).click()
  // What is arranged by then outlives the page.
  await page.reload()
  // The sheet is open again after the reload without a call to openOrder.
  await rowOf(page, 'Round 3').getByRole('button', { name: 'Move down' }).click()
  await page.route('**/reorder-records', loseAnswer, { times: 1 })
  await sheet(page).getByRole('button', { name: 'Done' }).click()
  await sheet(page).getByRole('button', { name: 'Cancel' }).waitFor()
  // The server has had this order since the first Done. Sending it again must be accepted, and not
  // refused as a change that somebody else made.
  await sheet(page).getByRole('button', { name: 'Done' }).click()
  await sheet(page).waitFor({ state: 'hidden' })
  expect(await firstOf(account, id, 4)).toBe('60 3 1 4')
  await expect.poll(() => page.locator('.record-item').first().textContent()).toContain('Round 60')
})

test('an order that somebody changed meanwhile is refused, and the first one holds', async () => {
  const account = await newAccount()
  const id = await newBook(account, 3)
  const page = await openCollection(account, id, { size: 'phone' })
  await openOrder(page)
  const finger = await fingerOn(page)
  // Both points are taken before the finger goes down, since the rows move once a drag has begun.
  const [from, to] = [await handleOf(page, 'Round 1'), await handleOf(page, 'Round 3')]
  await finger.down(from)
  await finger.move({ x: from.x, y: from.y + 20 })
  await finger.move(to)
  await finger.up()
  expect(await rowOf(page, 'Round 1').textContent()).toBe('3Round 1')

  const { items } = await account.ask<{ items: GameRecord[] }>(`/collections/detail?id=${id}`)
  // The page is about to propose 2 3 1, while this turns 1 2 3 on the server into 3 2 1. The
  // proposal comes second and is refused.
  const item_ids = items.map((item) => item.id).toReversed()
  await account.ask('/collections/reorder-items', { collection_id: id, item_ids })
  await sheet(page).getByRole('button', { name: 'Done' }).click()
  await page.getByText('Refresh before changing the order').waitFor()
  await picture(page, 'collection-refused')
  await sheet(page).getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => page.locator('.record-item').first().textContent()).toContain('Round 3')
  expect(await firstOf(account, id, 3)).toBe('3 2 1')
})

test('reading leads back to the row, and a search and a page to their games', async () => {
  const account = await newAccount()
  const page = await openCollection(account, await newBook(account, 45), { size: 'tablet' })
  await page.getByRole('button', { name: 'Next page' }).click()
  await page.getByRole('button', { name: 'Round 27' }).click()
  // The place is counted over the whole collection of 45, not over the page of the list.
  await page.locator('.banner', { hasText: '27/45' }).waitFor()
  await page.goBack()
  await page.locator('.focused', { hasText: 'Round 27' }).waitFor()
  await picture(page, 'collection-back')
  await page.getByRole('button', { name: 'Continue: game 27' }).waitFor()
  // Fits Round 4 and Round 40 to Round 45, which makes 7; case doesn't matter. The results start
  // at their first page, so page= has to leave the address.
  await page.getByPlaceholder('Search title / players').fill('round 4')
  await page.getByText('7 games').waitFor()
  expect(page.url()).not.toContain('page=')
  await page.getByRole('button', { name: 'Round 42' }).click()
  // Opened from a search, the game still has its place among the 45 and not among the 7 that were
  // found.
  await page.locator('.banner', { hasText: '42/45' }).waitFor()
  await page.goBack()
  await page.locator('.focused', { hasText: 'Round 42' }).waitFor()
  await page.getByText('7 games').waitFor()
  await page.getByPlaceholder('Search title / players').fill('nobody')
  await page.getByText('No matching games').waitFor()
})

test('who shared a collection on another device can end that here', async () => {
  const account = await newAccount()
  const id = await newBook(account, 1)
  const page = await openPage({ path: '/#/records', context: account.browser })
  // The list must have loaded the collection before it is shared elsewhere, or there would be no
  // old state for the page to replace.
  await page.getByText('Spring Open').waitFor()
  const sharing = { is_public: true, shares_inner: true, description: 'All rounds' }
  await account.ask('/collections/update', { id, ...sharing })
  await page.getByText('Spring Open').click()
  await page.getByText('All rounds').waitFor()

  // What it was before must not come back with the next load.
  await choose(page, 'New subcollection')
  await dialog(page, 'New').getByLabel('Name').fill('Finals')
  await dialog(page, 'New').getByRole('button', { name: 'Confirm' }).click()
  await page.getByRole('button', { name: 'Finals' }).waitFor()
  await page.getByText('All rounds').waitFor()
  // Finding this choice in the menu shows that the page still takes the collection for shared.
  await choose(page, 'Stop sharing')
})

test('who has the link reads a collection, until it is gone', async () => {
  const account = await newAccount()
  const id = await newBook(account, 60)
  await account.ask('/collections/create', { title: 'Finals', parent_id: id })
  const owner = await openCollection(account, id)
  await owner.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await share(owner)
  await owner.getByText('Collection link copied').waitFor()
  const link = await owner.evaluate(() => navigator.clipboard.readText())

  // The link is kept from "/#" on, which opens it on the server under test. No browser context is
  // handed over, so the reader isn't signed in.
  const reader = await openPage({ path: link.slice(link.indexOf('/#')), size: 'phone' })
  await reader.getByRole('button', { name: 'Finals' }).tap()
  await titled(reader, 'Finals').waitFor()
  await reader.getByRole('button', { name: 'Back' }).tap()
  await reader.getByRole('button', { name: 'Round 50' }).scrollIntoViewIfNeeded()
  await reader.getByRole('button', { name: 'Round 60' }).tap()
  await reader.locator('.banner', { hasText: 'Round 60' }).waitFor()
  await reader.goBack()
  await reader.locator('.focused', { hasText: 'Round 60' }).waitFor()
  await picture(reader, 'collection-shared')
  // This is the address the owner uses. While the collection is shared it opens for the reader
  // too, but just for reading.
  await reader.goto(`/#/records/collection/${id}`)
  await reader.getByText('Read-only').waitFor()
  await picture(reader, 'collection-readonly')

  await account.ask('/collections/delete', { id })
  await reader.reload()
  await reader.getByText('does not exist or is no longer shared').waitFor()
  await reader.getByRole('button', { name: 'Sign in' }).waitFor()
  // The owner's page is still open from before and learns of the deletion with its next request.
  await owner.getByRole('button', { name: 'Next page' }).click()
  await owner.getByText('does not exist or is no longer shared').waitFor()
  await picture(owner, 'collection-gone')
  await owner.getByRole('button', { name: 'All collections' }).click()
  // Finals lay inside the deleted collection and is now found among the owner's collections.
  await owner.getByRole('button', { name: 'Finals' }).waitFor()
})
