/*
 * Brings games onto the board or into the library by the ways a user has: a pasted text, chosen
 * files and a dropped file. A text with one game goes straight to the board, several games lead to
 * a further choice, and a text without a game leaves dialog and board as they were. Saving several
 * needs an account, so chosen files have to outlast a visit to the login page.
 */
import { expect, test } from 'vitest'
import type { RecordPage } from '@/services/records/gameRecordsApi'
import { openPage, picture } from './support/app'
import { openBoard } from './support/boardPage'
import { newAccount, signInWithPassword } from './support/newAccount'

const record = (title: string, moves: string) =>
  `[DhtmlXQ][DhtmlXQ_title]${title}[/DhtmlXQ_title][DhtmlXQ_movelist]${moves}[/DhtmlXQ_movelist]`

test('a pasted game takes the board, and a text without one leaves it', async () => {
  const page = await openPage()
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  const dialog = page.getByRole('dialog', { name: 'Import game' })
  const send = dialog.getByRole('button', { name: 'Import', exact: true })
  // Full-width digits here, ordinary ones in 马8进7 further down: both have to be read.
  await dialog.getByRole('textbox').fill('1. 炮二平五 马８进７ 2. 马二进三')
  await dialog.getByText('Chinese notation · 3 moves').waitFor()
  await picture(page, 'import-text')
  await send.click()
  await dialog.waitFor({ state: 'hidden' })
  // The board names its moves in letters, although the text was Chinese: 马二进三 becomes N2+3.
  const lastMove = page.getByRole('button', { name: 'N2+3', exact: true })
  await lastMove.waitFor()

  await page.getByRole('button', { name: 'Import', exact: true }).click()
  await dialog.getByRole('textbox').fill('Dear diary')
  await send.click()
  await page.getByText('No valid game record or FEN found').waitFor()
  expect(await dialog.getByRole('textbox').inputValue()).toBe('Dear diary')
  await lastMove.waitFor()

  // 马二进四 would take the knight from h0 to f1, but the elephant on g0 blocks its way. The two moves
  // before it are kept, and the text from there on is shown as it was written.
  await dialog.getByRole('textbox').fill('1. 炮二平五 马8进7 2. 马二进四 车9平8')
  await send.click()
  await page.getByText('The game contains an illegal move (马二进四)').waitFor()
  await page.getByRole('button', { name: 'n8+7', exact: true }).click()
  await page.getByText('2. 马二进四 车9平8').first().waitFor()
})

test('a text can be pasted by hand where the page may not read the clipboard', async () => {
  const page = await openBoard()
  await page.getByRole('button', { name: 'Import', exact: true }).waitFor()
  await page.locator('.chess-board').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Paste from clipboard' }).click()
  await page.getByText('Please paste into the text box').waitFor()
  const dialog = page.getByRole('dialog', { name: 'Import game' })
  // Nothing clicks into the box, so the typing below reaches it only if the dialog has put the
  // focus there.
  await dialog.locator('textarea:focus').waitFor()
  const text = '1. C2=5 n8+7 2. N2+3 r9=8'
  await page.keyboard.type(text, { delay: 20 })
  expect(await dialog.getByRole('textbox').inputValue()).toBe(text)
})

test('several files wait over the login, and then go into the library by themselves', async () => {
  const account = await newAccount()
  const page = await openPage()
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  // The wait starts before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Game file' }).click()
  const records = [record('First', '7747'), record('Second', '77477062')]
  const files = records.map((text, index) => ({
    name: `${index}.txt`,
    mimeType: 'text/plain',
    buffer: Buffer.from(text),
  }))
  await (await chooser).setFiles(files)
  await page.getByRole('button', { name: 'Sign in to import' }).click()
  await signInWithPassword(page, account.email)
  await page.getByText('Saved 2 games', { exact: true }).waitFor()
  const { items } = await account.ask<RecordPage>('/game-records/list')
  expect(items.map(({ title }) => title).toSorted()).toEqual(['First', 'Second'])

  // What was taken is gone: a reload doesn't import it again.
  await page.reload()
  // count doesn't wait, so the page has to be ready first; otherwise 0 could be found before a
  // dialog had time to open.
  await page.getByRole('button', { name: 'Import', exact: true }).waitFor()
  expect(await page.getByRole('dialog', { name: 'Import games' }).count()).toBe(0)
})

test('games of a pasted text are read one after the other, however long they are', async () => {
  const page = await openPage()
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  const dialog = page.getByRole('dialog', { name: 'Import game' })
  const there = '车一进一 车９进１'
  const back = '车一退一 车９退１'
  // The rooks step out and back three times: "1. 车一进一 车９进１", "2. 车一退一 车９退１" and so on up to 6.
  // That makes twelve half-moves in which the same positions return, and the repetition must not
  // end the reading.
  const moves = [there, back, there, back, there, back].map((pair, i) => `${i + 1}. ${pair}`)
  const game = (round: number) => `[Event "Round ${round}"]\n\n${moves.join(' ')} *\n`
  await dialog.getByRole('textbox').fill([1, 2, 3].map(game).join('\n'))
  await dialog.getByRole('button', { name: 'Import', exact: true }).click()
  await page.getByRole('button', { name: 'View only' }).click()
  await page.getByText('1/3').waitFor()
  await page.getByRole('button', { name: 'Next game' }).click()
  await page.getByText('2/3').waitFor()
})

test('a file that is dropped on the board opens there, not in place of the page', async () => {
  const page = await openPage()
  await page.getByRole('button', { name: 'Import', exact: true }).waitFor()
  const isLeftToBrowser = await page.evaluate(
    (text) => {
      const dataTransfer = new DataTransfer()
      dataTransfer.items.add(new File([text], 'Final.txt'))
      // dispatchEvent gives false when a handler has called preventDefault, which takes effect
      // just on cancelable events. Without that call on dragover a browser allows no drop, and
      // without it on drop it would open the file itself.
      const events = ['dragover', 'drop'].map(
        (name) => new DragEvent(name, { bubbles: true, cancelable: true, dataTransfer }),
      )
      return events.map((event) => document.body.dispatchEvent(event))
    },
    record('Final', '7747'),
  )
  expect(isLeftToBrowser).toEqual([false, false])
  await page.getByText('Final', { exact: true }).waitFor()
})
