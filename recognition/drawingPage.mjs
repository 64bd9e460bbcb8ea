/*
 * Lets Node draw in a browser: opens Chromium, answers each request of its page from the project's
 * folder and hands over fonts and looks. The page at `/` is `START`, which sets `window.start`;
 * only after that is called do `window.draw` and `window.describe` exist. The caller reaches them
 * through `page.evaluate` and ends the browser with `close`.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'

/** The address only stands for the project's folder: nothing is sent anywhere. */
const ORIGIN = 'http://drawing.invalid'

const START = `<script type="module">
  import { drawPicture, drawPictureOfOthers } from '/recognition/pictures.mjs'
  import { describeScene } from '/recognition/scene.mjs'
  window.start = (given) => {
    window.draw = (wish) =>
      (wish.kind === 'none' ? drawPictureOfOthers : drawPicture)({ ...wish, ...given })
    window.describe = (wish) => describeScene({ ...wish, ...given })
  }
</script>`

/** A page of Chromium in which the drawing modules of this folder run. */
export async function openDrawingPage(fonts, looks) {
  const browser = await launchChromium()
  const page = await browser.newPage()
  page.on('pageerror', (error) => console.error(error))
  // Has to be in place before `goto`, whose address no server answers.
  await page.route('**', (route) => {
    const { pathname } = new URL(route.request().url())
    if (pathname === '/') return route.fulfill({ contentType: 'text/html', body: START })
    return route.fulfill({
      contentType: pathname.endsWith('.mjs') ? 'text/javascript' : undefined,
      body: readFileSync(join(root, pathname)),
    })
  })
  await page.goto(ORIGIN)
  await page.evaluate((given) => window.start(given), { fonts, looks })
  return { page, close: () => browser.close() }
}
