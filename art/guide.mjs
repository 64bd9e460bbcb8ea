/*
 * Registers a new account over the application's API, then gives each wanted scene a browser
 * context of its own that is already signed in. The scene's function drives the page to the state
 * to be shown and may return a box to cut out; `picture` takes the screenshot and writes it as
 * WebP. The steps at the top level depend on their order: `studio` is the page in which `toWebp`
 * converts, and `storageState` goes into every context, so both must exist before the first
 * picture.
 */
import { mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { chromiumPath } from '../scripts/chromium.mjs'

/**
 * Pictures the application for the user's guide: `npm start`, then `node art/guide.mjs`, or
 * `node art/guide.mjs review skins` for some of the pictures. It needs a font with Chinese
 * characters. APP_URL and DATA_DIR name another application than that of `npm start`.
 */

const APP = process.env.APP_URL ?? 'http://localhost:8787'
/**
 * By default this is relative to the working directory, unlike OUTPUT, which is relative to this
 * module. It must be the folder where the running application puts its letters, since `signUp`
 * reads the code there.
 */
const OUTBOX = join(process.env.DATA_DIR ?? 'data', 'outbox')
const OUTPUT = new URL('../guide/pictures/', import.meta.url)
const QUALITY = 0.72

const PHONE = { width: 390, height: 760 }
const LONG_PHONE = { width: 390, height: 844 }
const DESKTOP = { width: 1060, height: 720 }

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w - - 0 1'

/** Both sides leave something to find. */
const GAME =
  'h2e2 h9g7 h0g2 i9h9 i0h0 b9c7 c3c4 g6g5 h0h6 g7f5 b0c2 c9e7 b2b3 g5g4 h6h5 f5g7 ' +
  'h5h6 g7f5 h6f6 g4g3 g2e1 f5d6 f6f4 h7h2 b3g3 h2c2 e1c2 h9h1 g3g6 e6e5 g6c6 e5e4 ' +
  'e2e4 d9e8 c4c5 d6e4 e3e4 a9d9 e4e5 e7c5 a0b0 b7b1 f4b4 d9b9 b4b9 c7b9'
/**
 * Turns h2e2 into H2-E2, the form that is pasted in the import scene.
 */
const GAME_TEXT = GAME.toUpperCase().replace(/\b(..)(..)\b/g, '$1-$2')

/** Three answers to one move, and a note. */
const VARIATIONS_TEXT = `[DhtmlXQ]
[DhtmlXQ_movelist]77477062[/DhtmlXQ_movelist]
[DhtmlXQ_move_0_2_1]1022[/DhtmlXQ_move_0_2_1]
[DhtmlXQ_move_0_2_2]7242[/DhtmlXQ_move_0_2_2]
[DhtmlXQ_comment2]最常见的应法：先跳马，保护中卒。[/DhtmlXQ_comment2]
[/DhtmlXQ]`

/** Each answers the part of the screen that is wanted, or nothing for the whole. */
const SCENES = {
  analysis: pictureAnalysis,
  'analysis-phone': pictureAnalysis,
  move: pictureMove,
  variations: pictureVariations,
  position: picturePosition,
  import: pictureImport,
  share: pictureShare,
  reading: pictureReading,
  review: pictureReview,
  practice: picturePractice,
  skins: pictureSkins,
}

/**
 * Scenes that aren't listed get PHONE. The two analysis scenes share one function and differ only
 * in what `picture` derives from their names: the viewport and touch.
 */
const SIZES = { analysis: DESKTOP, 'analysis-phone': LONG_PHONE, review: LONG_PHONE }

mkdirSync(OUTPUT, { recursive: true })
const browser = await chromium.launch({ executablePath: chromiumPath() })
const studio = await browser.newPage()
const storageState = await signUp()
const wanted = process.argv.slice(2)
for (const name of wanted.length > 0 ? wanted : Object.keys(SCENES)) await picture(name)
await browser.close()

async function picture(name) {
  // A fresh context keeps what one scene stores in the browser from the next; on the server they
  // all share one account. At a scale of 2 the full width of 390 gives a picture 780 pixels wide.
  const context = await browser.newContext({
    baseURL: APP,
    storageState,
    viewport: SIZES[name] ?? PHONE,
    deviceScaleFactor: 2,
    hasTouch: name !== 'analysis',
    locale: 'zh-CN',
    reducedMotion: 'reduce',
    serviceWorkers: 'block',
  })
  context.setDefaultTimeout(60_000)
  const page = await context.newPage()
  const clip = await SCENES[name](page)
  // The last piece is still on its way, and short messages go by themselves.
  await page.waitForTimeout(4000)
  // Without a box from the scene `clip` is undefined, and the whole viewport is taken.
  const shot = await page.screenshot({ clip })
  writeFileSync(new URL(`${name}.webp`, OUTPUT), await toWebp(shot))
  await context.close()
}

async function pictureAnalysis(page) {
  await openGame(page, 4)
  await tool(page, 'analyze').click()
  await page.getByText('D18').first().waitFor()
}

async function pictureMove(page) {
  await openGame(page, 1)
  const { x, y, width, height } = await page.locator('.chess-board .pieces').boundingBox()
  // Leaves out the upper 58.5 % of the board: at a height of 400 the cut begins 234 down and is
  // 166 high.
  const river = height * 0.585
  return { x, y: y + river, width, height: height - river }
}

async function pictureVariations(page) {
  await pasteText(page, VARIATIONS_TEXT)
  await page.getByRole('button', { name: '导入', exact: true }).last().click()
  await page.getByText('导入成功').waitFor()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await openMovePanel(page)
}

async function picturePosition(page) {
  await page.goto('/#/3ak4/4a4/9/9/4P4/9/9/4C4/4A4/4K4 w')
  await tool(page, 'edit').click()
  await page.getByText('怎么摆：').waitFor()
}

async function pictureImport(page) {
  await pasteText(page, GAME_TEXT)
  return page.getByRole('dialog').boundingBox()
}

async function pictureShare(page) {
  await openGame(page, 4)
  await tool(page, 'cloud').click()
  await page.getByText('分享 / 导出…').click()
  return page.getByRole('dialog').boundingBox()
}

async function pictureReading(page) {
  await page.goto('/#/records?tab=official')
  await page.getByText('基本杀法').click()
  await page.getByText('铁门栓').click()
  await page.getByText('1/10').waitFor()
  const board = await page.locator('.chess-board').boundingBox()
  // From the top of the page to the lower edge of the board. The width is right only as long as
  // this scene has the PHONE viewport.
  return { x: 0, y: 0, width: PHONE.width, height: board.y + board.height }
}

async function pictureReview(page) {
  await openGame(page)
  await page.getByRole('button', { name: '棋谱分析' }).click()
  await page.getByRole('button', { name: '快速分析' }).click()
  await page.getByRole('button', { name: '开始分析' }).last().click()
  // Analysing the whole game may take longer than the default of one minute, so this wait alone
  // has five.
  await page.getByText('平均损失').first().waitFor({ timeout: 300_000 })
  await page.getByText('胜率 -').first().click()
}

async function picturePractice(page) {
  // Red begins, so the twentieth move is black's, which fits the wait for "黑方走" (black to move) at
  // the end.
  await openGame(page, 20)
  await openMovePanel(page)
  await page.getByRole('button', { name: '存题' }).click()
  // Leaving the page before the button reports success could cut off the request that saves the
  // exercise.
  await page.getByRole('button', { name: '已存' }).waitFor()
  await page.goto('/#/study')
  await page.getByText('黑方走').waitFor()
}

/** A second tap on the current move opens it. */
async function openMovePanel(page) {
  await page.locator('.move-list [aria-current]').click()
}

async function pictureSkins(page) {
  await page.goto('/#/settings/board')
  await page.getByText('棋盘皮肤').click()
}

function tool(page, name) {
  return page.locator(`[data-tour="${name}"]`).getByRole('button')
}

/** With so many moves played, or all. */
async function openGame(page, count) {
  // Position and moves travel in the address. A count of 2 gives "h2e2 h9g7"; without a count
  // `slice` runs to the end of the game.
  await page.goto(`/#/${START} moves ${GAME.split(' ').slice(0, count).join(' ')}`)
  await page.locator('.move-list [aria-current]').waitFor()
}

async function pasteText(page, text) {
  await page.goto('/')
  await tool(page, 'import').click()
  await page.getByPlaceholder('文字棋谱').fill(text)
}

/** The browser of a new player: practice belongs to an account. */
async function signUp() {
  // The time makes the address new on each run, so the letter can be found among older ones by its
  // first line.
  const email = `guide${Date.now()}@example.com`
  await ask('/auth/email/send-code', { email })
  const letters = readdirSync(OUTBOX).map((name) => readFileSync(join(OUTBOX, name), 'utf8'))
  const letter = letters.find((text) => text.startsWith(`To: ${email}\n`))
  // Takes the first six digits that stand alone. The longer number in the address can't match, as
  // it follows a letter directly and has more digits.
  const code = /\b\d{6}\b/.exec(letter)[0]
  const password = crypto.randomUUID()
  const session = await ask('/auth/email/register', { email, code, password, nickname: '棋友' })
  const stored = {
    access_token: session.access_token,
    refresh_token: session.refresh_token,
    user_info: JSON.stringify(session.user),
    pikafish_settings: JSON.stringify({ ui_settings: { tourSeen: true, drawerUsed: true } }),
  }
  // The form Playwright expects for stored state. The entries count only for the origin APP, the
  // same address the contexts open.
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
  return { cookies: [], origins: [{ origin: APP, localStorage }] }
}

async function ask(path, body) {
  const reply = await fetch(`${APP}/api${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })
  // Failure is read from `code` in the body, not from the HTTP status; anything but 0 ends the run
  // with the server's message.
  const { code, msg, data } = await reply.json()
  if (code !== 0) throw new Error(`${path}: ${msg}`)
  return data
}

/** The browser's own screenshots are several times larger. */
async function toWebp(png) {
  // The function runs inside the page and can't see this module's variables, so picture and
  // quality are handed over as an argument. Decoding has to finish before the size is read and the
  // image drawn.
  const url = await studio.evaluate(
    async ({ source, quality }) => {
      const image = new Image()
      image.src = source
      await image.decode()
      const canvas = document.createElement('canvas')
      canvas.width = image.width
      canvas.height = image.height
      canvas.getContext('2d').drawImage(image, 0, 0)
      return canvas.toDataURL('image/webp', quality)
    },
    { source: `data:image/png;base64,${png.toString('base64')}`, quality: QUALITY },
  )
  return Buffer.from(url.split(',')[1], 'base64')
}
