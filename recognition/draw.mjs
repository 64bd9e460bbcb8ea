import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { openDrawingPage } from './drawingPage.mjs'

/** Draws pictures to learn from: `node draw.mjs FOLDER USE FIRST_SEED AMOUNT`. */

const KINDS = 'set print set screen set photo set screen set print'.split(' ')
/** Among the others, since the networks learn from neighbours at once. */
const ONE_WITHOUT_BOARD_IN = 13

const [folder, use, first, amount] = process.argv.slice(2)
const fonts = JSON.parse(readFileSync(new URL('glyphs.json', import.meta.url), 'utf8'))
mkdirSync(folder, { recursive: true })
const { page, close } = await openDrawingPage(fonts.filter((font) => font.use === use))
for (let seed = Number(first); seed < Number(first) + Number(amount); seed++) {
  const { file, answer } = await page.evaluate((wish) => window.draw(wish), {
    seed,
    kind: seed % ONE_WITHOUT_BOARD_IN === 0 ? 'none' : KINDS[seed % KINDS.length],
  })
  const name = `${seed}.jpg`
  writeFileSync(join(folder, name), Buffer.from(file, 'base64'))
  appendFileSync(join(folder, `answers-${first}.jsonl`), `${JSON.stringify({ name, ...answer })}\n`)
}
await close()
