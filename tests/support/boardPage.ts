import type { Page } from 'playwright-core'
import { openPage, type PageOptions } from './app'

export { play, tapSquare } from './boardTaps'

export async function openBoard(options: PageOptions = {}): Promise<Page> {
  const page = await openPage(options)
  await boardDrawn(page)
  return page
}

/** It comes with the board's picture. */
export const boardDrawn = (page: Page) => page.locator('.board-slab').waitFor()

/** The page has no more than its board until the answer is called. */
export async function holdTools(page: Page): Promise<() => void> {
  let letIn = () => {}
  const wanted = new Promise<void>((resolve) => (letIn = resolve))
  await page.route(/\/AnalysisScreen/, async (route) => {
    await wanted
    await route.continue()
  })
  return letIn
}

/** As the login page does, which brings back what was about to be done. */
export async function goOnWith(page: Page, action: string) {
  await page.evaluate(
    (name) => sessionStorage.setItem('QIVORA_PENDING_ACTION', name),
    `${action} /`,
  )
  await page.goto(`/#/?pendingAction=${action}`)
}

export const tool = (page: Page, name: string) =>
  page.getByRole('toolbar').getByRole('button', { name, exact: true })
export const movesOf = (page: Page) => page.locator('.move-list li')
export const currentMove = (page: Page) => page.locator('.move-list [aria-current]')
