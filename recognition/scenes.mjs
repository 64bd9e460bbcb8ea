/*
 * Goes through the seeds in one browser page that holds the fonts of the wanted use, and saves two
 * stencils and one line of JSON for each.
 */
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { openDrawingPage } from './drawingPage.mjs'

/** Describes real boards for `photograph.py`: `node scenes.mjs FOLDER USE FIRST_SEED AMOUNT`. */

const [folder, use, first, amount] = process.argv.slice(2)
const fonts = JSON.parse(readFileSync(new URL('glyphs.json', import.meta.url), 'utf8'))
mkdirSync(folder, { recursive: true })
const { page, close } = await openDrawingPage(fonts.filter((font) => font.use === use))
// The arguments are strings, so without `Number` the sum would join them: '5' + '3' is '53'.
for (let seed = Number(first); seed < Number(first) + Number(amount); seed++) {
  const { scene, ...stencils } = await page.evaluate((wish) => window.describe(wish), { seed })
  for (const [name, png] of Object.entries(stencils)) {
    writeFileSync(join(folder, `${seed}-${name}.png`), Buffer.from(png, 'base64'))
  }
  // Appends, so a second run into the same folder adds lines, while the stencils of a repeated
  // seed are overwritten.
  appendFileSync(join(folder, 'scenes.jsonl'), `${JSON.stringify({ seed, ...scene })}\n`)
}
await close()
