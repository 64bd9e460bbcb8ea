import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'
import { loosePack } from './support/skinPacks'

async function drag(handle: Locator, x: number, y: number) {
  const box = await handle.boundingBox()
  if (!box) throw new Error('The handle is not shown')
  const mouse = handle.page().mouse
  const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  await mouse.move(from.x, from.y)
  await mouse.down()
  await mouse.move(from.x + x, from.y + y, { steps: 3 })
  await mouse.up()
}

test('a board of one’s own is made, put right by hand, used, and not left with unsaved changes', async () => {
  const page = await openPage({ path: '/#/settings/board' })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.getByRole('button', { name: 'Board skin' }).click()
  await page.getByRole('tab', { name: 'My skins' }).click()
  await button('New').click()

  await page.getByRole('tab', { name: 'Images' }).click()
  const chooser = page.waitForEvent('filechooser')
  await button('Replace').first().click()
  const [board] = loosePack()
  const buffer = Buffer.from(board?.data ?? '')
  await (await chooser).setFiles({ name: 'board.png', mimeType: 'image/png', buffer })
  await page.getByRole('tab', { name: 'Grid' }).click()
  const left = page.getByRole('spinbutton', { name: 'Left' })
  await expect.poll(() => left.inputValue()).not.toBe('33.00')

  const found = Number(await left.inputValue())
  await drag(page.getByRole('slider', { name: 'Top-left intersection' }), 23, 0)
  expect(Number(await left.inputValue())).toBeCloseTo(found + 25, 0)
  await left.selectText()
  await left.pressSequentially(String(found))
  await left.press('Enter')
  expect(Number(await left.inputValue())).toBe(found)
  await picture(page, 'skin-editor')

  await button('My board').click()
  await page.getByRole('textbox', { name: 'Name' }).fill('Garden')
  await page.keyboard.press('Enter')
  await button('Use').click()
  await page.getByText('Skin applied').waitFor()
  await button('Back').click()
  await page.getByRole('button', { name: 'Board skin Garden' }).waitFor()

  await page.goForward()
  await page.getByRole('slider', { name: 'Bottom-right intersection' }).press('ArrowUp')
  await page.goBack()
  await button('Cancel').click()
  await page.waitForURL(/skins\/edit/)
  await page.goBack()
  await button('Discard').click()
  await page.getByRole('button', { name: 'Board skin Garden' }).waitFor()
})
