/*
 * Takes a picture of a board through the editor's Scan button and checks the position that ends up
 * in localStorage. The picture goes through the page's file chooser, and the saved text is read
 * once Done is pressed.
 */
import { expect, test } from 'vitest'
import { picture } from './support/app'
import { openBoard, tool } from './support/boardPage'

const PICTURE = 'server/recognition/testPictures/screen.jpg'
const SHOWN = '3a2b2/r2ka2n1/Nc2b4/p1p3PPN/1c2R4/p8/2n1P4/3A1A3/9/R1B1KrB2 w'

test('the position editor takes the position from a picture of a board', async () => {
  const page = await openBoard()
  await tool(page, 'Edit').click()
  // Listening starts before the click, or the event could pass unheard.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Scan' }).click()
  await (await chooser).setFiles(PICTURE)
  await page.getByText(/Board recognized|Low confidence/).waitFor()
  await picture(page, 'scanned')
  await page.getByRole('button', { name: 'Done' }).click()
  const savedBoard = () => page.evaluate(() => localStorage.getItem('QIVORA_MOVE_TREE_PTR'))
  await expect.poll(savedBoard).toContain(SHOWN)
})
