import { readFileSync } from 'node:fs'
import { openDrawingPage } from '../recognition/drawingPage.mjs'
import { turned } from '../recognition/positions.mjs'
import { applicationPictures } from './applicationPictures.mjs'
import { MEASURED_LOOKS } from './recognitionLooks.mjs'

/** The groups of pictures on which recognition is measured, each drawn anew with the same seeds. */

const glyphs = new URL('../recognition/glyphs.json', import.meta.url)
const fonts = JSON.parse(readFileSync(glyphs, 'utf8'))
const known = fonts.filter(({ use }) => use === 'train')
const unknown = fonts.filter(({ use }) => use === 'measure')

/** Each picture comes as a JPEG with the rows of its board, Red below; without rows it shows none. */
export const GROUPS = [
  { name: 'screens, known fonts', pictures: drawn('screen', known, 51e6) },
  { name: 'screens, unknown fonts', pictures: drawn('screen', unknown, 52e6) },
  { name: 'prints, known fonts', pictures: drawn('print', known, 53e6) },
  { name: 'prints, unknown fonts', pictures: drawn('print', unknown, 54e6) },
  { name: 'photos, known fonts', pictures: drawn('photo', known, 55e6) },
  { name: 'photos, unknown fonts', pictures: drawn('photo', unknown, 56e6) },
  { name: 'sets, known fonts', pictures: drawn('set', known, 58e6) },
  { name: 'sets, unknown fonts', pictures: drawn('set', unknown, 59e6) },
  { name: 'this application', pictures: applicationPictures },
  { name: 'no board', pictures: drawn('none', unknown, 57e6) },
]

function drawn(kind, usedFonts, firstSeed) {
  return async function* pictures(amount) {
    const { page, close } = await openDrawingPage(usedFonts, MEASURED_LOOKS)
    try {
      for (let seed = firstSeed; seed < firstSeed + amount; seed++) {
        const { file, answer } = await page.evaluate((wish) => window.draw(wish), { seed, kind })
        const rows = answer.rows?.split('/').map((row) => [...row])
        yield {
          file: Buffer.from(file, 'base64'),
          rows: rows && !answer.isRedBelow ? turned(rows) : rows,
        }
      }
    } finally {
      await close()
    }
  }
}
