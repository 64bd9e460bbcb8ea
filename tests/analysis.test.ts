/*
 * Plays through the analysis board as a user would: moves, notes, a new game, the engine and a
 * position set up by hand. The helpers of boardPage open the board and enter moves, and the tests
 * then read the move list or the engine's lines. Each test opens a board of its own.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { picture } from './support/app'
import { currentMove, movesOf, openBoard, play, tool } from './support/boardPage'

const OPENING = ['h2e2', 'h9g7', 'h0g2', 'i9h9']
/** From ten moves on the board asks before it lets go of a game. */
const LONGER_GAME = [...OPENING, 'i0h0', 'b9c7', 'c3c4', 'g6g5', 'b0c2', 'h7h3']

const engineLines = (page: Page) => page.locator('.thinking .pass')

test('keeps a game with its notes and its place through a reload', async () => {
  const page = await openBoard()
  await play(page, OPENING)
  await page.keyboard.press('ArrowLeft')
  await page.getByText('Add a note').click()
  await page.keyboard.type('the knight comes out')
  await page.reload()

  await movesOf(page).nth(3).waitFor()
  // Four moves were played and one was stepped back, so the third, h0g2, is current; in the
  // notation of the list it is N2+3. The wait for the fourth entry shows that the later move was
  // kept too.
  expect(await currentMove(page).textContent()).toContain('N2+3')
  await page.getByText('the knight comes out').waitFor()
})

test('asks before a longer game is replaced, and brings it back', async () => {
  const page = await openBoard()
  await play(page, LONGER_GAME)
  // Index 9 is the tenth move, which is what makes the board ask.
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
  // Picks the first move of the best line. After four moves Red is to play, and after one step
  // back Black is, so its colour tells which position the engine is working on.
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
  // With Black to move the same pieces are a plain check that can be answered, so the position is
  // accepted.
  await page.getByText('Black', { exact: true }).click()
  await done.click()
  await tool(page, 'Analyze').click()
  await engineLines(page).first().waitFor()
})
