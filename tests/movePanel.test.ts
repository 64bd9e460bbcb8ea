/*
 * Drives the move list, its popup and the notes in a browser, by touch, mouse and keys. The tests
 * start from a game built in code and stored before the page opens, so no moves have to be played
 * by hand. Most of them share openGame, whose ten alternatives overfill the panel. rowsOf and
 * gripsOf are looked up afresh at each use, so they follow the list after a row was dragged or
 * deleted.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '../src/core/game/xiangqi'
import { openPage, picture } from './support/app'
import { type Finger, fingerOn } from './support/fingerOn'
import { browserWithGame } from './support/storedGame'

/** More first moves than a phone's panel can show at once. */
const FIRST_MOVES = ['h2e2', 'b0c2', 'g3g4', 'c3c4', 'h0g2', 'g0e2', 'i0i1', 'h2d2', 'b2e2', 'a3a4']

/** Opens a game on a phone, after the first of its first moves; only this one goes on. */
async function openGame(lowerPanel: 'note' | 'engine'): Promise<Page> {
  // gotoStart() after each try makes the ten moves alternatives at the root instead of one long
  // line. Playing h2e2 once more at the end steps into the branch that has the reply h9g7.
  const game = new Xiangqi()
  for (const move of FIRST_MOVES) {
    game.makeMoveByString(move)
    if (move === FIRST_MOVES[0]) game.makeMoveByString('h9g7')
    game.gotoStart()
  }
  game.makeMoveByString(FIRST_MOVES[0])
  return openPage({ size: 'phone', context: browserWithGame(game, { lowerPanel }) })
}

const rowsOf = (page: Page) => page.locator('.move-panel li[data-move-id]')
const gripsOf = (page: Page) => page.getByRole('button', { name: 'Reorder or delete' })

async function middleOf(element: Locator) {
  const { x, y, width, height } = (await element.boundingBox()) ?? expect.fail('Not shown')
  return { x: x + width / 2, y: y + height / 2 }
}

/** The first pixels tell a drag from a tap. */
async function take(finger: Finger, grip: Locator) {
  const { x, y } = await middleOf(grip)
  // The finger stays down when this returns; the caller moves it on and has to lift it.
  await finger.down({ x, y })
  await finger.move({ x, y: y + 8 })
}

test('a long note of the start can be read to its end', async () => {
  const game = new Xiangqi()
  game.moveTree.comment = 'Both sides know this opening well. '.repeat(60)
  const page = await openPage({ context: browserWithGame(game) })
  const note = page.locator('.note-panel')
  const { y: graph } = (await page.locator('.score-graph-panel').boundingBox()) ?? expect.fail()
  // Negative while the note reaches below the top of the graph: with the graph at 600 and a note
  // from 100 to 750 it is -150. The note is measured anew on each call, since scrolling moves it.
  const roomBelow = async () => {
    const { y, height } = (await note.boundingBox()) ?? expect.fail()
    return graph - y - height
  }
  expect(await roomBelow()).toBeLessThan(0)
  await note.hover({ position: { x: 20, y: 20 } })
  await page.mouse.wheel(0, 5000)
  await expect.poll(roomBelow, { timeout: 5000 }).toBeGreaterThanOrEqual(0)
})

test('a note is kept as it was typed', async () => {
  const page = await openGame('note')
  await page.getByRole('button', { name: 'Add a note' }).tap()
  await page.keyboard.type('Opens the <b>centre</b>')
  await page.reload()
  // innerText shows the tags only if they were put in as text; as markup they would have vanished.
  await expect.poll(() => page.locator('.move-panel .note').innerText()).toContain('<b>centre</b>')
})

test('a finger takes a move to the end of a long list, and from there away', async () => {
  const page = await openGame('note')
  await gripsOf(page).first().waitFor()
  const namesNow = () => rowsOf(page).locator('.name').allInnerTexts()
  const [first, ...others] = await namesNow()
  const finger = await fingerOn(page)

  await take(finger, gripsOf(page).first())
  // Held near the lower edge, the finger makes the list scroll. Letting go before the last row has
  // come up above 840 would drop the move somewhere in the middle.
  await finger.move({ x: 200, y: 840 })
  const lastRow = rowsOf(page).last()
  const lowerEdge = () => lastRow.evaluate((row) => row.getBoundingClientRect().bottom)
  await expect.poll(lowerEdge).toBeLessThan(840)
  await picture(page, 'move-panel-drag')
  await finger.up()
  await expect.poll(namesNow).toEqual([...others, first])
  // Lifting the finger after a drag mustn't count as a tap on the grip, which would open the
  // popup.
  expect(await page.getByText('Move to top').isVisible()).toBe(false)

  // The dragged move is the last one now, so deleting it leaves the others in their old order.
  await take(finger, gripsOf(page).last())
  const zone = await middleOf(page.getByText('Drop here to delete'))
  await finger.move(zone)
  await page.getByText('Release to delete').waitFor()
  // It lets go while it still moves. The next tap must count all the same.
  for (const distance of [20, 50, 80]) {
    await finger.move({ x: zone.x + distance, y: zone.y })
    await page.evaluate(() => new Promise(requestAnimationFrame))
  }
  await finger.up()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).tap()
  await expect.poll(namesNow).toEqual(others)
})

test('the move at the top is the one that the arrow keys follow', async () => {
  const page = await openGame('note')
  await gripsOf(page).nth(1).tap()
  const toTop = page.getByRole('button', { name: 'Move to top' })
  await toTop.tap()
  await toTop.waitFor({ state: 'hidden' })
  // Back to the start and forward again: the way forward leads into the top move, which is now
  // b0c2, written N8+7, and no longer h2e2.
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('ArrowRight')
  const current = page.locator('.move-panel li[aria-current="true"]')
  await expect.poll(() => current.locator('.name').innerText()).toBe('N8+7')
  await gripsOf(page).first().tap()
  expect(await toTop.isDisabled()).toBe(true)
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
  // These two points are a black knight and a square it can reach. If the closing tap also
  // selected the knight, the second tap would play n2+3. The same pair of taps further down does
  // play it, which proves that the points are right.
  await tap(1, 0)
  await expect.poll(() => rowsOf(page).first().isVisible()).toBe(false)
  await tap(2, 2)
  await page.evaluate(() => new Promise(requestAnimationFrame))
  expect(await current.first().innerText()).toContain('C2=5')
  await tap(1, 0)
  await tap(2, 2)
  await expect.poll(() => current.first().innerText()).toContain('n2+3')
})
