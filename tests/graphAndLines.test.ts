/*
 * Tests two ways to look at a game without playing in it: sliding a finger along the graph of its
 * scores, and stepping through a line of the engine in a preview. In both, the board's current
 * move has to stay or change at the right moment. The graph uses scores stored with the game,
 * while the lines come from an analysis that is started in the test.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '../src/core/game/xiangqi'
import { openPage, picture } from './support/app'
import { fingerOn } from './support/fingerOn'
import { browserWithGame } from './support/storedGame'

const MOVES = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'b0a2', 'b9c7', 'a0b0', 'a9b9', 'g3g4', 'c6c5']

/** Red's score after each move, from red's view. */
const RED_SCORES = [20, 35, 10, 60, -40, -90, 15, 220, 180, 240]

function scoredGame(): Xiangqi {
  const game = new Xiangqi()
  for (const [index, move] of MOVES.entries()) {
    game.makeMoveByString(move)
    // The tree keeps a score for the side to move. After an even index red has just moved and
    // black is next, so red's 20 is stored as -20; after the next move red's 35 stays as it is.
    const cp = index % 2 === 0 ? -RED_SCORES[index] : RED_SCORES[index]
    game.moveTree.scoreInfo = { depth: 20, score: { cp } }
  }
  return game
}

const currentMove = (page: Page) => page.locator('.move-list [aria-current]')

test('a finger that rests on the graph takes hold of it, and chooses where it lets go', async () => {
  const page = await openPage({
    size: 'phone',
    context: browserWithGame(scoredGame(), { lowerPanel: 'graph' }),
  })
  const graph = page.locator('.score-graph')
  // The last score is in the graph, so it has been drawn and can be measured.
  await graph.getByText('Red +240').waitFor()
  const { x, y, width, height } = (await graph.boundingBox()) ?? expect.fail('No graph')
  // The ten points are spread evenly, beginning 6 pixels from the left, over the width less 20. On
  // a graph 380 wide they are 40 apart, so point 1 lies at 46.
  const placeOf = (index: number) => ({
    x: x + 6 + (index * (width - 20)) / (MOVES.length - 1),
    y: y + height / 2,
  })

  const finger = await fingerOn(page)
  await finger.down(placeOf(1))
  const tip = page.locator('.graph-tip')
  await tip.getByText('n8+7').waitFor()
  // Index 4 is b0a2, shown as N8+9, with a score of -40. The finger slides there from h9g7 without
  // being lifted, and letting go has to choose it.
  await finger.move(placeOf(4))
  await tip.getByText('Red -40').waitFor()
  await picture(page, 'graph-scrub')
  await finger.up()
  await expect.poll(() => currentMove(page).innerText()).toContain('N8+9')
  expect(await tip.count()).toBe(0)
})

test('a line of the engine plays beside the game, and on the board when asked', async () => {
  const page = await openPage({ context: browserWithGame(scoredGame()) })
  await page.getByRole('button', { name: 'Start analysis' }).click()
  const firstMove = page.locator('.thinking [data-move="0"]').first()
  await firstMove.hover()
  const tip = page.locator('.tip.settled')
  await tip.getByText('1 / ').waitFor()
  // Long enough for whoever looks after the page's popups.
  await page.waitForTimeout(300)
  // While the pointer only rests on a move, the tip shows the line but has nothing to press. The
  // buttons belong to the dialog that a click opens.
  expect(await tip.getByRole('button').count()).toBe(0)
  await firstMove.click()

  const preview = page.getByRole('dialog')
  const counter = preview.locator('.counter')
  await expect.poll(() => counter.innerText()).toMatch(/^1 /)
  await page.keyboard.press('ArrowLeft')
  // The arrow key moved the preview from 1 to 0, while the game behind it is still at its last
  // move, c6c5, shown as p3+1.
  expect(await counter.innerText()).toMatch(/^0 /)
  expect(await currentMove(page).innerText()).toContain('p3+1')
  await page.keyboard.press('ArrowRight')
  await picture(page, 'line-preview')
  // The name is read before the preview closes, to be compared with the move that the board then
  // shows.
  const name = await preview.locator('[aria-current]').innerText()
  await preview.getByRole('button', { name: 'Play on board' }).click()
  await expect.poll(() => currentMove(page).innerText()).toContain(name)
  await preview.waitFor({ state: 'hidden' })
})
