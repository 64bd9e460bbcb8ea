/*
 * Follows the way between the results of an analysis, the moves and the coach's panel. The
 * analysis is written into the game by hand, so no engine has to run and the findings are known
 * beforehand. analysedGame builds that game and openResults opens the page on its results. From
 * there the tests compare two things, the list of findings and the move that is current on the
 * board.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '../src/core/game/xiangqi'
import { openPage, type PageOptions, picture } from './support/app'
import { browserWithGame } from './support/storedGame'

/** Black's horse uncovers an attack on a rook, and may be taken for it. */
const START = '2b1kab2/4a4/r1c1c1n2/pC4N1p/9/2B3P2/P1n1P3P/2R5C/4A4/2BAK4 b'
/**
 * The lists show it as n3-5: black counts the files from a, so c is 3 and e is 5, and the horse
 * goes back towards its own side.
 */
const SACRIFICE = 'c3e4'
/** The score that each move leaves to the opponent. Red's answers lose more and more. */
const ANSWERS = { e3e4: 382, c7c2: -382, i2i6: 552, a7c7: -511 }

function analysedGame(): Xiangqi {
  const game = new Xiangqi(START)
  const scoreOf = (cp: number) => ({ score: { cp }, depth: 15 })
  // Object keys like these keep the order they are written in, so ANSWERS gives both the line
  // after the sacrifice and the scores. Its first move, e3e4, is the pawn that takes the horse.
  const line = Object.keys(ANSWERS)
  const [reply] = line
  const sacrifice = { reply, line, loss: 4, acceptedWin: 90, acceptedMate: null, regains: true }
  // moveTree is the node of the current move. No move has been made yet, so this fills the root;
  // in the loop below it is the move just made.
  Object.assign(game.moveTree, {
    scoreInfo: scoreOf(115),
    thoroughDepth: 15,
    engineMoves: [
      { move: SACRIFICE, ...scoreOf(115) },
      { move: 'c7c5', ...scoreOf(40) },
    ],
    specialMoveEvidence: {
      fen: game.getFen(),
      moves: { [SACRIFICE]: { brilliant: { ...sacrifice, piece: 'n', depth: 15 } } },
    },
  })
  // A score is seen from the side to move, so its sign turns with each move. 115 for black becomes
  // -115 for red, and the sacrifice costs nothing. After e3e4 black has 382, so red lost 267;
  // after i2i6 it is 552 against 382, a loss of 170. Black's last move gives away only 41.
  for (const [move, cp] of Object.entries({ [SACRIFICE]: -115, ...ANSWERS })) {
    game.makeMoveByString(move)
    game.moveTree.scoreInfo = scoreOf(cp)
  }
  // The note belongs to the last move. It is there to show that clearing the analysis leaves notes
  // alone.
  game.moveTree.comment = 'Played in a hurry'
  return game
}

const openResults = async (size: PageOptions['size']): Promise<Page> => {
  const page = await openPage({ size, context: browserWithGame(analysedGame()) })
  await page.getByRole('button', { name: 'results' }).click()
  return page
}
const findings = (page: Page) => page.locator('.finding .name').allInnerTexts()
const currentMove = (page: Page) => page.locator('.move-list [aria-current]').innerText()

test('from the results to the coach, along the line that proves him right, and back', async () => {
  const page = await openResults('phone')
  await expect.poll(() => findings(page)).toEqual(['n3-5'])
  await picture(page, 'game-results')
  await page.locator('.finding').getByRole('button', { name: 'Brilliant' }).tap()
  const panel = page.locator('.move-popup')
  await panel.getByText(/material (comes )?back/).waitFor()
  await picture(page, 'game-review-brilliant')

  await panel.getByText('Show the line after the capture').tap()
  const line = page.getByRole('dialog', { name: 'After the capture' })
  // c3+5 is c7c2, the second move of the line: the cannon takes the rook that the horse had
  // shielded.
  await line.getByText('c3+5').waitFor()
  await line.getByRole('button', { name: 'Close' }).tap()

  await panel.getByRole('button', { name: 'Back to analysis results' }).tap()
  await expect.poll(() => findings(page)).toEqual(['n3-5'])
})

test('what went wrong for one side, move by move, until all of it is cleared', async () => {
  const page = await openResults('desktop')
  await page.getByText('1 Blunder').click()
  // Both are red's, the moves that lost 267 and 170 above. Black's list has to be empty.
  await expect.poll(() => findings(page)).toEqual(['P5+1', 'C1+4'])
  await page.getByRole('button', { name: 'Black', exact: true }).click()
  await page.getByText('No bad moves').waitFor()
  await page.getByRole('button', { name: 'All', exact: true }).click()
  // The last finding is C1+4, as the order is that of the game.
  await page.locator('.finding').last().click()
  await expect.poll(() => currentMove(page)).toContain('C1+4')
  await picture(page, 'game-results')

  await page.locator('.move-list').getByRole('button', { name: 'Blunder' }).click()
  await page.getByRole('button', { name: 'Back to analysis results' }).click()
  // The blunder was chosen in the move list and not in the results. Going back must stay with it
  // and not return to C1+4.
  await expect.poll(() => currentMove(page)).toContain('P5+1')

  await page.getByText('Clear analysis').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Clear analysis' }).last().click()
  await page.getByText('Analysis records cleared').waitFor()
  expect(await page.getByText('Analysis results').count()).toBe(0)
  // The current move is still P5+1, so the way to the end of the game leads to the note on the
  // last move.
  await page.keyboard.press('ArrowDown')
  await page.getByText('Played in a hurry').waitFor()
})

test('the keyboard keeps its place on the way from the results to a move and back', async () => {
  const page = await openResults('desktop')
  // Waits until the focus is on something inside the given area.
  const focusedIn = (area: string) => page.locator(`${area} :focus`).waitFor()
  await page.locator('.finding').getByRole('button', { name: 'Brilliant' }).press('Enter')
  await page.getByText('Show the line after the capture').waitFor()
  // Tab shows where the focus was left: one press has to land inside the panel. Had the focus been
  // lost when the results closed, it would start from somewhere else.
  await page.keyboard.press('Tab')
  await focusedIn('.move-panel')
  // Enter presses whatever Tab has reached, which must be the way back to the results.
  await page.keyboard.press('Enter')
  await expect.poll(() => findings(page)).toEqual(['n3-5'])
  await page.keyboard.press('Tab')
  await focusedIn('.results')
})
