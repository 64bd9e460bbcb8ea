import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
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
  { name: 'sets, from the side', pictures: drawn('set', unknown, 60e6, turnAside) },
  { name: 'screens, in a chat', pictures: drawn('screen', unknown, 61e6, sendInChat) },
  { name: 'this application', pictures: applicationPictures },
  { name: 'no board', pictures: drawn('none', unknown, 57e6) },
]

/** Pictures that lie in a folder with their answers, as `recognition/photograph.py` leaves them. */
export async function* picturesIn(folder) {
  const files = readdirSync(folder).filter((file) => /^answers.*\.jsonl$/.test(file))
  for (const file of files) {
    const lines = readFileSync(join(folder, file), 'utf8').trim().split('\n')
    for (const { name, ...answer } of lines.map((line) => JSON.parse(line))) {
      yield { file: readFileSync(join(folder, name)), rows: rowsOf(answer) }
    }
  }
}

/** `change` runs in the page on each picture, as a JPEG in base64. */
function drawn(kind, usedFonts, firstSeed, change) {
  return async function* pictures(amount) {
    const { page, close } = await openDrawingPage(usedFonts, MEASURED_LOOKS)
    try {
      for (let seed = firstSeed; seed < firstSeed + amount; seed++) {
        const { file: first, answer } = await page.evaluate((wish) => window.draw(wish), {
          seed,
          kind,
        })
        const file = change ? await page.evaluate(change, { file: first, seed }) : first
        yield { file: Buffer.from(file, 'base64'), rows: rowsOf(answer) }
      }
    } finally {
      await close()
    }
  }
}

function rowsOf(answer) {
  const rows = answer.rows?.split('/').map((row) => [...row])
  return rows && !answer.isRedBelow ? turned(rows) : rows
}

/** As somebody photographs a board who watches two others play. */
async function turnAside({ file, seed }) {
  const image = new Image()
  image.src = `data:image/jpeg;base64,${file}`
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = image.height
  canvas.height = image.width
  const pen = canvas.getContext('2d')
  pen.translate(canvas.width / 2, canvas.height / 2)
  pen.rotate(seed % 2 === 0 ? Math.PI / 2 : -Math.PI / 2)
  pen.drawImage(image, -image.width / 2, -image.height / 2)
  return canvas.toDataURL('image/jpeg', 0.9).split(',')[1]
}

/** A tall screenshot of a talk, in which the picture is one of the messages. */
async function sendInChat({ file, seed }) {
  const image = new Image()
  image.src = `data:image/jpeg;base64,${file}`
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = 1080
  canvas.height = 2340
  const pen = canvas.getContext('2d')
  pen.fillStyle = '#ededed'
  pen.fillRect(0, 0, 1080, 2340)
  const scale = Math.min(620 / image.width, 900 / image.height)
  const [width, height] = [image.width * scale, image.height * scale]
  const top = 250 + ((seed * 377) % 1000)
  pen.font = '42px sans-serif'
  for (let y = 200; y < 2200; y += 190) {
    if (y + 110 > top && y < top + height) continue
    const isMine = (y / 190 + seed) % 3 < 1
    pen.fillStyle = isMine ? '#95ec69' : '#ffffff'
    pen.fillRect(isMine ? 460 : 140, y, 480, 100)
    pen.fillStyle = '#222222'
    pen.fillText('Red to move: what now?', isMine ? 480 : 160, y + 64)
  }
  pen.drawImage(image, 140, top, width, height)
  return canvas.toDataURL('image/jpeg', 0.85).split(',')[1]
}
