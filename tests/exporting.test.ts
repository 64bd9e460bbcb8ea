/*
 * Takes games into the application and out again through its own screens: as text, as files, as
 * books of many games, as an animation and from a picture. Input is made here with the
 * application's own exporters, and what it downloads or copies is read back and compared.
 * Downloads have the same shape as the files given to the import, so they can go straight back in.
 * The number of moves on the board serves as the sign of which game has arrived.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { CblBook } from '@/core/formats/cblBook'
import { exportCblBlob, exportDhtmlXQ } from '@/core/formats/recordExport'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { defaultFen } from '@/core/kestrune/position/position'
import { dataToNode } from '@/core/kestrune/text/recordText'
import type { GameRecord } from '@/core/records/gameRecord'
import { plainToMoveTree } from '@/core/tree/moveTreeNode'
import { picture } from './support/app'
import { movesOf, openBoard, tool } from './support/boardPage'
import { newAccount, signInWithPassword } from './support/newAccount'

const MAIN_LINE = ['h2e2', 'h9g7', 'h0g2', 'i9h9']

interface GivenFile {
  name: string
  mimeType: string
  buffer: Buffer
}

/** A game with a variation and notes in both lines. */
function annotatedGame(): string {
  const game = stepListToNode(defaultFen, MAIN_LINE)
  const [first] = game.next
  first.comment = 'The cannon looks at the centre'
  const [variation] = stepListToNode(defaultFen, ['b2e2', 'b9c7']).next
  variation.comment = '也可以'
  // The variation joins the main line as a second child of the root. The main line stays first,
  // which the PGN comparison relies on.
  game.next.push(variation)
  // The colon and slash cannot stay in a file name: the downloads are expected as "Round 1_ a_b",
  // while the copied text keeps the title as it is.
  return exportDhtmlXQ(plainToMoveTree(game), { title: 'Round 1: a/b', red: 'Lin', black: '赵' })
}

async function book(count: number): Promise<GivenFile> {
  const books = Array.from({ length: count }, (_, index) => ({
    info: { title: `Round ${index + 1}`, red: 'Lin', black: index % 2 ? 'Zhao' : 'He' },
    node: stepListToNode(defaultFen, MAIN_LINE.slice(0, 1 + (index % 4))),
  }))
  const file: CblBook = { info: { name: 'Spring Open', creator: 'Lin' }, books }
  const buffer = Buffer.from(await exportCblBlob(file).arrayBuffer())
  return { name: 'spring.cbl', mimeType: '', buffer }
}

async function importText(page: Page, text: string) {
  await tool(page, 'Import').click()
  const dialog = page.getByRole('dialog', { name: 'Import game' })
  await dialog.getByRole('textbox').fill(text)
  await dialog.getByRole('button', { name: 'Import', exact: true }).click()
  // The import is over once the dialog has gone; callers look at the board right after.
  await dialog.waitFor({ state: 'hidden' })
}

async function importFile(page: Page, file: GivenFile) {
  await tool(page, 'Import').click()
  // The wait begins before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Game file' }).click()
  await (await chooser).setFiles(file)
  await page.getByRole('dialog', { name: 'Import game' }).waitFor({ state: 'hidden' })
}

async function chooseOnSheet(page: Page, target: string) {
  await page.getByRole('button', { name: 'Save / share' }).click()
  await page.getByRole('menuitem', { name: 'Share / export' }).click()
  // The name matches by part, so a target may be shorter than the label of its button.
  await page.getByRole('dialog').getByRole('button', { name: target }).click()
}

async function downloaded(page: Page, start: () => Promise<void>): Promise<GivenFile> {
  // The elements are evaluated in order, so the page is already listening for the download when
  // start runs.
  const [download] = await Promise.all([page.waitForEvent('download'), start()])
  const buffer = await readFile(await download.path())
  return { name: download.suggestedFilename(), mimeType: '', buffer }
}

/** What the board holds, as the text that it copies. */
async function copiedGame(page: Page) {
  await chooseOnSheet(page, 'DhtmlXQ')
  // Without waiting for this notice, the clipboard could still hold the game copied before.
  await page.getByText('DhtmlXQ game copied').waitFor()
  return dataToNode(await page.evaluate(() => navigator.clipboard.readText()))
}

