/*
 * Tests the engine page that an assistant app embeds, with the test standing in for the app.
 * openEngine stores settings and installs a ChessLocal object before the page's own scripts run;
 * the page reports through it, and the calls pile up in window.told. Searches go the other way
 * through localChess, each with a token that comes back with its lines and its move. Since nothing
 * is cleared from told, tests compare whole lists or take the last entry.
 */
import { readFileSync } from 'node:fs'
import { type Server, createServer } from 'node:http'
import { join } from 'node:path'
import { getMimeType } from 'hono/utils/mime'
import type { Page } from 'playwright-core'
import { afterEach, expect, it } from 'vitest'
import { root } from '../scripts/root.mjs'
import { openPage } from './support/app'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'
/** Red's king has no way out. */
const STALEMATE = '4k4/9/9/9/9/9/9/3r1r3/9/4K4 w'
const MOVE = /^[a-i]\d[a-i]\d$/

/**
 * Every entry is the argument list of one call, in the order the calls came.
 */
interface Told {
  ready: [build: string][]
  info: [token: number, line: string][]
  move: [token: number, bestmove: string][]
  state: [message: string][]
}

let copy: Server | undefined
afterEach(() => copy?.close())

/** Opens the engine's page and plays the assistant's part. */
async function openEngine(settings: object, origin = ''): Promise<Page> {
  // A blank page comes first because an init script takes effect from the next navigation on.
  const page = await openPage({ path: 'about:blank', context: { serviceWorkers: 'block' } })
  await page.addInitScript((stored) => {
    // Blank pages have no storage of their own, and touching localStorage there would throw.
    if (location.protocol === 'about:') return
    localStorage.setItem('pikafish_settings', stored)
    const told: Told = { ready: [], info: [], move: [], state: [] }
    const keep =
      <Call extends keyof Told>(call: Call) =>
      (...args: Told[Call][number]) =>
        (told[call] as Told[Call][number][]).push(args)
    const [ready, info, move, state] = [keep('ready'), keep('info'), keep('move'), keep('state')]
    Object.assign(window, { told, ChessLocal: { ready, info, move, state } })
  }, JSON.stringify(settings))
  await page.goto(`${origin}/assistant-engine.html`)
  return page
}

const told = (page: Page) => page.evaluate<Told>('told')
/**
 * JSON.stringify turns the position into a quoted literal, so it can stand inside the evaluated
 * source.
 */
const search = (page: Page, fen: string, token: number) =>
  page.evaluate(`localChess.search(${JSON.stringify(fen)}, ${token})`)

it('answers the newest search with its lines and its move, in the stored limits', async () => {
  const page = await openEngine({
    engine_settings: { Threads: 2, MultiPV: 2 },
    thinking_settings: { movetime: 600, depth: 8 },
  })
  await expect.poll(async () => (await told(page)).ready).toEqual([['multi_simd']])

  await search(page, START, 7)
  // Follows the first search without waiting for its answer. The check below allows one move in
  // all, so search 7 must stay silent, and token 0 must work although it is falsy.
  await search(page, `${START} moves h2e2`, 0)
  await expect.poll(async () => (await told(page)).move).toEqual([[0, expect.stringMatching(MOVE)]])
  const lines = (await told(page)).info.filter(([token]) => token === 0).map(([, line]) => line)
  expect(lines.findLast((line) => line.includes('multipv 2'))).toContain('info depth 8')

  // The search has already answered, so this stops an idle engine, which must still take the next
  // search.
  await page.evaluate('localChess.stop()')
  await search(page, STALEMATE, 8)
  await expect.poll(async () => (await told(page)).move.at(-1)).toEqual([8, '(none)'])
})

it('replaces an engine that died, and searches on with one thread', async () => {
  const page = await openEngine({ thinking_settings: { movetime: 0.1 } })
  await expect.poll(async () => (await told(page)).ready).toHaveLength(1)
  await page.evaluate(`localChess.search(${JSON.stringify(START)}, 1)`)
  await page.workers()[0]?.evaluate(() => {
    // Thrown from a timer, the error is uncaught inside the worker. Thrown directly, it would just
    // reject this evaluate call and leave the engine alive.
    setTimeout(() => {
      throw new Error('out of memory')
    })
  })
  await expect.poll(async () => (await told(page)).state).toEqual([['本地引擎正在自动重新启动']])
  await expect.poll(async () => (await told(page)).ready.at(-1)).toEqual(['single_simd'])
  await search(page, START, 2)
  // The list has no entry for token 1: the search that was under way when the engine died is not
  // answered later.
  await expect.poll(async () => (await told(page)).move).toEqual([[2, expect.stringMatching(MOVE)]])
})

it('works from a copy of the site without its server, with the defaults of the assistant', async () => {
  const page = await openEngine({ thinking_settings: { movetime: 0.1 } }, await serveCopy())
  // The copy's server sends no cross-origin isolation headers, which browsers require before
  // threads may share memory, so the single-threaded build is expected.
  await expect.poll(async () => (await told(page)).ready).toEqual([['single_simd']])
  await search(page, START, 1)
  await expect.poll(async () => (await told(page)).move).toEqual([[1, expect.stringMatching(MOVE)]])
  // The page writes the settings back with defaults filled in, and the stored movetime must
  // survive that.
  expect(await page.evaluate(() => JSON.parse(localStorage.pikafish_settings))).toMatchObject({
    thinking_settings: { movetime: 0.1, chessdb: { query: false }, book: { auto_move: 'off' } },
  })
})

/** The built files as they are, as an app serves them from its own package. */
async function serveCopy(): Promise<string> {
  copy = createServer(({ url = '' }, reply) => {
    // Drops the query, so that only the path is looked up on disk.
    const path = new URL(url, 'http://localhost').pathname
    try {
      const file = readFileSync(join(root, 'dist/web', path))
      reply.setHeader('Content-Type', getMimeType(path) ?? 'application/octet-stream')
      reply.end(
        path.endsWith('.html')
          ? file.toString().replace('<head>', '<head><script src="/offline-bootstrap.js"></script>')
          : file,
      )
    } catch {
      // Any failed read, such as a missing file or a folder, ends as a 404 instead of bringing the
      // server down.
      reply.writeHead(404).end()
    }
  })
  const server = copy
  // Port 0 lets the system pick a free port, which is known once listening has begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = server.address()
  if (address === null || typeof address === 'string') throw new Error('The copy has no port.')
  return `http://127.0.0.1:${address.port}`
}
