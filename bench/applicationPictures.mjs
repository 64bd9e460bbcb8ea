/*
 * Builds the web application, serves it with Vite's preview and yields screenshots one by one,
 * each with the rows of the position it shows. Browser and server stay open between pictures, for
 * as long as the consumer keeps asking.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { preview } from 'vite'
import { createChance } from '../recognition/chance.mjs'
import { randomPosition } from '../recognition/positions.mjs'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'
import { runNode } from '../scripts/run.mjs'

const SCREENS = [
  { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true },
  { viewport: { width: 1440, height: 900 } },
  { viewport: { width: 768, height: 1024 } },
]
const SETTINGS_KEY = 'pikafish_settings'
/** A page is slow to open, and shows the next position at once. */
const POSITIONS_A_VISIT = 5

/** Pictures of the analysis screen in skins of this repository, with the positions on them. */
export async function* applicationPictures(amount) {
  const browser = await launchChromium()
  await runNode(['scripts/build.mjs'])
  const skins = JSON.parse(readFileSync(join(root, 'public/skins/skins.json'), 'utf8'))
  const server = await preview({
    root,
    configFile: false,
    logLevel: 'error',
    build: { outDir: 'dist/web' },
    preview: { port: 0 },
  })
  try {
    let page
    for (let i = 0; i < amount; i++) {
      // The seed depends on the index alone, so a picture's position, and the skins chosen at the
      // start of a visit, are the same on every run with the same skins list.
      const chance = createChance(60_000_000 + i)
      if (i % POSITIONS_A_VISIT === 0) {
        await page?.context().close()
        const chosen = { boardSkin: chance.pick(skins.board), pieceSkin: chance.pick(skins.piece) }
        // Screens take turns by visit: pictures 0 to 4 use the first, 5 to 9 the second, and 15
        // starts over.
        page = await openPage(browser, SCREENS[(i / POSITIONS_A_VISIT) % SCREENS.length], chosen)
      }
      const rows = randomPosition(chance)
      const board = rows.map((row) => row.join('')).join('/')
      // Each run of dots becomes its length, so "..r..." turns into "2r3". The slashes keep runs
      // from joining across rows.
      const fen = board.replace(/\.+/g, (gap) => String(gap.length))
      await page.goto(`${server.resolvedUrls.local[0]}#/${fen}%20w`)
      await page.locator('.board-slab').waitFor()
      // Pieces take their time to arrive.
      await page.waitForTimeout(1500)
      yield { file: await page.screenshot({ type: 'jpeg', quality: 80 }), rows }
    }
  } finally {
    // Also runs when the consumer leaves its loop early.
    await browser.close()
    await server.close()
  }
}

async function openPage(browser, screen, skins) {
  const context = await browser.newContext({ locale: 'en-US', ...screen })
  await context.addInitScript(
    ([key, settings]) => localStorage.setItem(key, settings),
    [SETTINGS_KEY, JSON.stringify({ ui_settings: skins })],
  )
  return context.newPage()
}