/**
 * Reading the clipboard from a script needs these permissions in Chromium.
 */
const clipboard = { permissions: ['clipboard-read', 'clipboard-write'] }
const bookSheet = (page: Page) => page.getByRole('dialog', { name: 'Spring Open' })

test('a game leaves in the form of another program, and comes back with its notes and variations', async () => {
  const page = await openBoard({ context: clipboard })
  await importText(page, annotatedGame())
  const game = await copiedGame(page)
  // The files below are compared with this copy, so a variation lost in the first import would go
  // unnoticed without this check.
  expect(game?.next).toHaveLength(2)
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('Round 1: a/b')

  const cbr = await downloaded(page, () => chooseOnSheet(page, 'CBR file'))
  const pgn = await downloaded(page, () => chooseOnSheet(page, 'PGN file'))
  // This format asks for a name first, so the download starts at the last click of the callback.
  const xqf = await downloaded(page, async () => {
    await chooseOnSheet(page, 'XQF file')
    await page.getByLabel('File name').fill('mine')
    await page.getByRole('button', { name: 'Download' }).click()
  })
  expect([cbr.name, pgn.name, xqf.name]).toEqual([
    'Round 1_ a_b.cbr',
    'Round 1_ a_b.pgn',
    'mine.xqf',
  ])

  const newGame = tool(page, 'New')
  for (const file of [cbr, xqf]) {
    await newGame.click()
    // The board must be empty first, or an import that did nothing would pass with the old game
    // still there.
    await expect.poll(() => movesOf(page).count()).toBe(0)
    await importFile(page, file)
    expect(await copiedGame(page), file.name).toEqual(game)
  }
  await newGame.click()
  await importFile(page, pgn)
  // Just the main line is expected back from PGN, so the second child of the root is dropped
  // before comparing. Its notes must still match.
  const mainLine = game && { ...game, next: game.next.slice(0, 1) }
  expect(await copiedGame(page), 'PGN').toEqual(mainLine)
})

test('an animation shows every position of the main line for its time', async () => {
  const page = await openBoard({ size: 'phone' })
  await importText(page, annotatedGame())
  await chooseOnSheet(page, 'Animated GIF')
  await page.getByRole('button', { name: 'More options' }).click()
  await picture(page, 'gif-parameters')
  await page.getByRole('button', { name: 'Confirm' }).click()
  const image = page.getByAltText('Animation of the game')
  await image.waitFor()
  await picture(page, 'gif')

  const frames = await image.evaluate(async (shown: HTMLImageElement) => {
    const data = await (await fetch(shown.src)).arrayBuffer()
    const decoder = new ImageDecoder({ data, type: 'image/gif' })
    // The number of frames is known once the tracks are ready.
    await decoder.tracks.ready
    const durations: (number | null)[] = []
    for (let frameIndex = 0; frameIndex < 5; frameIndex++) {
      const { image: frame } = await decoder.decode({ frameIndex })
      durations.push(frame.duration)
    }
    return { count: decoder.tracks.selectedTrack?.frameCount, durations }
  })
  const seconds = 1_000_000
  // Four moves make five positions, the starting one included. Durations are in microseconds, so
  // two seconds read as 2000000, and the last position stays for three.
  expect(frames).toEqual({ count: 5, durations: [2, 2, 2, 2, 3].map((time) => time * seconds) })
})

test.each([
  ['phone', 'zh-CN'],
  ['tablet', 'en-US'],
  ['desktop', 'en-US'],
] as const)('a book is read game by game on a %s in %s', async (size, locale) => {
  const page = await openBoard({ size, locale })
  // Found by attribute and place rather than by label, since the test runs in two languages.
  await page.locator('[data-tour=import] button').click()
  const file = page.getByRole('dialog').locator('.source').nth(2)
  await file.waitFor()
  await picture(page, 'import')
  const chooser = page.waitForEvent('filechooser')
  await file.click()
  await (await chooser).setFiles(await book(320))

  const sheet = bookSheet(page)
  const games = sheet.getByRole('listitem')
  // The rounds with 32 in their number are 32, 132, 232 and 320. All are even, so Black is Zhao in
  // each and four games remain.
  await sheet.getByPlaceholder(/./).fill('zhao 32')
  await expect.poll(() => games.getByRole('checkbox').count()).toBe(4)
  await picture(page, 'book')
  // An exact match is needed, because "Round 32" is also a part of "Round 320".
  await sheet.getByText('Round 32', { exact: true }).click()
  await sheet.waitFor({ state: 'hidden' })
  await expect.poll(() => movesOf(page).count()).toBe(4)

  // The next game is the next of the book, not of the filtered list: Round 33 has one move,
  // whereas Round 132 would have four.
  await page.getByRole('button', { name: /^(Next game|下一局)$/ }).click()
  await expect.poll(() => movesOf(page).count()).toBe(1)
  await page.getByText('33/320').click()
  await expect.poll(() => sheet.locator('[aria-current]').innerText()).toContain('Round 33')
  await picture(page, 'book-reading')
})

