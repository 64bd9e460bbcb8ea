import type { Page } from 'playwright-core'
import { openPage, type PageOptions } from './app'

/** The board's picture: its width, the place of the first point and the way to the next. */
const PICTURE = { width: 500, edge: 33, step: 53.7 }

export async function openBoard(options: PageOptions = {}): Promise<Page> {
  const page = await openPage(options)
  await boardDrawn(page)
  return page
}

/** It comes with the board's picture. */
export const boardDrawn = (page: Page) => page.locator('.board-slab').waitFor()

export async function play(page: Page, moves: readonly string[]) {
  for (const move of moves) {
    await tapSquare(page, move.slice(0, 2))
    await tapSquare(page, move.slice(2))
  }
}

/** As the login page does, which brings back what was about to be done. */
export async function goOnWith(page: Page, action: string) {
  await page.evaluate(
    (name) => sessionStorage.setItem('QIVORA_PENDING_ACTION', name),
    `${action} /`,
  )
  await page.goto(`/#/?pendingAction=${action}`)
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

export const tool = (page: Page, name: string) =>
  page.getByRole('toolbar').getByRole('button', { name, exact: true })
export const movesOf = (page: Page) => page.locator('.move-list li')
export const currentMove = (page: Page) => page.locator('.move-list [aria-current]')
