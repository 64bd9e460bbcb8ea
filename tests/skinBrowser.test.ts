/*
 * Goes through the browser of board skins: looking, searching, choosing, importing, working
 * offline and deleting. Each test starts with the browser open and its online list loaded, and
 * compares what is shown with the skin and crop kept in localStorage. The skin that belongs to
 * this device comes from an archive built in memory, so the offline test needs no file from disk.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { type PageOptions, openPage, picture } from './support/app'
import { buildZip } from './support/buildZip'
import { toPng } from './support/drawnPictures'

const chosen = (page: Page) =>
  page.evaluate((): { boardSkin: { name: string; text: string }; boardCrop: object } => {
    const { boardSkin, boardCrop } = JSON.parse(localStorage.pikafish_settings).ui_settings
    return { boardSkin, boardCrop }
  })
/**
 * Playwright ignores `exact` when the name is a pattern. Strings must therefore match the whole
 * name, while patterns with ^ match its beginning and let other words follow.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })

async function openBrowser(options: PageOptions = {}): Promise<Page> {
  const page = await openPage({ path: '/#/settings/board', ...options })
  await button(page, /^Board skin/).click()
  await button(page, /^Walnut/).waitFor()
  return page
}

/** An archive with a board whose picture has a wide transparent margin. */
function boardPack() {
  const [wood, nothing] = [
    [176, 128, 64, 255],
    [0, 0, 0, 0],
  ] as const
  // The wood covers 400 by 440 of the 500 by 550 pixels, which leaves 50 clear on the left and
  // right and 55 above and below.
  const isWood = (x: number, y: number) => x >= 50 && x < 450 && y >= 55 && y < 495
  const colourAt = (x: number, y: number) => (isWood(x, y) ? wood : nothing)
  const params = { gridWidth: 43, gridHeight: 43, offsetX: 77, offsetY: 81, pieceScale: 0.8 }
  const skin = { format: 'qivora-skin', version: 1, type: 'board', title: 'Mine', ext: 'png' }
  const archive = buildZip([
    { name: 'skin.json', data: JSON.stringify({ ...skin, assets: ['board'], params }) },
    { name: 'board.png', data: toPng({ width: 500, height: 550, colourAt }) },
  ])
  return { name: 'mine.zip', mimeType: 'application/zip', buffer: Buffer.from(archive) }
}

test('a board is only looked at until it is confirmed', async () => {
  const page = await openBrowser()
  await button(page, /^Slate/).click()
  await page.keyboard.press('Escape')
  // The check waits for the dialog to be gone, so that a choice stored on closing would be
  // noticed.
  await page.getByRole('dialog', { name: 'Choose board' }).waitFor({ state: 'detached' })
  expect((await chosen(page)).boardSkin.name).toBe('default')

  await button(page, /^Board skin/).press('Enter')
  await page.getByPlaceholder('Search by skin name or author').fill('wal')
  // "Slate" doesn't contain "wal". Once it has left, the search has taken effect, and Walnut is
  // picked from the filtered list.
  await button(page, /^Slate/).waitFor({ state: 'detached' })
  await button(page, /^Walnut/).press('Enter')
  await picture(page, 'skins')
  await button(page, 'Use this').press('Enter')
  // The settings button names the new skin only after the choice has been taken over, so the
  // storage is read after this.
  await button(page, /^Board skin Walnut/).waitFor()
  expect((await chosen(page)).boardSkin.name).toBe('walnut')

  await button(page, 'Display & language').click()
  await button(page, /^Language/).click()
  await page.getByRole('option', { name: '简体中文' }).click()
  await button(page, '棋盘与棋子').click()
  await button(page, /^棋盘皮肤 胡桃木/).waitFor()
})

test("without a network this device's skins stay at hand, and the online ones come back by themselves", async () => {
  const page = await openBrowser({ size: 'phone' })
  await button(page, /^Import skins/).tap()
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Choose an archive').tap()
  await (await chooser).setFiles(boardPack())
  await button(page, 'Import 1').tap()
  await button(page, /^Board skin Mine/).waitFor()

  // Comes after the import, as the imported skin has to be shown without the network.
  await page.context().setOffline(true)
  await button(page, /^Board skin Mine/).tap()
  await page.getByText('No network. The skin list is unavailable right now.').waitFor()
  const browser = page.getByRole('dialog', { name: 'Choose board' })
  await browser.getByRole('radio', { name: 'Original' }).tap()
  await picture(page, 'skins-offline')
  await button(page, 'Use').tap()
  // Only the values are compared, because the key under which the crop is kept isn't known to the
  // test. There has to be exactly one.
  await expect.poll(async () => Object.values((await chosen(page)).boardCrop)).toEqual(['original'])

  await button(page, /^Board skin Mine/).tap()
  await page.getByText('No network. The skin list is unavailable right now.').waitFor()
  // Nothing is pressed after this: the online list has to return on its own.
  await page.context().setOffline(false)
  await button(page, /^Walnut/).waitFor()

  await button(page, 'Delete').tap()
  // The skin browser is a dialog with a Delete button too, so the question is picked out by its
  // text.
  const question = page.getByRole('dialog').filter({ hasText: 'Delete local skin' })
  await question.getByRole('button', { name: 'Delete' }).tap()
  await button(page, /^Mine/).waitFor({ state: 'detached' })
  // The deleted skin was the one in use, so the choice has to fall back to the default.
  expect((await chosen(page)).boardSkin.name).toBe('default')
})
