/**
 * How surely the lines of a board are found in a picture that a user brings. PICTURES names a folder
 * that keeps the boards on which they weren't, with the outer lines that were taken for theirs.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createServer } from 'vite'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'

const BOARDS = 100
/** Of a square. */
const MAX_ERROR = 0.02

/** Runs in the page. */
async function searchLines({ seed, isFaint }) {
  // Playwright sends this function to the page as text, where the imports of this file don't
  // exist. It loads its modules from the Vite server instead, which also translates the
  // TypeScript.
  const { drawBoard } = await import('/bench/drawnBoards.mjs')
  const { processBoardImage } = await import('/src/board/skins/images/boardImage.ts')
  const { GRID_CONFIDENCE_MIN } = await import('/src/core/grid/detectBoardGrid.ts')
  const { blob, grid, squareWidth, squareHeight } = await drawBoard(seed, isFaint)
  const start = performance.now()
  const found = await processBoardImage(blob, { ext: 'webp' })
  const time = performance.now() - start
  const { left, right, top, bottom } = found.grid
  // The worst of the four outer lines decides, measured in squares: 1 pixel off with squares 50
  // pixels wide is 0.02, which still counts as found.
  const error = Math.max(
    Math.abs(left - grid.left) / squareWidth,
    Math.abs(right - grid.right) / squareWidth,
    Math.abs(top - grid.top) / squareHeight,
    Math.abs(bottom - grid.bottom) / squareHeight,
  )

  const picture = await createImageBitmap(blob)
  const canvas = document.createElement('canvas')
  canvas.width = picture.width
  canvas.height = picture.height
  const pen = canvas.getContext('2d')
  pen.drawImage(picture, 0, 0)
  pen.strokeStyle = 'red'
  // The half pixel puts the thin red line on the middle of a pixel instead of blurring it over
  // two.
  pen.strokeRect(left + 0.5, top + 0.5, right - left, bottom - top)
  const isSure = found.confidence >= GRID_CONFIDENCE_MIN
  // Only plain values come back from the page, so the picture travels as a data URL.
  return { time, error, isSure, picture: canvas.toDataURL('image/jpeg', 0.8) }
}

function keepPicture(name, picture) {
  const folder = process.env.PICTURES
  if (!folder) return
  // What follows the comma of the data URL is the picture itself in base64.
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, `${name}.jpg`), Buffer.from(picture.split(',')[1], 'base64'))
}

function report(name, results) {
  const count = (matches) => results.filter(matches).length
  const found = count(({ error }) => error <= MAX_ERROR)
  // The worse kind of miss: off, yet with enough confidence that the user wouldn't be asked.
  const wrong = count(({ error, isSure }) => error > MAX_ERROR && isSure)
  // The median, so a few slow boards hardly matter. Of 100 sorted times it is the one at index 50.
  const time = results.map((result) => result.time).toSorted((a, b) => a - b)[results.length >> 1]
  console.log(
    `${name}: found on ${found}, off on ${BOARDS - found}, on ${wrong} of these without asking the user; ` +
      `${time.toFixed(0)} ms each`,
  )
}

const browser = await launchChromium()
const server = await createServer({ root, logLevel: 'error', server: { port: 0, hmr: false } })
await server.listen()
try {
  const page = await browser.newPage()
  // The page has to come from this server, since the import paths in searchLines start at its
  // root.
  await page.goto(`${server.resolvedUrls.local[0]}auth/`)
  console.log(`Lines within ${MAX_ERROR * 100} % of a square, on ${BOARDS} boards each`)
  for (const name of ['clear lines', 'faint lines']) {
    const results = []
    for (let seed = 0; seed < BOARDS; seed++) {
      const result = await page.evaluate(searchLines, { seed, isFaint: name === 'faint lines' })
      results.push(result)
      if (result.error > MAX_ERROR) keepPicture(`${name} ${seed}`, result.picture)
    }
    report(name, results)
  }
} finally {
  await browser.close()
  await server.close()
}
