import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, type PageOptions, picture } from './support/app'

/** The board's picture: its width, the place of the first point and the way to the next. */
const PICTURE = { width: 500, edge: 33, step: 53.7 }

const OPENING = ['h2e2', 'h9g7', 'h0g2', 'i9h9']
/** From ten moves on the board asks before it lets go of a game. */
const LONGER_GAME = [...OPENING, 'i0h0', 'b9c7', 'c3c4', 'g6g5', 'b0c2', 'h7h3']

async function openBoard(options: PageOptions = {}): Promise<Page> {
  const page = await openPage(options)
  // It comes with the board's picture.
  await page.locator('.board-slab').waitFor()
  return page
}

async function tapSquare(page: Page, square: string) {
  const board = await page.locator('.chess-board .pieces').boundingBox()
  if (!board) throw new Error('No board is shown')
  const place = (index: number) =>
    ((PICTURE.edge + index * PICTURE.step) * board.width) / PICTURE.width
  const [file, rank] = square
  await page.mouse.click(
    board.x + place('abcdefghi'.indexOf(file)),
    board.y + place(9 - Number(rank)),
  )
}

async function play(page: Page, moves: readonly string[]) {
  for (const move of moves) {
    await tapSquare(page, move.slice(0, 2))
    await tapSquare(page, move.slice(2))
  }
}

const tool = (page: Page, name: string) =>
  page.getByRole('toolbar').getByRole('button', { name, exact: true })
const movesOf = (page: Page) => page.locator('.move-list li')
const currentMove = (page: Page) => page.locator('.move-list [aria-current]')
const engineLines = (page: Page) => page.locator('.thinking .pass')

test('keeps a game with its notes and its place through a reload', async () => {
  const page = await openBoard()
  await play(page, OPENING)
  await page.keyboard.press('ArrowLeft')
  await page.getByText('Add a note').click()
  await page.keyboard.type('the knight comes out')
  await page.reload()

  await movesOf(page).nth(3).waitFor()
  expect(await currentMove(page).textContent()).toContain('N2+3')
  await page.getByText('the knight comes out').waitFor()
})

test('asks before a longer game is replaced, and brings it back', async () => {
  const page = await openBoard()
  await play(page, LONGER_GAME)
  await movesOf(page).nth(9).waitFor()
  await tool(page, 'New').click()
  await page.getByText("Don't save, new game").click()
  await expect.poll(() => movesOf(page).count()).toBe(0)
  await page.getByRole('button', { name: 'Undo' }).click()
  await movesOf(page).nth(9).waitFor()
})

test('analyses the position on the board, whichever that is', async () => {
  const page = await openBoard()
  await play(page, OPENING)
  await tool(page, 'Analyze').click()
  const nextMove = engineLines(page).first().locator('[data-move="0"]')
  await nextMove.and(page.locator('.of-red')).waitFor()
  await picture(page, 'analysis')
  await page.keyboard.press('ArrowLeft')
  await nextMove.and(page.locator('.of-black')).waitFor()
})

test('takes a position that was set up only once it can be played', async () => {
  // Red is to move and could take the king.
  const page = await openBoard({ size: 'tablet', path: '/#/4k4/9/9/9/4R4/9/9/9/9/3K5 w' })
  await tool(page, 'Edit').click()
  const done = page.getByRole('button', { name: 'Done' })
  await done.click()
  await page.getByText('Invalid position').waitFor()
  await page.getByText('Black', { exact: true }).click()
  await done.click()
  await tool(page, 'Analyze').click()
  await engineLines(page).first().waitFor()
})
