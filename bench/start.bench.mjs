/**
 * Measures how the application opens for a new visitor: what is sent before he can play, how soon
 * that is, and when the engine has its first word. The phone has a slow processor and a mobile
 * network. Prints the median of several visits and where their inner half lies.
 *
 * BENCH_BEFORE names the folder of another copy of this project, already built, whose visits take turns with these.
 */
import { launchChromium } from '../scripts/chromium.mjs'
import { serveBuilds, spread } from './builds.mjs'
import { CHEAP_PHONE, slowDown } from './cheapPhone.mjs'

const VISITS = 9

const VISITORS = [
  CHEAP_PHONE,
  { name: 'desktop', viewport: { width: 1440, height: 900 }, slowdown: 1 },
]

/** All that has arrived, with the page's own time. */
function recordTraffic(session) {
  const traffic = { start: 0, arrivals: [] }
  let clock = 0
  session.on('Network.requestWillBeSent', ({ timestamp, wallTime }) => {
    clock ||= wallTime - timestamp
    traffic.start ||= wallTime * 1000
  })
  session.on('Network.loadingFinished', ({ timestamp, encodedDataLength }) =>
    traffic.arrivals.push({ time: (clock + timestamp) * 1000, bytes: encodedDataLength }),
  )
  return traffic
}

/**
 * The page notes itself when the board's first frame is out, and says so: on a slow one the test would hear of it late,
 * and each of its questions would bring the page scripts that no visitor has.
 */
function markBoard() {
  new MutationObserver((_, observer) => {
    // It comes with the board's picture.
    if (!document.querySelector('.board-slab')) return
    observer.disconnect()
    requestAnimationFrame(() =>
      setTimeout(() => {
        performance.mark('board')
        console.debug('board')
      }),
    )
  }).observe(document, { childList: true, subtree: true })
}

const readBoardMark = () =>
  performance.timeOrigin + performance.getEntriesByName('board')[0].startTime

function reading({ start, arrivals }, time) {
  const before = arrivals.filter((arrival) => arrival.time <= time)
  return {
    seconds: (time - start) / 1000,
    kilobytes: before.reduce((sum, { bytes }) => sum + bytes, 0) / 1000,
    requests: before.length,
  }
}

async function openAsNewVisitor(browser, url, visitor) {
  // A page that closes while its offline worker installs can stall the next one's slow network.
  const { viewport } = visitor
  const context = await browser.newContext({ viewport, locale: 'en-US', serviceWorkers: 'block' })
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  const traffic = recordTraffic(session)
  await slowDown(session, visitor)

  await page.addInitScript(markBoard)
  const marked = page.waitForEvent('console', (message) => message.text() === 'board')
  await page.goto(url, { waitUntil: 'commit' })
  await marked
  const board = reading(traffic, await page.evaluate(readBoardMark))
  await page.getByRole('toolbar').getByRole('button', { name: 'Analyze' }).click()
  await page.locator('.thinking .pass').first().waitFor({ timeout: 120_000 })
  const engine = reading(traffic, Date.now())
  await context.close()
  return { 'a board to play on': board, "the engine's first line": engine }
}

function report(who, what, readings) {
  const of = (key) => spread(readings.map((each) => each[key]))
  const { median, low, high } = of('seconds')
  console.log(
    `${who}: ${what} after ${median.toFixed(2)} s (${low.toFixed(2)} to ${high.toFixed(2)}), ` +
      `${Math.round(of('kilobytes').median)} kB and ${of('requests').median} requests`,
  )
}

async function measure(browser, builds, visitor) {
  const visits = builds.map(() => [])
  for (let visit = 0; visit < VISITS; visit++) {
    for (const [i, { url }] of builds.entries()) {
      visits[i].push(await openAsNewVisitor(browser, url, visitor))
    }
  }
  for (const what of Object.keys(visits[0][0])) {
    for (const [i, { name }] of builds.entries()) {
      const readings = visits[i].map((visit) => visit[what])
      report(`${visitor.name}${name && `, ${name}`}`, what, readings)
    }
  }
}

const browser = await launchChromium()
try {
  const builds = await serveBuilds()
  for (const visitor of VISITORS) await measure(browser, builds, visitor)
} finally {
  await browser.close()
}
