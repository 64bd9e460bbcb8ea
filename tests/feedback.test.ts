/*
 * Checks that feedback is neither lost nor held back: a draft outlives leaving its page, a message
 * can go once the server answers again, and a game travels with it only when its box is ticked.
 * The first two tests use the page at PATH, the third the dialog that opens from the board's menu.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'
import { openBoard, play, tool } from './support/boardPage'

const PATH = '/#/feedback'
const TEXT = 'Arrow 2 still shows the old move'

/**
 * Draws a PNG of the given size inside the page, so that no picture file has to be kept, and
 * returns it in the form that setInputFiles takes.
 */
async function drawPicture(page: Page, size: { width: number; height: number }) {
  const dataUrl = await page.evaluate((given) => {
    const canvas = Object.assign(document.createElement('canvas'), given)
    canvas.getContext('2d')?.fillRect(9, 9, 9, 9)
    return canvas.toDataURL('image/png')
  }, size)
  // A data URL has its header before the comma and the base64 data after it. Only the data is
  // decoded.
  const buffer = Buffer.from(dataUrl.replace(/^.*,/, ''), 'base64')
  return { name: 'shot.png', mimeType: 'image/png', buffer }
}

test('what was written waits until it is sent, with its picture made smaller', async () => {
  const page = await openPage({ path: PATH, size: 'phone' })
  const text = page.getByRole('textbox', { name: 'Feedback' })
  await text.fill(TEXT)
  // At once, before anything was saved in passing.
  await page.getByRole('button', { name: 'Back' }).click()
  await page.locator('.board-slab').waitFor()
  await page.goto(PATH)
  expect(await text.inputValue()).toBe(TEXT)

  await page
    .locator('input[type=file]')
    .setInputFiles(await drawPicture(page, { width: 2400, height: 1200 }))
  const preview = page.locator('li.done img')
  const sizeOf = (image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight]
  // 2400 by 1200 becomes 1600 by 800: both sides shrink to two thirds, so the proportions stay.
  // The poll gives the page time to do it.
  await expect.poll(() => preview.evaluate(sizeOf)).toEqual([1600, 800])
  await picture(page, 'feedback')
  await page.getByRole('button', { name: 'Submit' }).click()
  await page.getByText('Thanks for your feedback!').waitFor()
  await page.locator('.board-slab').waitFor()
  await page.goto(PATH)
  // Once sent, the draft must not come back.
  expect(await text.inputValue()).toBe('')
})

test('a message can go as soon as the server is back, however long it was away', async () => {
  const page = await openPage()
  // The clock is replaced before the form is opened, so that its waiting can be driven by hand
  // below.
  await page.clock.install()
  await page.goto(PATH)
  await page.getByRole('textbox', { name: 'Feedback' }).fill(TEXT)
  await page.route('**/api/**', (route) => route.abort())
  const submit = page.getByRole('button', { name: 'Submit' })
  await submit.click()
  await page.getByText('Network error').first().waitFor()
  for (let looks = 0; looks < 6; looks++) {
    // The wait is set up before the clock moves, or the request could be over before anyone
    // listens. Six rounds of 30 seconds make three minutes of page time, and a health request has
    // to come in each.
    const look = page.waitForRequest('**/api/health')
    await page.clock.runFor(30_000)
    await look
  }
  await expect.poll(() => submit.isEnabled()).toBe(false)
  await page.unroute('**/api/**')
  // Five seconds have to be enough now, so the pause between two looks may not have grown with the
  // length of the outage.
  await page.clock.runFor(5000)
  await expect.poll(() => submit.isEnabled()).toBe(true)
})

test('the game on the board goes along when its player says so', async () => {
  const page = await openBoard()
  await play(page, ['h2e2'])
  await tool(page, 'Menu').click()
  await page.getByRole('button', { name: 'Feedback' }).click()
  const dialog = page.getByRole('dialog', { name: 'Feedback' })
  await dialog.getByRole('textbox', { name: 'Feedback' }).fill(TEXT)
  await dialog.getByRole('button', { name: 'Show what is included' }).click()
  const record = dialog.getByText('[DhtmlXQ')
  // The list of what is included is open already, and the game must not be in it before the box is
  // ticked.
  expect(await record.count()).toBe(0)
  await dialog.getByRole('checkbox', { name: 'Include the current game' }).check()
  await record.waitFor()
  await picture(page, 'feedback-game')
  await dialog.getByRole('button', { name: 'Submit' }).click()
  await page.getByText('Thanks for your feedback!').waitFor()
  await dialog.waitFor({ state: 'hidden' })
})
