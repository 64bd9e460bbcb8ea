/**
 * Measures how the application opens for a new visitor: what is sent before he can play, how soon
 * that is, and when the engine has its first word. The phone has a slow processor and a mobile
 * network. Times vary with whatever else the machine does.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { launchChromium } from '../scripts/chromium.mjs'
import { freePort } from '../scripts/freePort.mjs'
import { root } from '../scripts/root.mjs'
import { runNode } from '../scripts/run.mjs'

const VISITORS = [
  { name: 'desktop', viewport: { width: 1440, height: 900 }, slowdown: 1 },
  {
    name: 'phone',
    viewport: { width: 390, height: 844 },
    slowdown: 4,
    network: { offline: false, latency: 60, downloadThroughput: 1.2e6, uploadThroughput: 4e5 },
  },
]

/** It ends with this process, however that ends. */
async function startServer() {
  const dataFolder = mkdtempSync(join(tmpdir(), 'qivora-bench-'))
  const port = await freePort()
  const server = spawn(process.execPath, [join(root, 'dist/server/main.js')], {
    env: { ...process.env, NODE_ENV: 'production', PORT: String(port), DATA_DIR: dataFolder },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  server.unref()
  process.once('exit', () => {
    server.kill('SIGKILL')
    rmSync(dataFolder, { recursive: true, force: true })
  })
  const url = `http://localhost:${port}`
  while (!(await fetch(url).catch(() => null))?.ok) {
    if (server.exitCode !== null) process.exit(1)
    await sleep(100)
  }
  return url
}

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

/** The page notes the moment itself: on a slow one the test would hear of it late. */
function markBoard() {
  new MutationObserver((_, observer) => {
    if (!document.querySelector('.board-slab')) return
    performance.mark('board')
    observer.disconnect()
  }).observe(document, { childList: true, subtree: true })
}

const readBoardMark = () =>
  performance.timeOrigin + performance.getEntriesByName('board')[0].startTime

function report(what, { start, arrivals }, time) {
  const before = arrivals.filter((arrival) => arrival.time <= time)
  const kilobytes = Math.round(before.reduce((sum, { bytes }) => sum + bytes, 0) / 1000)
  const seconds = ((time - start) / 1000).toFixed(1)
  console.log(`${what} after ${seconds} s, ${kilobytes} kB and ${before.length} requests`)
}

async function openAsNewVisitor(browser, url, { name, viewport, slowdown, network }) {
  // A page that closes while its offline worker installs can stall the next one's slow network.
  const context = await browser.newContext({ viewport, locale: 'en-US', serviceWorkers: 'block' })
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  const traffic = recordTraffic(session)
  await session.send('Network.enable')
  if (network) await session.send('Network.emulateNetworkConditions', network)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })

  await page.addInitScript(markBoard)
  await page.goto(url, { waitUntil: 'commit' })
  // It comes with the board's picture.
  await page.locator('.board-slab').waitFor()
  report(`${name}: a board to play on`, traffic, await page.evaluate(readBoardMark))
  await page.getByRole('toolbar').getByRole('button', { name: 'Analyze' }).click()
  await page.locator('.thinking .pass').first().waitFor({ timeout: 120_000 })
  report(`${name}: the engine's first line`, traffic, Date.now())
  await context.close()
}

const browser = await launchChromium()
try {
  await runNode(['scripts/build.mjs'])
  const url = await startServer()
  for (const visitor of VISITORS) await openAsNewVisitor(browser, url, visitor)
} finally {
  await browser.close()
}
