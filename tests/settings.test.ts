/*
 * Works the settings pages in a browser and compares what their controls do with the JSON kept in
 * localStorage. Tests of values open a settings address, use the controls as a person would, and
 * then read the saved object back instead of trusting the screen. The last two follow the ways out
 * instead: Escape, the Back button and the browser's own history. Every test opens its own page,
 * so none depends on what another one stored.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { type PageOptions, openPage, picture } from './support/app'
import { tool } from './support/boardPage'

interface Stored {
  engine_settings: Record<string, unknown>
  thinking_settings: Record<string, unknown>
  ui_settings: Record<string, unknown>
}

const SECTIONS = ['board', 'play', 'analysis', 'display', 'sound', 'about']
/**
 * Parses inside the page. The key has to be there already: JSON.parse throws on the undefined that
 * localStorage gives for a missing one.
 */
const stored = (page: Page) =>
  page.evaluate((): Stored => JSON.parse(localStorage.pikafish_settings))
const titleOf = (page: Page) => page.getByRole('heading', { level: 1 }).textContent()

async function openSettings(path = '', options: PageOptions = {}): Promise<Page> {
  // The options are spread last, so a path among them would replace the one built here.
  const page = await openPage({ path: `/#/settings${path}`, ...options })
  await page.locator('.settings').waitFor()
  return page
}

it.each(['phone', 'desktop'] as const)(
  'keeps stored values that no control offers while one looks around on a %s',
  async (size) => {
    const page = await openSettings('', { size })
    // Going to another document matters: the next goto then loads the app anew with the values
    // written below. A change of only the hash would keep the running app, with its old settings
    // in memory.
    await page.goto('/legal/privacy-en.html')
    await page.evaluate(() => {
      const settings = JSON.parse(localStorage.pikafish_settings)
      Object.assign(settings.engine_settings, { 'Skill Level': 25, MultiPV: 25, Hash: 100 })
      Object.assign(settings.thinking_settings, { movetime: 0.7, depth: 999 })
      settings.thinking_settings.chessdb.disable_ply = 0
      const strange = { arrowHeadAngle: 41, pieceScaleRate: 250, animationTime: 0.5 }
      Object.assign(settings.ui_settings, strange, { hashAuto: false, threadsInit: false })
      localStorage.pikafish_settings = JSON.stringify(settings)
    })
    // Read before the app starts again, so that a value corrected while loading counts as a change
    // too.
    const before = await stored(page)
    await page.goto('/#/settings/analysis/advanced')
    await page.getByText('Up to').first().waitFor()
    for (const path of ['/play/advanced', ...SECTIONS.map((section) => `/${section}`)]) {
      // These addresses differ only in the hash, so the app stays loaded through the loop, and one
      // comparison at the end covers all the pages visited.
      await page.goto(`/#/settings${path}`)
      await page.locator('.pane .item').first().waitFor()
      await picture(page, `settings${path.replaceAll('/', '-')}`)
    }
    expect(await stored(page)).toEqual(before)
  },
)

it('stores every kind of change, and shows it after a reload', async () => {
  const page = await openSettings()
  // Without `exact`, Playwright also accepts a name that is only part of a longer one, and a short
  // label such as "3s" could match several controls.
  const press = (role: 'radio' | 'switch' | 'option', name: string) =>
    page.getByRole(role, { name, exact: true }).click()
  const go = (name: string) => page.getByRole('button', { name, exact: true }).click()

  await page.getByRole('radiogroup', { name: 'Last-move marker' }).getByText('Frame').click()
  await press('switch', 'File numbers')
  // One key press is one step of the slider, which has to end at the pieceScaleRate of 105
  // expected below.
  await page.getByRole('slider', { name: 'Piece size' }).press('ArrowRight')
  await go('Play vs AI')
  await page.getByRole('slider', { name: 'AI level' }).fill('10')
  await press('radio', '3s')
  await go('Analysis & markers')
  await page.getByRole('button', { name: /^Rules/ }).click()
  await page.getByRole('option', { name: 'Tiantian rules' }).click()
  await page.getByRole('radio', { name: '3', exact: true }).click()
  await press('switch', 'Look up ChessDB moves')
  await press('radio', 'Wide')
  await go('Display & language')
  // End jumps to the top of the range, so the textScale of 1.3 expected below is the largest one
  // offered.
  await page.getByRole('slider', { name: 'Text size' }).press('End')
  await go('Sound & animation')
  await press('switch', 'Move sound')
  await page.getByRole('radiogroup', { name: 'Move animation' }).getByText('Slow').click()

  const kept = await stored(page)
  // Checks only the fields named here. The comparison after the reload is the strict one, as it
  // takes in the whole stored object.
  expect(kept).toMatchObject({
    engine_settings: { 'Skill Level': 10, MultiPV: 3, 'Repetition Rule': 'SkyRule' },
    // The engine can't take moves from a database that nobody asks.
    thinking_settings: { movetime: 3, chessdb: { query: false, auto_move: false } },
    ui_settings: {
      lastMoveMarker: 'skin',
      showBoardLabel: false,
      pieceScaleRate: 105,
      arrowHeadAngle: 65,
      textScale: 1.3,
      playSound: false,
      animationTime: 0.35,
    },
  })
  await page.reload()
  // A checked "Slow" shows that the stored value has come back to its control, and that the app
  // has started before the storage is read again.
  await page.getByRole('radio', { name: 'Slow', checked: true }).waitFor()
  expect(await stored(page)).toEqual(kept)
})

