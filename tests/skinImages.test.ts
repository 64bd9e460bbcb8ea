/*
 * Runs the skin image runner in a real browser and expects the same pictures from it in a worker,
 * after a worker has failed, and in a browser that lacks the means for one. The module is built
 * once for all tests and opened in each test's page. There `workOnPictures` draws its own
 * pictures, hands them to a runner and returns plain data to compare with `RESULTS`. The last test
 * looks at jobs that are given up halfway.
 */
import type { JSHandle, Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { securityHeaders } from '../server/headers'
import { openPage } from './support/app'
import { buildModule, openModule } from './support/builtModule'

/**
 * Only a type, which is gone when the test runs: the module itself isn't loaded into Node by this
 * line.
 */
type RunnerModule = typeof import('@/board/skins/images/skinImageRunner')

let files: Awaited<ReturnType<typeof buildModule>>

beforeAll(async () => {
  files = await buildModule('src/board/skins/images/skinImageRunner.ts')
})

function openRunner(page: Page): Promise<JSHandle<RunnerModule>> {
  return openModule<RunnerModule>(page, files)
}

/** Runs in the page: works on pictures that are drawn there. */
async function workOnPictures({ createSkinImageRunner }: RunnerModule) {
  // The helpers stand inside because evaluate sends just the source text of this function. Nothing
  // else from the test file can be reached in the page.
  const canvasOf = (width: number, height: number) => {
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const pen = canvas.getContext('2d')
    if (!pen) throw new Error('no canvas')
    return pen
  }
  const draw = (width: number, height: number, paint: (pen: CanvasRenderingContext2D) => void) => {
    const pen = canvasOf(width, height)
    paint(pen)
    return new Promise<Blob>((resolve) => pen.canvas.toBlob((blob) => blob && resolve(blob)))
  }
  const coloursAt = async (blob: Blob, ...places: [number, number][]) => {
    const picture = Object.assign(new Image(), { src: URL.createObjectURL(blob) })
    await picture.decode()
    const pen = canvasOf(picture.width, picture.height)
    pen.drawImage(picture, 0, 0)
    // Gives one string for each place, as "red green blue alpha".
    return places.map(([x, y]) => [...pen.getImageData(x, y, 1, 1).data].join(' '))
  }

  // 300 by 200 black pixels in a clear picture of 600 by 400, hence the trimmedSide of 300 and
  // originalSide of 600. Made square, the piece has clear space above and below: (128, 41) is
  // still empty and (128, 44) is black.
  const piece = await draw(600, 400, (pen) => pen.fillRect(200, 100, 300, 200))
  const round = await draw(300, 300, (pen) => {
    // 7 is more than a full turn of 2π, so the circle closes.
    pen.arc(150, 150, 140, 0, 7)
    pen.fill()
  })
  const sheet = await draw(80, 80, (pen) => {
    pen.fillStyle = 'red'
    pen.fillRect(0, 0, 80, 40)
    pen.fillStyle = 'black'
    pen.fillRect(0, 40, 80, 40)
    pen.fillStyle = 'white'
    pen.fillRect(50, 50, 20, 10)
  })
  // Cuts out the red square at the top right, with the square below it as the mask. White keeps
  // and black hides, so a strip of 20 by 10 remains: the trimmedSide is 20 out of 40.
  const cell = { asset: 'wk', x: 40, y: 0, w: 40, h: 40, mask: { x: 40, y: 40 } }
  // Ten rows and nine files, 60 apart. The grid is therefore expected from 60.5 to 540.5 across (8
  // * 60) and to 600.5 down (9 * 60).
  const lines = await draw(600, 660, (pen) => {
    for (let row = 0; row < 10; row++) pen.fillRect(60, 60 + row * 60, 482, 2)
    for (let file = 0; file < 9; file++) pen.fillRect(60 + file * 60, 60, 2, 542)
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="2in" viewBox="0 0 40 20">
    <rect width="40" height="20" fill="#fc8"/></svg>`
  // The file gives no media type, its ending is in capitals and its drawing has no height. The
  // expected 1100 by 550 keeps the 2:1 of the viewBox.
  const ground = new File([svg], 'back.SVG')

  const runner = createSkinImageRunner()
  // Turns a failure into its message. A rejected promise would end the Promise.all below and lose
  // the other results.
  const failureOf = (work: Promise<unknown>) =>
    work.then(
      () => null,
      (error: Error) => error.message,
    )
  // All nine jobs are under way at once, so each answer also has to find its way back to the right
  // caller. The last three are collected in `others`, in this order.
  const [matched, square, [masked], board, thumbnail, shadowed, ...others] = await Promise.all([
    runner.run('processSquareImage', round, 'png', undefined, { r: 0.4, dx: -0.05, dy: 0 }),
    runner.run('processSquareImage', piece, 'png'),
    runner.run('processSpriteSheet', sheet, [cell], 'png'),
    runner.run('processBoardImage', lines, { ext: 'png', back: ground }),
    runner.run('makeThumbnail', piece, { max: 60 }),
    runner.run('addPieceShadow', piece, { dx: 0.1, dy: 0, blur: 0, opacity: 0.5 }, 'png'),
    runner.run('imageSize', ground),
    failureOf(runner.run('imageSize', new Blob(['no picture']))),
    failureOf(runner.run('addPieceShadow', piece, null, 'png')),
  ])
  // Blobs don't survive the way back to the test, so colours and sizes stand for them. Of the
  // shadow's places, 60 is beside the piece, 200 on it, and 327 where only the shadow falls: half
  // opacity gives an alpha of 128.
  const results = {
    disc: await runner.run('pieceDiscOfBlob', matched.blob),
    square: { ...square, blob: await coloursAt(square.blob, [128, 41], [128, 44], [128, 212]) },
    masked: { ...masked, blob: await coloursAt(masked.blob, [10, 3], [10, 10]) },
    board: { ...board, blob: await coloursAt(board.blob, [5, 5]) },
    thumbnail: await runner.run('imageSize', thumbnail),
    shadow: await coloursAt(shadowed.blob, [60, 192], [200, 192], [327, 192]),
    others,
  }
  // Read after the work, since a broken worker shows itself only once it is given something to do.
  const { usesWorker } = runner
  const encodesWebp = await runner.run('canEncodeWebp')
  runner.dispose()
  return { usesWorker, encodesWebp, results }
}

/**
 * closeTo(0.4, 1) accepts less than 0.05 off, and without a precision less than 0.005. The board's
 * colour is the ground's #fc8 written out, seen where the drawn lines leave the picture clear.
 */
const RESULTS = {
  disc: { r: expect.closeTo(0.4, 1), dx: expect.closeTo(-0.05), dy: expect.closeTo(0) },
  square: {
    trimmedSide: 300,
    originalSide: 600,
    blob: ['0 0 0 0', '0 0 0 255', '0 0 0 255'],
  },
  masked: { asset: 'wk', trimmedSide: 20, originalSide: 40, blob: ['0 0 0 0', '255 0 0 255'] },
  board: {
    blob: ['255 204 136 255'],
    params: { offsetX: 49.33, offsetY: 49.25, gridWidth: 50.17, gridHeight: 50.17, pieceScale: 1 },
    grid: { left: 60.5, right: 540.5, top: 60.5, bottom: 600.5 },
    confidence: expect.closeTo(1),
    gridSource: 'detected',
    composited: true,
    width: 590,
    height: 649,
    sourceWidth: 600,
    sourceHeight: 660,
  },
  thumbnail: { width: 60, height: 40 },
  shadow: ['0 0 0 0', '0 0 0 255', '0 0 0 128'],
  others: [{ width: 1100, height: 550 }, '图片解码失败', '没有阴影参数'],
}

test('the pictures of a skin are worked on in a worker', async () => {
  const page = await openPage({ path: '/auth/' })
  expect(await page.evaluate(workOnPictures, await openRunner(page))).toEqual({
    usesWorker: true,
    encodesWebp: true,
    results: RESULTS,
  })
})

test('the page does the work of a worker that broke', async () => {
  const page = await openPage({ path: '/auth/' })
  const runner = await openRunner(page)
  // Playwright asks the route added last first. Set after the module is opened, this one comes
  // before any that opening it may have added.
  await page.route('**/*.worker-*.js', (route) =>
    route.fulfill({
      headers: { ...securityHeaders, 'Content-Type': 'text/javascript' },
      body: 'onmessage = () => { throw new Error("broken") }',
    }),
  )
  expect(await page.evaluate(workOnPictures, runner)).toMatchObject({
    usesWorker: false,
    results: RESULTS,
  })
})

test('a browser that neither draws in workers nor writes WebP works on the page', async () => {
  const page = await openPage({ path: '/auth/' })
  // Has to happen before the module is opened, so that it finds these already missing.
  await page.evaluate(() => {
    Reflect.deleteProperty(globalThis, 'OffscreenCanvas')
    Reflect.deleteProperty(globalThis, 'createImageBitmap')
    const { toBlob } = HTMLCanvasElement.prototype
    // Passes on the callback alone. Without the wanted type the browser writes PNG, as one does
    // that can't write WebP.
    HTMLCanvasElement.prototype.toBlob = function (callback) {
      toBlob.call(this, callback)
    }
  })
  expect(await page.evaluate(workOnPictures, await openRunner(page))).toEqual({
    usesWorker: false,
    encodesWebp: false,
    results: RESULTS,
  })
})

test('who waits for a picture is told when the work is given up, and later work starts anew', async () => {
  const page = await openPage({ path: '/auth/' })
  const outcomes = await page.evaluate(
    async ({ createSkinImageRunner }) => {
      const runner = createSkinImageRunner()
      await runner.run('canEncodeWebp')
      const sizes = [1, 2].map(() => runner.run('imageSize', new Blob(['no picture'])))
      // Lets one turn of microtasks pass, so the jobs can get under way before they are given up.
      await Promise.resolve()
      runner.dispose()
      const reasons = await Promise.allSettled(sizes)
      return [
        ...reasons.map((outcome) => outcome.status === 'rejected' && outcome.reason.message),
        await runner.run('canEncodeWebp'),
      ]
    },
    await openRunner(page),
  )
  // The same blob fails with a decoding message when its job is finished, so "disposed" shows that
  // the jobs were cut short. The final true comes from the same runner, used again after dispose.
  expect(outcomes).toEqual(['disposed', 'disposed', true])
})
