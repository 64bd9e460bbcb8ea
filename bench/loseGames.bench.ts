import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Browser, type BrowserContext, type Page, chromium } from 'playwright-core'
import { chromiumPath } from '../scripts/chromium.mjs'
import { freePort } from '../scripts/freePort.mjs'
import { START_FEN } from '../src/core/board/position'
import type { TokenReply } from '../src/services/session'
import serveApplication from '../tests/support/application'
import { play } from '../tests/support/boardTaps'
import { askServer, createAccount } from '../tests/support/createAccount'
import { playRandomGame } from '../tests/support/randomGame'

/**
 * Tries to lose games: plays in several tabs of one browser, opens links, reloads, closes and kills at
 * random, and looks again and again whether every game is there that nobody gave up. Runs for MINUTES;
 * SEED repeats the same choices.
 */

const MINUTES = Number(process.env.MINUTES ?? 10)
const SEED = Number(process.env.SEED ?? Date.now() % 100_000)
const MOST_TABS = 4
const STEPS_BETWEEN_CHECKS = 20
/** Shorter games make way without a question. */
const WORTH_KEEPING = 10
/** The browser writes its storage to the disk once a minute when there is much to write. */
const UNTIL_ON_DISK_MS = 65_000

interface Game {
  name: number
  moves: string[]
  /** The user has made a record of it, which saves itself. */
  isSaved: boolean
}

/** What a tab shows of a game, or showed when it went. */
interface Kept {
  game: Game
  count: number
}

interface Tab {
  page: Page
  shown: Kept | null
}

let state = SEED
function random(limit: number): number {
  state = (state * 1_103_515_245 + 12_345) % 2_147_483_648
  return Math.floor((state / 2_147_483_648) * limit)
}
const pick = <T>(list: readonly T[]): T => list[random(list.length)]

const games: Game[] = []
let tabs: Tab[] = []
/** Of tabs that are gone. */
let left: Kept[] = []
let lost = 0
let isOffline = false

const place = { appUrl: '', dataFolder: '' }
const stopApplication = await serveApplication({
  provide: (name, value) => void Object.assign(place, { [name]: value }),
})
const link = `${place.appUrl}/#/4k4/9/9/9/9/9/9/9/9/3K5 w`
const account = await createAccount(place)

interface RunningBrowser {
  context: BrowserContext
  /** Ends it without a word to its pages. */
  kill: () => Promise<void>
}

const profile = mkdtempSync(join(tmpdir(), 'qivora-lose-'))
let browser = await startBrowser()

async function startBrowser(): Promise<RunningBrowser> {
  const port = await freePort()
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : []
  const options = [
    '--headless',
    '--disable-gpu',
    '--no-first-run',
    '--disable-background-networking',
  ]
  const started = spawn(
    chromiumPath(),
    [
      ...options,
      ...asRoot,
      `--user-data-dir=${profile}`,
      `--remote-debugging-port=${port}`,
      '--window-size=1440,900',
      'about:blank',
    ],
    { stdio: 'ignore' },
  )
  const address = `http://127.0.0.1:${port}`
  while (!(await fetch(`${address}/json/version`).catch(() => null))?.ok) await sleep(100)
  const connection = await chromium.connectOverCDP(address)
  const [context] = connection.contexts()
  context.setDefaultTimeout(90_000)
  const greeted = JSON.stringify({ ui_settings: { tourSeen: true, drawerUsed: true } })
  await context.addInitScript(
    (entries) => {
      if (localStorage.length > 0) return
      for (const [name, value] of entries) localStorage.setItem(name, value)
    },
    [...Object.entries(account.stored), ['pikafish_settings', greeted]],
  )
  const id = await findProcess(connection)
  return {
    context,
    async kill() {
      const ended = once(started, 'exit')
      process.kill(id, 'SIGKILL')
      await ended
    },
  }
}

/** What was started may be a script, which goes without its browser. */
async function findProcess(connection: Browser): Promise<number> {
  const session = await connection.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  const found = processInfo.find(({ type }) => type === 'browser')
  if (!found) throw new Error('The browser has no process')
  return found.id
}

const say = (text: string) => console.log(`${new Date().toISOString().slice(11, 19)} ${text}`)
const nameOf = (kept: Kept | null) => (kept ? `game ${kept.game.name} (${kept.count})` : 'nothing')

/** As the list beside the board names them. */
const shownMoves = (page: Page) => page.locator('.move-list li').allInnerTexts()

/** The first moves tell the games apart. */
const texts = new Map<Game, string[]>()

