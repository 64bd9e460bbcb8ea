/*
 * Works the skin editor with mouse and keyboard, first in one tab and then in two. The first test
 * follows one board from an empty skin through its picture, grid and name to its use, and then
 * tries to leave with a change unsaved. The second has two tabs take turns on the same stored
 * skin. They share one browser context and so its storage, and each step waits until the other
 * tab's change has arrived.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'
import { loosePack } from './support/skinPacks'

async function drag(handle: Locator, x: number, y: number) {
  const box = await handle.boundingBox()
  // boundingBox gives null for an element that isn't visible, and there would be no point to drag
  // from.
  if (!box) throw new Error('The handle is not shown')
  const mouse = handle.page().mouse
  const from = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  await mouse.move(from.x, from.y)
  await mouse.down()
  // The way is split into three moves, so the page sees a drag in progress and not a single jump.
  await mouse.move(from.x + x, from.y + y, { steps: 3 })
  await mouse.up()
}

/** The file for the picture of that place in the list. */
async function replacePicture(page: Page, index: number) {
  await page.getByRole('tab', { name: 'Images' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Replace', exact: true }).nth(index).click()
  // The pack's first picture is used whatever place is replaced; `index` only picks the Replace
  // button.
  const [board] = loosePack()
  const buffer = Buffer.from(board?.data ?? '')
  await (await chooser).setFiles({ name: 'board.png', mimeType: 'image/png', buffer })
}

test('a board of one’s own is made, put right by hand, used, and not left with unsaved changes', async () => {
  const page = await openPage({ path: '/#/settings/board' })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.getByRole('button', { name: 'Board skin' }).click()
  await page.getByRole('tab', { name: 'My skins' }).click()
  await button('New').click()

  await replacePicture(page, 0)
  await page.getByRole('tab', { name: 'Grid' }).click()
  const left = page.getByRole('spinbutton', { name: 'Left' })
  // The grid is found some time after the picture is chosen. Reading the field too early would
  // give the 33.00 it starts from.
  await expect.poll(() => left.inputValue()).not.toBe('33.00')

  const found = Number(await left.inputValue())
  await drag(page.getByRole('slider', { name: 'Top-left intersection' }), 23, 0)
  // The drag is measured in pixels of the screen and the field in units of the picture, so 23
  // becomes about 25. A precision of 0 accepts less than 0.5 either way.
  expect(Number(await left.inputValue())).toBeCloseTo(found + 25, 0)
  // Selecting first makes the typed number replace the old one instead of joining it. Enter then
  // has to store exactly that number.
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
  // One arrow key is enough to make an unsaved change, so the step back has to ask first.
  await page.getByRole('slider', { name: 'Bottom-right intersection' }).press('ArrowUp')
  await page.goBack()
  await button('Cancel').click()
  // Cancel has to end on the editor's address, because the next goBack sets out from there.
  await page.waitForURL(/skins\/edit/)
  await page.goBack()
  await button('Discard').click()
  await page.getByRole('button', { name: 'Board skin Garden' }).waitFor()
})

test('what another tab does to a skin takes nothing away from this one, nor the other way round', async () => {
  const page = await openPage({ path: '/#/settings/skins/edit/new' })
  /** Done once there is nothing more to save. */
  const save = async (tab: Page) => {
    const button = tab.getByRole('button', { name: 'Save', exact: true })
    await button.click()
    await expect.poll(() => button.getAttribute('aria-disabled')).toBe('true')
  }
  const defaults = (tab: Page) => tab.getByText('Default', { exact: true })
  await save(page)
  await page.getByRole('tab', { name: 'Images' }).click()
  // Counts the pictures still marked "Default". Replacing one brings the number from 4 to 3, which
  // is how each tab shows whether it knows of the change.
  await expect.poll(() => defaults(page).count()).toBe(4)

  const tab = await page.context().newPage()
  // The address is taken after the first save, since the second tab has to open the skin that was
  // stored and not another new one.
  await tab.goto(page.url())
  await replacePicture(tab, 2)
  await expect.poll(() => defaults(tab).count()).toBe(3)
  await save(tab)

  // This tab isn't reloaded; it has to hear of the other's picture by itself. Its own save below
  // may then not put the default picture back.
  await expect.poll(() => defaults(page).count()).toBe(3)
  await page.getByRole('switch', { name: 'Spin the move marker' }).click()
  await save(page)
  // The reload makes the tab read the stored skin, so the count shows what the other tab's save
  // has left.
  await tab.reload()
  await tab.getByRole('tab', { name: 'Images' }).click()
  await expect.poll(() => defaults(tab).count()).toBe(3)

  // Deleted there, it can be stored again here.
  await tab.goto('/#/settings/board')
  await tab.getByRole('button', { name: 'Board skin' }).click()
  await tab.getByRole('tab', { name: 'My skins' }).click()
  await tab.getByRole('button', { name: 'Delete', exact: true }).click()
  const question = tab.getByRole('dialog').filter({ hasText: 'Delete local skin' })
  await question.getByRole('button', { name: 'Delete' }).click()
  // Waits until the deletion is through, so that Use in the first tab really stores a skin that is
  // gone.
  await tab.getByRole('button', { name: /^Import skins/ }).waitFor()
  await page.getByRole('button', { name: 'Use', exact: true }).click()
  await tab.getByRole('button', { name: 'Edit', exact: true }).waitFor()
})