test('chosen games of a book become a new one', async () => {
  const page = await openBoard()
  await importFile(page, await book(5))
  const sheet = bookSheet(page)
  // Ticked in reverse, yet the new book is expected in the order of the old one: Round 2, then
  // Round 4.
  for (const name of ['4. Round 4', '2. Round 2']) await sheet.getByLabel(name).check()
  const part = await downloaded(page, () => sheet.getByText('Export selected as CBL').click())
  const whole = await downloaded(page, () => sheet.getByText('Export CBL library').click())
  await sheet.getByRole('button', { name: 'Close' }).click()

  for (const [file, titles] of [
    [part, ['Round 2', 'Round 4']],
    [whole, ['Round 1', 'Round 2', 'Round 3', 'Round 4', 'Round 5']],
  ] as const) {
    await importFile(page, file)
    await expect.poll(() => sheet.locator('.names > :first-child').allInnerTexts()).toEqual(titles)
    await sheet.getByRole('button', { name: 'Close' }).click()
    // The books share one name, so a sheet still open would be taken for that of the next file.
    await sheet.waitFor({ state: 'hidden' })
  }
})

test('games of a book wait over the login, and then go to the library by themselves', async () => {
  const account = await newAccount()
  const page = await openBoard()
  await importFile(page, await book(5))
  const sheet = bookSheet(page)
  for (const name of ['1. Round 1', '4. Round 4']) await sheet.getByLabel(name).check()
  await sheet.getByRole('button', { name: 'Sign in to import 2' }).click()
  // Nothing is pressed after signing in: the two chosen games must have been remembered and sent
  // without another click.
  await signInWithPassword(page, account.email)
  await page.getByText('Imported 2 games into “Spring Open”').waitFor()
  await picture(page, 'book-imported')

  const { items } = await account.ask<{ items: GameRecord[] }>('/game-records/list')
  // join writes a missing collection as empty text, so a game saved outside the book would read ":
  // Round 1" and fail. Sorting makes the order of the server's list irrelevant.
  const saved = items.map(({ title, collections }) => [collections?.at(0)?.title, title].join(': '))
  expect(saved.toSorted()).toEqual(['Spring Open: Round 1', 'Spring Open: Round 4'])
})

test('the position of a picture comes onto the board to be corrected, and nothing changes without one', async () => {
  const page = await openBoard()
  await importText(page, annotatedGame())
  // The route reads this object at every request, so changing it later changes the next answer
  // without a new route.
  const reply = { code: 400, data: null as object | null }
  await page.route('**/api/board_recognition', (route) => route.fulfill({ json: reply }))
  const choosePicture = async () => {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Image', exact: true }).click()
    // Any picture will do, as the answer is fixed above and does not depend on it.
    const buffer = await page.screenshot()
    await (await chooser).setFiles({ name: 'board.png', mimeType: 'image/png', buffer })
  }

  await tool(page, 'Import').click()
  await choosePicture()
  await page.getByText('No board found in this image').waitFor()
  // The four moves of the imported game are still there after the failed recognition.
  expect(await movesOf(page).count()).toBe(4)

  const fen = '4k4/9/9/9/9/9/9/9/4R4/3K5 w'
  Object.assign(reply, { code: 200, data: { fen, high_confidence: true, perspective: 'b' } })
  await choosePicture()
  await page.getByText('Edit position').waitFor()
  await picture(page, 'recognized')
  await page.getByRole('button', { name: 'Done' }).click()
  // The recognized position starts without moves, so zero shows that it has replaced the game of
  // four.
  await expect.poll(() => movesOf(page).count()).toBe(0)
})
