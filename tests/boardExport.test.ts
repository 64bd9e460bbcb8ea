/*
 * Drives the board's test page in a browser and compares what the board exports with what it
 * shows. The way in is through window.__ready and window.__board: openBoard waits for them and
 * puts one rook on the board, give changes props, and both end in settle so that nothing is
 * measured during an animation. The pixels are then counted inside the page, which sends back
 * plain numbers.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPage } from './support/app'

const ROOK = '9/9/9/9/9/9/9/9/1R7/9 w'

async function openBoard(query = '') {
  const page = await openPage({ path: `/#/boardtest?${query}` })
  // From this size on the canvases have as many pixels as the picture.
  await page.setViewportSize({ width: 1500, height: 1500 })
  await page.waitForFunction(() => window.__ready)
  await page.evaluate((fen) => window.__board?.setFen(fen), ROOK)
  await settle(page)
  return page
}

async function settle(page: Page) {
  // Compared strictly with false: while there is no board the call gives undefined, and the wait
  // goes on.
  await page.waitForFunction(() => window.__board?.isAnimating() === false)
}

async function give(page: Page, props: Record<string, unknown>) {
  await page.evaluate((changed) => {
    Object.assign(window.__board?.$.props ?? {}, changed)
  }, props)
  await settle(page)
}

/** Size of the exported picture, and whether it clearly differs from what the board's canvases show. */
const exported = (page: Page) =>
  page.evaluate(async () => {
    const blob = await window.__board?.exportImage()
    const frame = document.querySelector('.chess-board')?.getBoundingClientRect()
    if (!blob || !frame) throw new Error('The board is not shown')
    const image = await createImageBitmap(blob)
    const { width, height } = image
    const pixelsOf = (draw: (pen: OffscreenCanvasRenderingContext2D) => void) => {
      const pen = new OffscreenCanvas(width, height).getContext('2d')
      if (!pen) throw new Error('No canvas')
      draw(pen)
      return pen.getImageData(0, 0, width, height).data
    }
    const shown = pixelsOf((pen) => {
      // Boxes are measured in CSS pixels and the picture is not: with a frame 500 wide and a
      // picture 1000 wide, the canvases are drawn at twice their size.
      pen.scale(width / frame.width, width / frame.width)
      for (const canvas of document.querySelectorAll('canvas')) {
        const box = canvas.getBoundingClientRect()
        pen.drawImage(canvas, box.x - frame.x, box.y - frame.y, box.width, box.height)
      }
    })
    const picture = pixelsOf((pen) => pen.drawImage(image, 0, 0))
    // Counts colour values, four to a pixel, so 500 of them may be as few as 125 of the 1,100,000
    // pixels.
    const different = picture.filter((value, i) => Math.abs(value - shown[i]) > 80).length
    // On the screen pieces stand on whole pixels, up to half a pixel from their place.
    return { type: blob.type, width, height, differs: different > 500 }
  })

test('the exported picture shows the board with the mark of the last move', async () => {
  const page = await openBoard()
  const plain = { type: 'image/png', width: 1000, height: 1100, differs: false }
  expect(await exported(page)).toEqual(plain)

  const lastMove = [
    [1, 2],
    [1, 8],
  ]
  await give(page, { lastMove, showLastMoveUsingArrow: false })
  // The mark is an element over the canvases, so it is in the export but not in what the canvases
  // show.
  expect(await exported(page)).toEqual({ ...plain, differs: true })

  await page.evaluate(() => {
    const mark = document.querySelector('.chess-board .marker')
    if (mark) mark.innerHTML = '<img src="/missing.png">'
  })
  // A mark whose picture can't be loaded drops out of the export, which still succeeds and equals
  // the canvases again.
  expect(await exported(page)).toEqual(plain)
})

test('a position that is being set up is exported with its tray', async () => {
  const page = await openBoard('edit')
  expect(await exported(page)).toMatchObject({ width: 1000, height: 1348, differs: false })
})

// The rook is in column 1 and row 8, counted from 0 at the top left. Lines are 54 pixels apart and
// start at 33, so x = 33 + 54 = 87 and y = 33 + 8 × 54 = 465. Turning the board makes that column
// 7 and row 1, or 411 and 87; the mirror brings back column 1.
test.each([
  { flipBoard: false, flipHorizontal: false, x: 87, y: 465 },
  { flipBoard: true, flipHorizontal: false, x: 411, y: 87 },
  { flipBoard: true, flipHorizontal: true, x: 87, y: 87 },
])('frames of an animation are turned like the board: %o', async ({ x, y, ...view }) => {
  const page = await openBoard()
  await give(page, view)
  const centre = await page.evaluate(async () => {
    const draw = async (board: Uint8Array) => {
      const canvas = document.createElement('canvas')
      canvas.width = 500
      canvas.height = 600
      const pen = canvas.getContext('2d')
      if (!pen) throw new Error('No canvas')
      await window.__board?.drawGifBoard(canvas, pen, board, null, 1)
      return new Uint32Array(pen.getImageData(0, 0, 500, 600).data.buffer)
    }
    const empty = await draw(new Uint8Array(90))
    const withRook = await draw(window.__board?.chessBoard ?? new Uint8Array(90))
    // An index into the 32-bit view is one pixel. The pixels that the rook changed have their
    // centre where it stands.
    const changed = [...withRook.keys()].filter((i) => withRook[i] !== empty[i])
    const sum = (of: (i: number) => number) => changed.reduce((total, i) => total + of(i), 0)
    return {
      x: sum((i) => i % 500) / changed.length,
      y: sum((i) => Math.floor(i / 500)) / changed.length,
    }
  })
  expect(Math.abs(centre.x - x)).toBeLessThan(5)
  expect(Math.abs(centre.y - y)).toBeLessThan(5)
})
