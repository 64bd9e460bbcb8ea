/**
 * Measures what the analysis of a whole game takes on top of its searches: the same positions, in the
 * same order and to the same depth, first by plain searches and then by a quick run. Times vary with
 * whatever else the machine does: compare the two.
 */
import type { Page } from 'playwright-core'
import { preview } from 'vite'
import { START_FEN } from '@/core/board/position'
import { Xiangqi } from '@/core/game/xiangqi'
import { mainLineNodes } from '@/core/tree/treeWalk'
import type { useEngineStore } from '@/engine/engineStore'
import { launchChromium } from '../scripts/chromium.mjs'
import { root } from '../scripts/root.mjs'
import { runNode } from '../scripts/run.mjs'
import { securityHeaders } from '../server/headers'

type EngineStore = ReturnType<typeof useEngineStore>

/**
 * The game has one position more than moves: 81, counting the start.
 */
const MOVES = 80
const DEPTH = 12

/**
 * Reaches the engine's Pinia store through the mounted Vue app, so the board has to be on screen
 * first. The handle belongs to the loaded document: after a reload it must be fetched again.
 */
async function findEngine(page: Page) {
  await page.locator('.board-slab').waitFor()
  const store = await page.evaluateHandle((): EngineStore => {
    const app = document.querySelector('#app') ?? {}
    return Reflect.get(app, '__vue_app__').config.globalProperties.$pinia._s.get('engine')
  })
  await page.waitForFunction((engine) => engine.isEngineReady, store)
  return store
}

type EngineHandle = Awaited<ReturnType<typeof findEngine>>

/** The engine plays against itself, never looking far. */
function playGame(store: EngineHandle): Promise<string[]> {
  // The function runs in the page and can't see this module's constants, so they travel as its
  // argument.
  return store.evaluate(
    async (engines, { start, count }) => {
      const { engine } = engines
      // Else the screen would end these searches.
      engines.claim('measurement')
      const moves: string[] = []
      while (moves.length < count) {
        // Each search gets the start and all moves so far, such as "<start> moves h2e2 h9g7", so
        // the engine knows the history and not just the last position.
        const fen = [`${start} moves`, ...moves].join(' ')
        const { bestmove } = (await engine?.search({ fen, depth: 4 }).promise) ?? {}
        if (!bestmove) throw new Error('The engine is gone')
        moves.push(bestmove)
      }
      return moves
    },
    { start: START_FEN, count: MOVES },
  )
}

/**
 * Replays the moves in a fresh game and reads the FEN of each node on its main line, in the order
 * of play.
 */
function positionsOf(moves: readonly string[]): string[] {
  const game = new Xiangqi()
  for (const move of moves) game.makeMoveByString(move)
  return mainLineNodes(game.moveTree.getRoot()).map((node) => node.getFen() ?? '')
}

function searchPlainly(store: EngineHandle, positions: readonly string[]): Promise<number> {
  return store.evaluate(
    async (engines, { fens, depth }) => {
      const { engine } = engines
      // The claim is held for all searches and released afterwards, so that the analysis can have
      // the engine next.
      engines.claim('measurement')
      // Otherwise a second round would profit from what earlier searches left in the hash table.
      engine?.sendCommand('setoption name Clear Hash')
      const start = performance.now()
      for (const fen of fens) await engine?.search({ fen, depth }).promise
      engines.release('measurement')
      // The clock runs inside the page, so the way between Node and the browser isn't counted.
      return performance.now() - start
    },
    { fens: positions.toReversed(), depth: DEPTH },
  )
}

async function analyzeGame(page: Page): Promise<number> {
  await page.locator('.move-list .analysis').click()
  const dialog = page.getByRole('dialog', { name: 'Game analysis' })
  // The depth is to end each search, as in the plain ones, so no time is given.
  await dialog.getByRole('spinbutton', { name: 'Time per move (s)' }).fill('0')
  await dialog.getByRole('spinbutton', { name: 'Max depth' }).fill(String(DEPTH))
  const start = performance.now()
  await dialog.getByRole('button', { name: 'Start', exact: true }).click()
  // The dialog closing counts as the end of the run. A timeout of 0 switches off Playwright's
  // limit, which a long analysis could exceed.
  await dialog.waitFor({ state: 'hidden', timeout: 0 })
  return performance.now() - start
}

function report(name: string, time: number): void {
  // For example, 8.1 s over 81 positions are 100 ms each.
  const each = time / (MOVES + 1)
  console.log(
    `${name.padEnd(20)}${(time / 1000).toFixed(1).padStart(6)} s, ${each.toFixed(0)} ms a position`,
  )
}

const browser = await launchChromium()
await runNode(['scripts/build.mjs'])
const server = await preview({
  root,
  logLevel: 'error',
  build: { outDir: 'dist/web' },
  preview: { port: 0, headers: securityHeaders },
})
const [address] = server.resolvedUrls?.local ?? []
try {
  const context = await browser.newContext({ locale: 'en-US' })
  // Runs before the page's own scripts at every load, so the settings also hold after the reload.
  // The database is off, which leaves the answers to the engine, and one thread keeps the runs
  // comparable.
  await context.addInitScript(() =>
    localStorage.setItem(
      'pikafish_settings',
      JSON.stringify({
        engine_settings: { Threads: 1 },
        thinking_settings: {
          chessdb: { query: false, auto_move: false, disable_ply: 0, always_use_egtb: false },
        },
        ui_settings: { autoAnalyzeMode: 'quick', threadsInit: false, tourSeen: true },
      }),
    ),
  )
  const page = await context.newPage()
  await page.goto(address)
  const moves = await playGame(await findEngine(page))
  await page.goto(`${address}#/${encodeURI(`${START_FEN} moves ${moves.join('')}`)}`)
  // The address before differs only behind the "#", which doesn't load a new document. The reload
  // starts the application afresh with the game in its address, and drops the claim that playGame
  // still holds.
  await page.reload()
  const store = await findEngine(page)
  // The plain searches run before and after the analysis: the difference between the two rounds
  // shows how much the times vary by themselves.
  for (const round of [1, 2]) {
    report(`plain searches ${round}`, await searchPlainly(store, positionsOf(moves)))
    if (round === 1) report('whole game', await analyzeGame(page))
  }
} finally {
  await browser.close()
  await server.close()
}
