/**
 * Measures how long a cheap phone on a mobile network lets one wait after a tap, until what was asked
 * for can be seen. Prints the median of several visits and where their inner half lies.
 *
 * BENCH_BEFORE names the folder of another copy of this project, already built, whose visits take turns with these.
 */
import { launchChromium } from '../scripts/chromium.mjs'
import { Xiangqi } from '../src/core/game/xiangqi'
import { serveBuilds, spread } from './builds.mjs'
import { CHEAP_PHONE, slowDown } from './cheapPhone.mjs'

const ROUNDS = 3
/** Horses and rooks that go out and come home. */
const WANDERING = ['b0c2', 'b9c7', 'c2b0', 'c7b9', 'a0a1', 'a9a8', 'a1a0', 'a8a9']
const GAME_LENGTH = 60
/** What the page does by itself once a tap is answered, and its motion. */
const REST_MS = 1000

const tool = (name) => `[data-tour="${name}"] button`
const dialog = (name) => `[role="dialog"][aria-label="${name}"]`
const OPEN_MENU = { tap: tool('menu'), answer: '.app-drawer .rows' }
const OTHER_SCREEN = 'main:not(.main-view) h1'

/** Each begins on the board and taps in a row. A tap without a name only leads on. */
const VISITS = [
  [
    { name: 'the menu, as the first tap', ...OPEN_MENU },
    { name: 'the library', tap: '.app-drawer >> text="Library"', answer: OTHER_SCREEN },
  ],
  [OPEN_MENU, { name: 'settings', tap: '.app-drawer >> text="Settings"', answer: OTHER_SCREEN }],
  [
    {
      name: 'game analysis, as the first tap',
      tap: '.move-list .analysis',
      answer: dialog('Analysis mode'),
    },
  ],
  [
    { name: 'setting up a position', tap: tool('edit'), answer: '.edit-board-header' },
    { name: 'done with that', tap: '.edit-board-header .primary', answer: '.toolbar' },
    { name: 'import', tap: tool('import'), answer: dialog('Import game') },
  ],
  [
    { tap: tool('cloud'), answer: '[role="menu"]' },
    { name: 'share', tap: 'text="Share / export…"', answer: dialog('Share / export') },
    { tap: 'text="Animated GIF"', answer: dialog('Generate animated GIF') },
    { name: 'making a GIF', tap: '.form-dialog .primary', answer: '.making' },
  ],
  [
    { tap: tool('analyze'), answer: '.thinking .pass' },
    ...Array.from({ length: 3 }, () => ({
      name: 'the next move beside the engine',
      tap: '[aria-label="Next move"]',
      answer: '.move-list [aria-current]',
    })),
  ],
]

/** What the browser of somebody keeps who knows the application and left a game on the board. */
const STORED_GAME = storeGame()

function storeGame() {
  const game = new Xiangqi()
  for (let move = 0; move < GAME_LENGTH; move++) {
    game.makeMoveByString(WANDERING[move % WANDERING.length])
  }
  game.gotoStart()
  return {
    QIVORA_MOVE_TREE: game.serializeMoveTree(),
    QIVORA_MOVE_TREE_PTR: game.serializeMoveTreePtr(),
    pikafish_settings: JSON.stringify({ ui_settings: { tourSeen: true, drawerUsed: true } }),
  }
}

/** Runs in the page. Keeps the time from the next click until a new answer is painted. */
function timeNextTap(answer) {
  window.__answer = undefined
  const wait = ({ timeStamp }) => {
    const old = new Set(document.querySelectorAll(answer))
    const isNew = (element) => !old.has(element) && element.checkVisibility()
    const look = () => {
      if (![...document.querySelectorAll(answer)].some(isNew)) return requestAnimationFrame(look)
      // Once this frame is out. The next one, which often only begins a motion, can come before the timer.
      const note = () => (window.__answer ??= performance.now() - timeStamp)
      setTimeout(note)
      requestAnimationFrame(note)
    }
    requestAnimationFrame(look)
  }
  addEventListener('click', wait, { capture: true, once: true })
}

/** Runs in the page: whether all that it fetches by itself is there. Some requests of the engine stay open. */
function isQuiet(restMs) {
  const arrivals = performance.getEntriesByType('resource').map(({ responseEnd }) => responseEnd)
  return performance.now() - Math.max(...arrivals) > restMs
}

/** The locator's own tap has the page look up what lies under the finger, which takes as long as some answers. */
async function tapLikeFinger(page, target) {
  await target.scrollIntoViewIfNeeded()
  const { x, y, width, height } = await target.boundingBox()
  await page.touchscreen.tap(x + width / 2, y + height / 2)
}

async function visit(browser, url, taps, times) {
  // Its files would come from the offline worker, whose network can't be slowed down.
  const context = await browser.newContext({
    viewport: CHEAP_PHONE.viewport,
    isMobile: true,
    hasTouch: true,
    deviceScaleFactor: 2,
    locale: 'en-US',
    serviceWorkers: 'block',
  })
  await context.addInitScript((stored) => Object.assign(localStorage, stored), STORED_GAME)
  const page = await context.newPage()
  await page.goto(url)
  await page.locator('.board-slab').waitFor()
  await page.waitForFunction(isQuiet, REST_MS)
  await slowDown(await context.newCDPSession(page), CHEAP_PHONE)
  for (const { name, tap, answer } of taps) {
    await page.waitForTimeout(REST_MS)
    await page.evaluate(timeNextTap, answer)
    await tapLikeFinger(page, page.locator(tap).first())
    // The engine's first word can take long.
    await page.waitForFunction(() => window.__answer !== undefined, null, { timeout: 120_000 })
    const time = await page.evaluate(() => window.__answer)
    if (name) times.set(name, [...(times.get(name) ?? []), time])
  }
  await context.close()
}

const browser = await launchChromium()
try {
  const builds = await serveBuilds()
  const times = builds.map(() => new Map())
  for (let round = 0; round < ROUNDS; round++) {
    for (const taps of VISITS) {
      for (const [i, { url }] of builds.entries()) await visit(browser, url, taps, times[i])
    }
  }
  for (const what of times[0].keys()) {
    for (const [i, { name }] of builds.entries()) {
      const { median, low, high } = spread(times[i].get(what))
      const [typical, from, to] = [median, low, high].map(Math.round)
      console.log(`${what}${name && `, ${name}`}: ${typical} ms (${from} to ${to})`)
    }
  }
} finally {
  await browser.close()
}
