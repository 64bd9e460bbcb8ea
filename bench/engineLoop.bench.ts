/**
 * Measures the analysis screen while the engine works: how evenly it draws under an arrow key that is
 * held down, and what a long game of the engine against itself costs. Times vary with whatever else
 * the machine does: compare the first with the line that has no engine, the second within itself.
 */
import type { Browser, Page } from 'playwright-core'
import { preview } from 'vite'
import { START_FEN } from '@/core/board/position'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'
import { runNode } from '../scripts/run.mjs'
import { securityHeaders } from '../server/headers'

const GAME = Array.from({ length: 50 }, () => 'h0g2h9g7g2h0g7h9').join('')
const STEPS = 150
/** Between two presses of a key that is held down. */
const REPEAT_MS = 33
/** As slow as a cheap phone. */
const SLOWDOWN = 4
const FRAMES = 'disabled-by-default-devtools.timeline.frame'

/** Neither side can win. */
const ENDLESS = '4k4/4a4/3a5/9/9/9/9/4B4/4A4/4K4 w'
const SAMPLES = 5
const MOVES_A_SAMPLE = 300

/** As fast as the engine can, without a database that answers in its place. */
const SETTINGS = {
  thinking_settings: {
    movetime: 0.05,
    depth: 1,
    chessdb: { query: false, auto_move: false, disable_ply: 0, always_use_egtb: false },
  },
  ui_settings: { tourSeen: true },
}

async function openGame(browser: Browser, path: string): Promise<Page> {
  const context = await browser.newContext({
    locale: 'en-US',
    viewport: { width: 390, height: 844 },
  })
  const page = await context.newPage()
  await page.addInitScript(
    (settings) => localStorage.setItem('pikafish_settings', JSON.stringify(settings)),
    SETTINGS,
  )
  const started = page.waitForEvent('console', (message) => message.text() === ' < uci')
  await page.goto(address + path)
  await started
  return page
}

const press = (page: Page, name: string) =>
  page.getByRole('toolbar').getByRole('button', { name }).click()

async function measureFrames(browser: Browser, name: string, build: string | null): Promise<void> {
  const query = build ? `?wasmType=${build}` : ''
  const page = await openGame(browser, `/${query}#/${encodeURI(`${START_FEN} moves ${GAME}`)}`)
  if (build) await press(page, 'Analyze')
  await page.waitForTimeout(1000)
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })

  await browser.startTracing(page, { categories: [FRAMES] })
  for (let step = 0; step < STEPS; step++) {
    await Promise.all([page.keyboard.down('ArrowLeft'), page.waitForTimeout(REPEAT_MS)])
  }
  await page.keyboard.up('ArrowLeft')
  const gaps = readFrameGaps((await browser.stopTracing()).toString())
  const [usual, slow, slowest] = [0.5, 0.95, 1].map((part) => {
    const gap = gaps[Math.floor((gaps.length - 1) * part)]
    return `${gap.toFixed(0).padStart(4)} ms`
  })
  console.log(`${name.padEnd(34)}${usual} between frames, 5 % over ${slow}, at most ${slowest}`)
  await page.context().close()
}

/** Milliseconds between frames that were drawn, shortest first. */
function readFrameGaps(trace: string): number[] {
  const { traceEvents }: { traceEvents: { name: string; ts: number }[] } = JSON.parse(trace)
  const drawn = traceEvents.filter(({ name }) => name === 'DrawFrame').map(({ ts }) => ts / 1000)
  const sorted = drawn.toSorted((a, b) => a - b)
  return sorted
    .slice(1)
    .map((time, index) => time - sorted[index])
    .toSorted((a, b) => a - b)
}

async function measureLongGame(browser: Browser): Promise<void> {
  const page = await openGame(browser, `/#/${encodeURI(ENDLESS)}`)
  const session = await page.context().newCDPSession(page)
  await press(page, 'AI as Red')
  await press(page, 'AI as Black')
  for (let sample = 1; sample <= SAMPLES; sample++) {
    const start = performance.now()
    for (let move = 0; move < MOVES_A_SAMPLE; move++) {
      await page.waitForEvent('console', (message) => message.text().startsWith(' > bestmove'))
    }
    const time = (performance.now() - start) / MOVES_A_SAMPLE
    await session.send('HeapProfiler.collectGarbage')
    const { usedSize } = await session.send('Runtime.getHeapUsage')
    console.log(
      `${`after ${sample * MOVES_A_SAMPLE} moves`.padEnd(34)}${time.toFixed(0).padStart(4)} ms a move, ${(usedSize / 1e6).toFixed(1)} MB`,
    )
  }
}

const browser = await launchChromium()
await runNode(['scripts/build.mjs'])
const server = await preview({
  root,
  logLevel: 'error',
  build: { outDir: 'dist/web' },
  preview: { port: 0, headers: securityHeaders },
})
const [address] = server.resolvedUrls?.local.map((url) => url.replace(/\/$/, '')) ?? []
try {
  await measureFrames(browser, 'key held, no engine', null)
  await measureFrames(browser, 'key held, engine with threads', 'multi_simd')
  await measureFrames(browser, 'key held, engine without threads', 'single_simd')
  await measureLongGame(browser)
} finally {
  await browser.close()
  await server.close()
}
