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
import { chromium } from 'playwright-core'
import { chromiumPath } from '../scripts/chromium.mjs'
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

async function startServer() {
  const dataFolder = mkdtempSync(join(tmpdir(), 'qivora-bench-'))
  const port = await freePort()
  const server = spawn(process.execPath, [join(root, 'dist/server/main.js')], {
    env: { ...process.env, NODE_ENV: 'production', PORT: String(port), DATA_DIR: dataFolder },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  const url = `http://localhost:${port}`
  while (!(await fetch(url).catch(() => null))?.ok) await sleep(100)
  const stop = () => {
    server.kill()
    rmSync(dataFolder, { recursive: true, force: true })
  }
  return { url, stop }
}

async function openAsNewVisitor(browser, url, { name, viewport, slowdown, network }) {
  // A page that closes while its offline worker installs can stall the next one's slow network.
  const context = await browser.newContext({ viewport, locale: 'en-US', serviceWorkers: 'block' })
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  let bytes = 0
  session.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength))
  await session.send('Network.enable')
  if (network) await session.send('Network.emulateNetworkConditions', network)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })

  const start = performance.now()
  const since = () => `${((performance.now() - start) / 1000).toFixed(1)} s`
  await page.goto(url)
  // It comes with the board's picture.
  await page.locator('.board-slab').waitFor()
  console.log(`${name}: a board to play on after ${since()} and ${Math.round(bytes / 1000)} kB`)
  await page.getByRole('toolbar').getByRole('button', { name: 'Analyze' }).click()
  await page.locator('.thinking .pass').first().waitFor({ timeout: 120_000 })
  console.log(
    `${name}: the engine's first line after ${since()} and ${Math.round(bytes / 1000)} kB`,
  )
  await context.close()
}

await runNode(['scripts/build.mjs'])
const { url, stop } = await startServer()
const browser = await chromium.launch({ executablePath: chromiumPath() })
try {
  for (const visitor of VISITORS) await openAsNewVisitor(browser, url, visitor)
} finally {
  await browser.close()
  stop()
}
