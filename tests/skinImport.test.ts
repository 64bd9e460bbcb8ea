/*
 * Sends archives and pictures through the import dialog and checks how many sets and skins come
 * out of them. The archives are put together in memory from ready-made packs, each under a folder
 * of its own. `importOnBoard` uploads one on the board page and returns the dialog, still
 * unconfirmed, so a test can look at it or break something first. A locator searches anew at each
 * use, so the one from a first import also serves the second.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage, picture } from './support/app'
import { buildZip, type ZipContent } from './support/buildZip'
import { bridgePack, drawingsPack, loosePack, ownPack, type PackFile } from './support/skinPacks'

/** The files in a folder whose name is given in the bytes of an old system. */
function inFolder(folder: string, files: readonly PackFile[]): ZipContent[] {
  // latin1 turns each character into one byte, so '\xc4\xbe' goes into the archive as just those
  // two bytes and not as UTF-8.
  return files.map(({ name, data }) => ({
    name: [...Buffer.from(`${folder}/${name}`, 'latin1')],
    data,
  }))
}

const zip = (name: string, files: readonly ZipContent[]) => ({
  name,
  mimeType: 'application/zip',
  buffer: Buffer.from(buildZip(files)),
})

async function importOnBoard(page: Page, file: ReturnType<typeof zip>) {
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Game file' }).click()
  await (await chooser).setFiles(file)
  return page.getByRole('dialog', { name: 'Import skin' })
}

test('packs of every program come in from one archive, and only once', async () => {
  const page = await openPage()
  // Three folders and an archive inside the archive make the four sets found. The message after
  // the import counts skins, not sets, and says 7.
  const archive = zip('sets.zip', [
    // "木纹 × 古典", as old Chinese systems write it.
    ...inFolder('\xc4\xbe\xce\xc6 \xa1\xc1 \xb9\xc5\xb5\xe4', bridgePack()),
    ...inFolder('Jade/theme', loosePack()),
    ...inFolder('Drawn', drawingsPack()),
    { name: 'more.zip', data: buildZip(ownPack()) },
  ])
  const dialog = await importOnBoard(page, archive)
  await dialog.getByText('Found 4 sets').waitFor()
  expect(await dialog.getByRole('checkbox', { checked: true }).count()).toBe(4)
  // The previews arrive one after another, so their number is polled.
  await expect.poll(() => dialog.locator('img').count()).toBe(11)
  await picture(page, 'skin-import')
  await dialog.getByRole('button', { name: 'Import 4' }).click()
  await page.getByText('Imported 7 skins').waitFor()

  // The same bytes once more: the sets are offered again, but nothing new may be stored.
  await importOnBoard(page, archive)
  await dialog.getByRole('button', { name: 'Import 4' }).click()
  await page.getByText('These skins were already imported').waitFor()
})

test('a pack that is damaged or can’t be stored is counted, and can be imported later', async () => {
  const page = await openPage()
  const jade = inFolder('Jade', loosePack())
  // Named like a picture of a set but not readable as one, so this pack fails even with a working
  // storage.
  const damaged = inFolder('Damaged', [{ name: 'rk.png', data: 'not a picture' }])
  const dialog = await importOnBoard(page, zip('sets.zip', [...jade, ...damaged]))
  // Set only now, with the dialog open and before the import writes. Jade then fails on the
  // refused write and the other on its picture, which makes the two sets of the message.
  await page.evaluate(refuseOneSkin)
  await dialog.getByRole('button', { name: 'Import 2' }).click()
  await page.getByText('2 sets could not be imported').waitFor()

  // Nothing of it is taken for a skin that is here already.
  await importOnBoard(page, zip('Jade.zip', jade))
  await dialog.getByRole('button', { name: 'Import 1' }).click()
  // Both of Jade's skins count as new, so the failed try has left neither of them behind.
  await page.getByText('Imported 2 skins').waitFor()
})

/** As a browser does whose storage is full. */
function refuseOneSkin() {
  const { put } = IDBObjectStore.prototype
  // A plain function and not an arrow, because `this` is the store being written to. Other stores
  // go through to the real `put`. The first write to "skins" puts the real one back before it
  // throws, so exactly one write fails and the later import works.
  IDBObjectStore.prototype.put = function (...given) {
    if (this.name !== 'skins') return put.apply(this, given)
    IDBObjectStore.prototype.put = put
    throw new DOMException('The quota is exceeded', 'QuotaExceededError')
  }
}

test('a board whose lines aren’t found goes straight into the editor', async () => {
  const page = await openPage({ path: '/#/settings/board' })
  await page.getByRole('button', { name: /^Board skin/ }).click()
  await page.getByRole('tab', { name: 'My skins' }).click()
  await page.getByRole('button', { name: /^Import skins/ }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Choose image files' }).click()
  // An empty drawing: it has a size but no lines, so no grid can be found in it.
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 200"></svg>'
  const file = { name: 'board.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(drawing) }
  await (await chooser).setFiles(file)
  // Taken before the import, to show that going to the editor adds a single history entry.
  const steps = await page.evaluate(() => history.length)
  await page.getByRole('button', { name: 'Import 1' }).click()
  await page.waitForURL(/\/settings\/skins\/edit\/local-/)
  expect(await page.evaluate(() => history.length)).toBe(steps + 1)
  // Neither the popup nor the browser of skins below it leaves its veil behind.
  await expect.poll(() => page.locator('.van-overlay:visible').count()).toBe(0)
})