it('gives the engine no more than the device has', async () => {
  const page = await openSettings('/analysis')
  const speed = page.getByRole('slider', { name: 'Analysis speed' })
  await speed.press('End')
  const threads = Number(await speed.getAttribute('max'))
  // The slider's maximum depends on the machine, so the expected values are worked out from it.
  // With 4 threads Hash is 64 * 4 = 256; with 16 it would be 1024 and is held at 512.
  expect(await stored(page)).toMatchObject({
    engine_settings: { Threads: threads, Hash: Math.min(64 * threads, 512) },
  })
  await page.getByRole('button', { name: /^Advanced/ }).click()
  const memory = page.getByRole('spinbutton', { name: 'Memory' })
  await memory.fill('100')
  await memory.press('Enter')
  // The 100 typed by hand has to give way to the same calculated size as before, with hashAuto on
  // again.
  await page.getByRole('button', { name: 'Back to auto' }).click()
  expect(await stored(page)).toMatchObject({
    engine_settings: { Hash: Math.min(64 * threads, 512) },
    ui_settings: { hashAuto: true },
  })
})

it('leaves for a board that finds the engine running', async () => {
  const page = await openSettings('/analysis')
  const errors: string[] = []
  page.on('console', (message) => {
    if (message.type() === 'error') errors.push(message.text())
  })
  await page.getByRole('slider', { name: 'Analysis speed' }).waitFor()
  await page.keyboard.press('Escape')
  await tool(page, 'Analyze').click()
  // The first pass shows that the engine has answered. An empty list of errors would prove little
  // before that.
  await page.locator('.thinking .pass').first().waitFor()
  expect(errors).toEqual([])
})

it('goes back one page at a time on a phone, and leaves at once where the sections stand beside', async () => {
  const phone = await openSettings('/play/advanced', { size: 'phone' })
  const titles = [await titleOf(phone)]
  const back = phone.getByRole('button', { name: 'Back', exact: true })
  for (const address of ['**/#/settings/play', '**/#/settings']) {
    await back.click()
    await phone.waitForURL(address)
    // Read only once the address has changed, as the click returns before the new page is sure to
    // be there. The list ends up with the opening title and one for each step back.
    titles.push(await titleOf(phone))
  }
  expect(titles).toEqual(['Play vs AI · Advanced', 'Play vs AI', 'Settings'])
  await back.click()
  await phone.waitForURL('**/#/')

  // A section of an older version counts as none.
  const old = await openSettings('/privacy', { size: 'phone' })
  expect(await titleOf(old)).toBe('Settings')
  await old.keyboard.press('Escape')
  await old.waitForURL('**/#/')

  const desktop = await openPage()
  await desktop.locator('.main-view').waitFor()
  // Settings are entered from the board by the hash, which leaves the board in the history as the
  // entry to go back to.
  await desktop.evaluate(() => (location.hash = '#/settings'))
  for (const name of ['Play vs AI', 'About']) await desktop.getByRole('button', { name }).click()
  await desktop.waitForURL('**/#/settings/about')
  // Two sections were opened since, yet a single step back has to reach the board: moving between
  // sections may add no history entry here.
  await desktop.goBack()
  await desktop.waitForURL('**/#/')
})
