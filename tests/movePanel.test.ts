import type { Locator, Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { Xiangqi } from '../src/core/game/xiangqi'
import { openPage, picture } from './support/app'

/** More first moves than a phone's panel can show at once. */
const FIRST_MOVES = ['h2e2', 'b0c2', 'g3g4', 'c3c4', 'h0g2', 'g0e2', 'i0i1', 'h2d2', 'b2e2', 'a3a4']

/** Opens a game on a phone, after the first of its first moves; only this one goes on. */
async function openGame(lowerPanel: 'note' | 'engine'): Promise<Page> {
  const game = new Xiangqi()
  for (const move of FIRST_MOVES) {
    game.makeMoveByString(move)
    if (move === FIRST_MOVES[0]) game.makeMoveByString('h9g7')
    game.gotoStart()
  }
  game.makeMoveByString(FIRST_MOVES[0])
  const stored = {
    QIVORA_MOVE_TREE: game.serializeMoveTree(),
    QIVORA_MOVE_TREE_PTR: game.serializeMoveTreePtr(),
    pikafish_settings: JSON.stringify({ ui_settings: { lowerPanel } }),
  }
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
  const origins = [{ origin: inject('appUrl'), localStorage }]
  return openPage({ size: 'phone', context: { storageState: { cookies: [], origins } } })
}

const rowsOf = (page: Page) => page.locator('.move-panel li[data-move-id]')
const gripsOf = (page: Page) => page.getByRole('button', { name: 'Reorder or delete' })

async function middleOf(element: Locator) {
  const { x, y, width, height } = (await element.boundingBox()) ?? expect.fail('Not shown')
  return { x: x + width / 2, y: y + height / 2 }
}

async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page)
  const touch = (
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    touchPoints: { x: number; y: number }[],
  ) => session.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    async take(grip: Locator) {
      const { x, y } = await middleOf(grip)
      await touch('touchStart', [{ x, y }])
      await touch('touchMove', [{ x, y: y + 8 }])
    },
    move: (x: number, y: number) => touch('touchMove', [{ x, y }]),
    drop: () => touch('touchEnd', []),
  }
}

test('a note is kept as it was typed', async () => {
  const page = await openGame('note')
  await page.getByRole('button', { name: 'Add a note' }).tap()
  await page.keyboard.type('Opens the <b>centre</b>')
  await page.reload()
  await expect.poll(() => page.locator('.move-panel .note').innerText()).toContain('<b>centre</b>')
})

test('a finger takes a move to the end of a long list, and from there away', async () => {
  const page = await openGame('note')
  await gripsOf(page).first().waitFor()
  const namesNow = () => rowsOf(page).locator('.name').allInnerTexts()
  const [first, ...others] = await namesNow()
  const finger = await fingerOn(page)

  await finger.take(gripsOf(page).first())
  await finger.move(200, 840)
  const lastRow = rowsOf(page).last()
  const lowerEdge = () => lastRow.evaluate((row) => row.getBoundingClientRect().bottom)
  await expect.poll(lowerEdge, { timeout: 10_000 }).toBeLessThan(840)
  await picture(page, 'move-panel-drag')
  await finger.drop()
  await expect.poll(namesNow).toEqual([...others, first])
  expect(await page.getByText('Move to top').isVisible()).toBe(false)

  await finger.take(gripsOf(page).last())
  const zone = await middleOf(page.getByText('Drop here to delete'))
  await finger.move(zone.x, zone.y)
  await page.getByText('Release to delete').waitFor()
  await finger.drop()
  await page.getByRole('button', { name: 'Confirm' }).tap()
  await expect.poll(namesNow).toEqual(others)
})

test('the tap that closes the popup does nothing on the board', async () => {
  const page = await openGame('engine')
  const current = page.locator('[aria-current="true"]')
  await current.first().tap()
  await rowsOf(page).first().waitFor()
  await picture(page, 'move-panel-popup')

  const board = (await page.locator('.chess-board').boundingBox()) ?? expect.fail('No board')
  const tap = (file: number, row: number) => {
    const place = (line: number) => ((33 + 53.7 * line) * board.width) / 500
    return page.touchscreen.tap(board.x + place(file), board.y + place(row))
  }
  await tap(1, 0)
  await expect.poll(() => rowsOf(page).first().isVisible()).toBe(false)
  await tap(2, 2)
  await page.evaluate(() => new Promise(requestAnimationFrame))
  expect(await current.first().innerText()).toContain('C2=5')
  await tap(1, 0)
  await tap(2, 2)
  await expect.poll(() => current.first().innerText()).toContain('n2+3')
})
