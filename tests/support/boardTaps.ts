import type { Page } from 'playwright-core'

/** The board's picture: its width, the place of the first point and the way to the next. */
const PICTURE = { width: 500, edge: 33, step: 53.7 }

export async function play(page: Page, moves: readonly string[]) {
  for (const move of moves) {
    await tapSquare(page, move.slice(0, 2))
    await tapSquare(page, move.slice(2))
  }
}

export async function tapSquare(page: Page, square: string) {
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
