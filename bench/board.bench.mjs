/**
 * Measures the work that a moving board makes for each frame, in a browser slowed down to a cheap
 * phone. It has no graphics chip, so the whole includes painting that a phone's chip takes over. Times
 * vary with whatever else the machine does: the best of some rounds counts.
 */
import { createServer } from 'vite'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'

const SLOWDOWN = 6
const ROUNDS = 5
const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

/** A cannon goes to the middle and back, each time after so many milliseconds. */
const SCENES = [
  { name: 'one move after the other', moves: 4, pause: 300 },
  { name: 'arrow key held down', moves: 30, pause: 33 },
]

/** Runs in the page. Answers the number of frames that the board drew. */
async function play({ moves, pause }) {
  const board = window.__board
  const wait = (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds))
  let frames = 0
  const count = () => {
    frames += 1
    if (board.isAnimating()) requestAnimationFrame(count)
  }
  for (let move = 0; move < moves; move++) {
    const [from, to] = move % 2 ? [4, 7] : [7, 4]
    const isStill = !board.isAnimating()
    board.makeMove([
      [from, 7],
      [to, 7],
    ])
    if (isStill) requestAnimationFrame(count)
    await wait(pause)
  }
  while (board.isAnimating()) await wait(10)
  return frames
}

async function measure(page, session, scene) {
  const busy = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    const secondsOf = (name) => metrics.find((metric) => metric.name === name).value
    return [secondsOf('ScriptDuration'), secondsOf('TaskDuration')]
  }
  const before = await busy()
  const frames = await page.evaluate(play, scene)
  const after = await busy()
  return after.map((seconds, i) => ((seconds - before[i]) * 1000) / frames)
}

const browser = await launchChromium()
const server = await createServer({ root, logLevel: 'error', server: { port: 0, hmr: false } })
await server.listen()
try {
  const page = await browser.newPage({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 3,
  })
  await page.goto(`${server.resolvedUrls.local[0]}#/boardtest`)
  await page.waitForFunction(() => window.__ready)
  await page.evaluate((fen) => window.__board.setFen(fen), START)
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })

  for (const scene of SCENES) {
    const rounds = []
    for (let round = 0; round < ROUNDS; round++) rounds.push(await measure(page, session, scene))
    const [script, whole] = [0, 1].map((i) => Math.min(...rounds.map((round) => round[i])))
    console.log(
      `${scene.name.padEnd(28)}${script.toFixed(1).padStart(6)} ms of script, ${whole.toFixed(1)} ms in all for a frame`,
    )
  }
} finally {
  await browser.close()
  await server.close()
}
