import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { openDrawingPage } from './drawingPage.mjs'

/**
 * Draws pictures to learn from: `node draw.mjs FOLDER USE FIRST_SEED AMOUNT`. With "none" behind it, they
 * show no board.
 */

const KINDS = ['screen', 'screen', 'print', 'photo']

const [folder, use, first, amount, kind] = process.argv.slice(2)
const fonts = JSON.parse(readFileSync(new URL('glyphs.json', import.meta.url), 'utf8'))
mkdirSync(folder, { recursive: true })
const { page, close } = await openDrawingPage(fonts.filter((font) => font.use === use))
for (let seed = Number(first); seed < Number(first) + Number(amount); seed++) {
  const { file, answer } = await page.evaluate((wish) => window.draw(wish), {
    seed,
    kind: kind ?? KINDS[seed % KINDS.length],
  })
  const name = `${seed}.jpg`
  writeFileSync(join(folder, name), Buffer.from(file, 'base64'))
  appendFileSync(join(folder, `answers-${first}.jsonl`), `${JSON.stringify({ name, ...answer })}\n`)
}
await close()
