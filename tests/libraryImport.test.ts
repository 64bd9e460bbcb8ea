/*
 * Imports game files through the page's own file chooser and checks both the messages on screen
 * and what the server then holds. The files are made on the spot from small two-move games, as
 * text or as a CBL book, and written to a temporary folder. The steps have a fixed order:
 * openImport opens the sheet, choose presses one of its cards and hands over a path, and confirm
 * accepts the plan that follows.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { writeCbl } from '@/core/formats/cbl'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import type { Collection } from '@/core/records/collection'
import type { RecordPage } from '@/services/records/gameRecordsApi'
import { openPage, picture } from './support/app'
import { type Account, newAccount } from './support/newAccount'

const game = (title: string) => ({
  info: { title, red: 'Lin Yue' },
  node: stepListToNode('', ['h2e2', 'h9g7'], ['', `About ${title}`]),
})

const text = (title: string) => {
  const { node, info } = game(title)
  return nodeToData_DhtmlXQ(node, info)
}

/** A folder with the given files, for as long as the test runs. */
function folderOf(files: Record<string, string | Uint8Array>): string {
  // The random part stays in the outer folder. The inner one needs a fixed name, since it becomes
  // the title of the top collection.
  const temporary = mkdtempSync(join(tmpdir(), 'qivora-import-'))
  // Registered before anything is written, so the folder goes even when a later step fails.
  onTestFinished(() => rmSync(temporary, { recursive: true, force: true }))
  const folder = join(temporary, 'Old games')
  for (const [path, content] of Object.entries(files)) {
    // The parent of the file: for 2025/spring.pgn that is 2025. With recursive set, a folder that
    // already exists is no error.
    mkdirSync(join(folder, path, '..'), { recursive: true })
    writeFileSync(join(folder, path), content)
  }
  return folder
}

const openImport = async (account: Account) => {
  const page = await openPage({ path: '/#/records', context: account.browser })
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  return page
}

async function choose(page: Page, card: string, path: string) {
  // Not awaited yet: the click below is what opens the chooser, so awaiting it here would block
  // until the timeout.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: card, exact: true }).click()
  await (await chooser).setFiles(path)
}

async function confirm(page: Page) {
  // The text tells the plan from another dialog that may be open, as both can have a button called
  // Import.
  const plan = page.getByRole('dialog').filter({ hasText: 'Place in' })
  await plan.getByRole('button', { name: 'Import', exact: true }).click()
}

test('a folder becomes the same tree of collections, books and all', async () => {
  const account = await newAccount()
  const page = await openImport(account)
  const book = writeCbl({ info: { name: 'Openings' }, books: [game('First'), game('Second')] })
  // One game in top.txt, two in spring.pgn and two in the book make the 5 saved. The damaged file
  // and the archive are the 2 that failed, while the photo is not mentioned at all.
  const folder = folderOf({
    'top.txt': text('Top'),
    '2025/spring.pgn': text('March') + text('April'),
    '2025/openings.cbl': book,
    '2025/damaged.xqf': 'no game',
    '2025/more.zip': 'PK\x03\x04',
    '2025/photo.jpg': 'no game either',
  })
  await choose(page, 'Folder', folder)
  await page.getByText('Keep folder structure').waitFor()
  await picture(page, 'import-plan')
  await confirm(page)
  await page
    .getByText(/^Saved 5 games, 2 failed\s+Skipped:\s+\S+ \S+\/damaged.xqf\s+\S+ \S+\/more.zip$/)
    .waitFor()

  // The sheet behind may still be on its way out, with a cross of the same name.
  await page.getByRole('button', { name: 'Close' }).filter({ hasText: 'Close' }).click()
  const collections = await account.ask<Collection[]>('/collections/my?kind=folder')
  // Writes each collection as parent/title: count, with nothing before the slash at the top. The
  // book turns into a collection inside 2025, and sorting makes the order of the answer
  // irrelevant.
  const places = collections.map(({ title, parent_id, item_count }) => {
    const parent = collections.find(({ id }) => id === parent_id)
    return `${parent?.title ?? ''}/${title}: ${item_count}`
  })
  expect(places.toSorted()).toEqual(['/Old games: 1', '2025/Openings: 2', 'Old games/2025: 2'])
  await page.getByRole('button', { name: 'Old games' }).click()
  await page.getByText('Top', { exact: true }).waitFor()
})

test('a damaged file is named as such, and the library stays as it is', async () => {
  const account = await newAccount()
  const page = await openImport(account)
  const book = writeCbl({ info: {}, books: [game('Lost')] })
  // The same book without its last byte, so it still looks like one but ends too early.
  await choose(page, 'Game file', join(folderOf({ 'a.cbl': book.subarray(0, -1) }), 'a.cbl'))
  await confirm(page)
  await page.getByText('No valid game record found in this file').waitFor()
  const { total } = await account.ask<RecordPage>('/game-records/list')
  expect([total, await account.ask('/collections/my?kind=folder')]).toEqual([0, []])
  // The next file may be better.
  await page.getByRole('button', { name: 'Game file' }).waitFor()
})

test('a collection that another device deletes is no place for games any more, and called so', async () => {
  const account = await newAccount()
  const { id } = await account.ask<Collection>('/collections/create', { title: 'Club' })
  const page = await openPage({ path: `/#/records/collection/${id}`, context: account.browser })
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  await choose(page, 'Game file', join(folderOf({ 'a.txt': text('Late') }), 'a.txt'))
  // Deleted while the plan is open, so the page still offers a place that the server no longer
  // has.
  await account.ask('/collections/delete', { id })
  await confirm(page)
  await page.getByText('The collection doesn’t exist').waitFor()
  // The plan has to stay open and fall back to no collection, so that confirming again saves the
  // same game without choosing the file anew.
  await page.getByRole('button', { name: 'No collection (Uncategorized)' }).waitFor()
  await confirm(page)
  await page.getByText('Saved 1 game').waitFor()
})
