import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { picture } from './support/app'
import { movesOf, openBoard, play, tool } from './support/boardPage'
import { newAccount } from './support/newAccount'

const TEN_MOVES = 'h2e2 h9g7 h0g2 i9h9 i0h0 c6c5 h0h6 b9c7 b0c2 c9e7'.split(' ')

const question = (page: Page) => page.getByRole('alertdialog')
const answer = (page: Page, name: string) =>
  question(page).getByRole('button', { name, exact: true }).click()

const moveCount = (page: Page) => movesOf(page).count()

test('a long game makes way only when asked, and comes back turned as it was', async () => {
  const page = await openBoard()
  await play(page, TEN_MOVES)
  await tool(page, 'Flip').click()
  await page.getByRole('menuitem', { name: 'Mirror board' }).click()

  await tool(page, 'New').click()
  await picture(page, 'guard')
  await answer(page, 'Cancel')
  expect(await moveCount(page)).toBe(10)

  await tool(page, 'New').click()
  await answer(page, "Don't save, new game")
  await expect.poll(() => moveCount(page)).toBe(0)
  await page.getByRole('button', { name: 'Undo' }).click()
  await expect.poll(() => moveCount(page)).toBe(10)
  await page.reload()
  await expect.poll(() => moveCount(page)).toBe(10)
  expect(await page.evaluate(() => localStorage.getItem('QIVORA_MOVE_TREE_PTR'))).toContain(
    '"flipHorizontal":true',
  )
})

test('a game that is saved first makes way for the one that was asked for', async () => {
  const { browser, ask } = await newAccount()
  const page = await openBoard({ context: browser })
  await play(page, TEN_MOVES)
  await tool(page, 'New').click()
  await answer(page, 'Save')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.poll(() => moveCount(page)).toBe(0)
  const { items } = await ask<{ items: unknown[] }>('/game-records/list')
  expect(items).toMatchObject([{ move_count: 10 }])
})
