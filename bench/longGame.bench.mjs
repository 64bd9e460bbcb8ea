/**
 * Measures a game of a thousand moves on the analysis screen, in a browser slowed down to a small
 * laptop: how much work each step is while an arrow key is held down. Painting is part of the whole,
 * which a graphics chip would take over. Times vary with whatever else the machine does.
 */
import { createServer } from 'vite'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'
import { Xiangqi } from '../src/core/game/xiangqi'

const SLOWDOWN = 2
const STEPS = 100
const KEY_REPEAT_MS = 33
/** Horses and rooks that go out and come home. */
const WANDERING = ['b0c2', 'b9c7', 'c2b0', 'c7b9', 'a0a1', 'a9a8', 'a1a0', 'a8a9']

const game = new Xiangqi()
for (let move = 0; move < 1000; move++) {
  game.makeMoveByString(WANDERING[move % WANDERING.length])
}
game.gotoStart()

const browser = await launchChromium()
const server = await createServer({ root, logLevel: 'silent', server: { port: 0, hmr: false } })
await server.listen()
try {
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } })
  await page.addInitScript(
    ([tree, ptr]) => {
      localStorage.setItem('QIVORA_MOVE_TREE', tree)
      localStorage.setItem('QIVORA_MOVE_TREE_PTR', ptr)
      localStorage.setItem('pikafish_settings', '{"ui_settings":{"tourSeen":true}}')
    },
    [game.serializeMoveTree(), game.serializeMoveTreePtr()],
  )
  await page.goto(server.resolvedUrls.local[0])
  await page.locator('.move-list li').first().waitFor()
  await page.waitForTimeout(3000)

  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const busy = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return ['ScriptDuration', 'LayoutDuration', 'TaskDuration'].map(
      (name) => metrics.find((metric) => metric.name === name).value,
    )
  }

  const before = await busy()
  for (let step = 0; step < STEPS; step++) {
    await page.keyboard.down('ArrowRight')
    await page.waitForTimeout(KEY_REPEAT_MS)
  }
  const after = await busy()
  const [script, layout, whole] = after.map((seconds, i) =>
    (((seconds - before[i]) * 1000) / STEPS).toFixed(1),
  )
  console.log(`A step: ${script} ms of script, ${layout} ms of layout, ${whole} ms in all`)
} finally {
  await browser.close()
  await server.close()
}