/** With games that begin alike, the one that is `expected` counts, or else the one of which most is known to agree. */
async function readBoard(page: Page, expected?: Game): Promise<Kept | null> {
  // On a busy machine the list of moves comes seconds after the board.
  await page.getByRole('toolbar', { includeHidden: true }).first().waitFor({ state: 'attached' })
  await sleep(1000)
  const moves = (await shownMoves(page)).map((text) => text.replace(/^\d+\.\s*|\n.*$/gs, '').trim())
  if (moves.length === 0) return null
  let found: Game | null = null
  let agreeing = 0
  for (const [game, known] of texts) {
    const length = Math.min(known.length, moves.length)
    if (known.slice(0, length).join() !== moves.slice(0, length).join()) continue
    if (length < agreeing && game !== expected) continue
    found = game
    agreeing = length
    if (game === expected) break
  }
  if (!found) throw new Error(`Unknown game: ${moves.join(' ')}`)
  if (moves.length > (texts.get(found)?.length ?? 0)) texts.set(found, moves)
  return { game: found, count: moves.length }
}

async function ready(page: Page): Promise<void> {
  await page.locator('.board-slab').waitFor()
  await sleep(500)
}

const question = (page: Page) => page.getByRole('alertdialog')

/** Answers what the guard asks, if it does. False when the game stays. */
async function answerGuard(tab: Tab): Promise<boolean> {
  await sleep(700)
  if (!(await question(tab.page).isVisible())) {
    const isSafe = !tab.shown || tab.shown.game.isSaved || tab.shown.count < WORTH_KEEPING
    if (!isSafe) report(`no question about ${nameOf(tab.shown)}`)
    return true
  }
  const gives = random(2) === 0
  const button = question(tab.page).getByRole('button', { name: gives ? /^Don't save/ : 'Cancel' })
  await button.click()
  await question(tab.page).waitFor({ state: 'hidden' })
  say(`  ${gives ? 'gives up' : 'keeps'} ${nameOf(tab.shown)}`)
  return gives
}

function report(text: string): void {
  lost += 1
  say(`LOST: ${text}`)
}

/** Whoever gives a game up means all of it, also what an earlier tab had of it. */
function giveUp(tab: Tab): void {
  const { shown } = tab
  left = left.filter(({ game, count }) => game !== shown?.game || count > shown.count)
  tab.shown = null
}

async function openTab(url = place.appUrl): Promise<Tab> {
  const page = await browser.context.newPage()
  await page.goto(url)
  await ready(page)
  const tab: Tab = { page, shown: await readBoard(page) }
  tabs.push(tab)
  const { shown } = tab
  left = left.filter(({ game, count }) => game !== shown?.game || count > shown.count)
  return tab
}

const STEPS: Record<string, (tab: Tab) => Promise<unknown>> = {
  async play(tab) {
    if (!tab.shown) {
      const { moves } = playRandomGame(START_FEN, 30, random)
      const game = { name: games.length + 1, moves, isSaved: false }
      games.push(game)
      texts.set(game, [])
      tab.shown = { game, count: 0 }
      // A position of an address isn't where the games begin.
      await newGame(tab.page)
    } else {
      // Another tab may have gone on with the same record, and this one stands before its moves.
      await tab.page.locator('.move-list li').last().click()
      tab.shown = (await readBoard(tab.page, tab.shown.game)) ?? tab.shown
    }
    const { game, count } = tab.shown
    const moves = game.moves.slice(count, count + 1 + random(8))
    await play(tab.page, moves)
    const shown = await readBoard(tab.page, game)
    if (shown?.game !== game || shown.count !== count + moves.length) {
      say(`  the board shows ${nameOf(shown)}`)
    }
    tab.shown = shown
  },
  async save({ page, shown }) {
    if (!shown || shown.game.isSaved) return
    await page.getByRole('button', { name: 'Save / share' }).click()
    await page.getByRole('menuitem', { name: 'Save to My Games' }).click()
    const dialog = page.getByRole('dialog', { name: 'Save game' })
    await dialog.getByRole('textbox').first().fill(`Game ${shown.game.name}`)
    await dialog.getByRole('button', { name: 'Confirm' }).click()
    await dialog.waitFor({ state: 'hidden' })
    shown.game.isSaved = true
  },
  async network() {
    isOffline = !isOffline
    say(`  ${isOffline ? 'offline' : 'online'}`)
    await browser.context.setOffline(isOffline)
  },
  async begin(tab) {
    await newGame(tab.page)
    if (!(await answerGuard(tab))) return
    const before = tab.shown
    giveUp(tab)
    const undo = tab.page.getByRole('button', { name: 'Undo', exact: true })
    if (random(3) === 0 && (await undo.isVisible())) {
      await undo.click()
      tab.shown = await readBoard(tab.page, before?.game)
      // Other games offer no way back, so the button may still belong to the one before.
      const isOffered = before && !before.game.isSaved && before.count >= WORTH_KEEPING
      if (isOffered && tab.shown?.game !== before.game) report(`not undone: ${nameOf(before)}`)
    }
  },
  async link(tab) {
    await tab.page.goto(link)
    if (await answerGuard(tab)) giveUp(tab)
  },
  async linkInNewTab() {
    if (tabs.length >= MOST_TABS) return
    const tab = await openTab(link)
    if (await question(tab.page).isVisible()) {
      if (await answerGuard(tab)) giveUp(tab)
    }
  },
  async openTab() {
    if (tabs.length < MOST_TABS) await openTab()
  },
  async reload(tab) {
    const before = tab.shown
    await tab.page.reload()
    await ready(tab.page)
    tab.shown = await readBoard(tab.page, before?.game)
    if (before && (tab.shown?.game !== before.game || tab.shown.count < before.count)) {
      report(`${nameOf(before)} by a reload, which shows ${nameOf(tab.shown)}`)
    }
  },
  async close(tab) {
    if (tabs.length < 2) return
    await closePage(tab.page, random(2) === 0)
    leave(tab)
  },
  async kill() {
    isOffline = false
    await sleep(UNTIL_ON_DISK_MS)
    await browser.kill()
    for (const tab of tabs) leave(tab)
    browser = await startBrowser()
    await openTab()
  },
}

/** A page that may still say its last words goes a moment later. */
async function closePage(page: Page, runBeforeUnload = true): Promise<void> {
  const isGone = page.waitForEvent('close')
  await page.close({ runBeforeUnload })
  await isGone
}

function leave(tab: Tab): void {
  tabs = tabs.filter((other) => other !== tab)
  if (tab.shown) left.push(tab.shown)
}

const newGame = (page: Page) =>
  page.getByRole('toolbar').getByRole('button', { name: 'New', exact: true }).click()

/** Closes all tabs, and finds in new ones whatever somebody would miss. */
async function check(): Promise<void> {
  isOffline = false
  await browser.context.setOffline(false)
  for (const tab of tabs) {
    await tab.page.bringToFront()
    await closePage(tab.page)
    leave(tab)
  }
  const wanted = left.filter(({ count }) => count >= WORTH_KEEPING)
  left = []
  const missing = () =>
    wanted.filter(
      ({ game, count }) => !tabs.some(({ shown }) => shown?.game === game && shown.count >= count),
    )
  await openTab()
  for (let more = wanted.length; more > 0 && missing().length > 0; more--) await openTab()
  // What was played without a connection is sent by the tab that has it now.
  if (missing().some(({ game }) => game.isSaved)) await sleep(5000)
  const records = await readRecords()
  for (const kept of missing()) {
    if ((records.get(`Game ${kept.game.name}`) ?? 0) < kept.count) report(nameOf(kept))
  }
  say(`checked ${wanted.length} games: ${tabs.map(({ shown }) => nameOf(shown)).join(', ')}`)
  // They make room, and are no longer looked for.
  for (const tab of tabs.splice(1)) {
    await tab.page.bringToFront()
    await newGame(tab.page)
    await sleep(700)
    if (await question(tab.page).isVisible()) {
      await question(tab.page)
        .getByRole('button', { name: /^Don't save/ })
        .click()
    }
    await sleep(1500)
    await closePage(tab.page)
  }
}

/** How many moves the server has of each game. A long run outlasts the account's first access token. */
async function readRecords(): Promise<Map<string, number>> {
  const { refresh_token } = account.stored
  const renewed = await askServer<TokenReply>(place.appUrl, '/auth/refresh', { refresh_token })
  const { items } = await askServer<{ items: { title: string; move_count: number }[] }>(
    place.appUrl,
    '/game-records/list?page_size=100',
    undefined,
    renewed.access_token,
  )
  return new Map(items.map(({ title, move_count }) => [title, move_count]))
}

say(`seed ${SEED}`)
const CHOICES = (
  'play play play play play play play play play play begin begin link linkInNewTab linkInNewTab ' +
  'openTab openTab reload reload close close save save network kill'
).split(' ')
const NEEDS_NETWORK = new Set(['save', 'reload', 'openTab', 'linkInNewTab'])
const end = Date.now() + MINUTES * 60_000
try {
  await openTab()
  for (let step = 1; Date.now() < end; step++) {
    const tab = pick(tabs)
    const name = pick(CHOICES)
    if (isOffline && NEEDS_NETWORK.has(name)) continue
    say(`${name} in tab ${tabs.indexOf(tab) + 1} of ${tabs.length}: ${nameOf(tab.shown)}`)
    await tab.page.bringToFront()
    await STEPS[name](tab)
    if (step % STEPS_BETWEEN_CHECKS === 0) await check()
  }
  await check()
} finally {
  await browser.kill()
  // Its helpers still write for a moment.
  await sleep(500)
  rmSync(profile, { recursive: true, force: true })
  await stopApplication?.()
}
say(`${games.length} games, ${lost} lost`)
process.exitCode = lost > 0 ? 1 : 0
process.exit()
