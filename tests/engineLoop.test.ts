import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { GREETED, holdTime, openPage, type PageOptions, picture } from './support/app'
import { play, tool } from './support/boardPage'

/** Neither side can win, so that the engine plays on for as long as it is let. */
const ENDLESS = '4k4/4a4/3a5/9/9/9/9/4B4/4A4/4K4 w'
/** The moves in which both kings walk to and fro. */
const SHUFFLE = ['e0d0', 'e9d9', 'd0e0', 'd9e9']

interface GameOptions extends PageOptions {
  fen?: string
  /** Seconds that the engine has for a move. */
  movetime?: number
}

/** The analysis screen, with an engine that asks no database, and all that is said to the engine. */
async function openGame({ fen = '', movetime = 0.2, ...options }: GameOptions = {}) {
  const page = await openPage({ ...options, path: 'about:blank' })
  const chessdb = { query: false, auto_move: false, disable_ply: 10, always_use_egtb: true }
  await page.addInitScript(
    (settings) => localStorage.setItem('pikafish_settings', JSON.stringify(settings)),
    { thinking_settings: { movetime, depth: 30, chessdb }, ui_settings: GREETED },
  )
  // The page's own time, which a test can hold or let pass.
  await page.clock.install()
  const talk: string[] = []
  page.on('console', (message) => talk.push(message.text()))
  // The engine starts once the board has its pictures and takes moves.
  const started = page.waitForEvent('console', (message) => message.text() === ' < uci')
  await page.goto(`/#/${encodeURI(fen)}`)
  await started
  return {
    page,
    press: (name: string) => tool(page, name).click(),
    /** Positions by their last move, and the commands around them. */
    heard: () => talk.flatMap(readTalk),
    /** Time enough for the screen to ask for another search, if it wants one. */
    letTimePass: () => page.clock.runFor(1000),
  }
}

function readTalk(line: string): string[] {
  const [, command] = / < (.*)/.exec(line) ?? []
  if (!command) return []
  if (command.startsWith('position')) return [command.split(' ').at(-1) ?? '']
  return /^(?:go|stop)/.test(command) ? [command] : []
}

/** The game as it is kept on the device. Every position must have been left by one move only. */
async function movesOf(page: Page): Promise<string[]> {
  const text = await page.evaluate(() => {
    window.dispatchEvent(new Event('pagehide'))
    return localStorage.getItem('QIVORA_MOVE_TREE')
  })
  const moves: string[] = []
  if (!text) return moves
  let node = MoveTreeNode.deserialize(JSON.parse(text).moveTree)
  for (; node.next.length > 0; node = node.next[0]) {
    expect(node.next).toHaveLength(1)
    moves.push(node.next[0].move)
  }
  return moves
}

const moveCount = async (page: Page) => (await movesOf(page)).length

test.each([
  ['Red', []],
  ['Black', ['h2e2']],
])('the engine plays %s, finds another move, and moves for the user', async (side, opening) => {
  const { page, press, heard, letTimePass } = await openGame()
  await play(page, opening)
  await press(`AI as ${side}`)
  const replied = opening.length + 1
  await expect.poll(() => moveCount(page)).toBe(replied)

  const [reply] = (await movesOf(page)).slice(-1)
  await press('Other move')
  await expect.poll(async () => (await movesOf(page)).at(-1)).not.toBe(reply)
  await expect.poll(() => moveCount(page)).toBe(replied)

  await press('Move now')
  await expect.poll(() => moveCount(page)).toBe(replied + 2)
  await letTimePass()
  // Each of these searches has led to a move, and a fifth would lead to one more.
  expect(heard().filter((command) => command.startsWith('go'))).toHaveLength(4)
})

test('a tool that needs the engine says so while that is off', async () => {
  const { page } = await openGame()
  await page.getByRole('button', { name: 'Move now' }).press('Enter')
  await page.getByText('Turn on “Analyze” first').waitFor()
})

test('the engine plays fifty moves against itself', async () => {
  const { page, press } = await openGame({ fen: ENDLESS, movetime: 0.02 })
  await press('AI as Red')
  await press('AI as Black')
  await expect.poll(() => moveCount(page), { timeout: 40_000 }).toBeGreaterThan(50)
  await press('AI as Red')
  await press('AI as Black')
  await picture(page, 'engine-against-itself')
})

test('a key held down through a long game leaves the engine to the last position', async () => {
  const moves = Array.from({ length: 100 }, (_, index) => SHUFFLE[index % 4])
  const { page, press, heard } = await openGame({ fen: `${ENDLESS} moves ${moves.join('')}` })
  await press('Analyze')
  await expect.poll(heard).toContain('go')
  // However long the machine takes, the page sees one step follow the other at once.
  await holdTime(page)
  for (let step = 0; step < 81; step += 1) await page.keyboard.down('ArrowLeft')
  await page.keyboard.up('ArrowLeft')
  await page.clock.resume()
  await expect.poll(() => heard().slice(-2)).toEqual([moves[18], 'go'])
  expect(heard().length).toBeLessThan(10)
  await page.locator('.thinking .pass:not(.elsewhere)').first().waitFor()
})

test('an analysis follows the settings, and rests while its screen is hidden', async () => {
  const { page, press, heard, letTimePass } = await openGame()
  const search = ['w', 'go']
  await press('Analyze')
  await expect.poll(heard).toEqual(search)
  await page.evaluate(() => {
    const root = document.querySelector('#app') ?? {}
    const { $pinia } = Reflect.get(root, '__vue_app__').config.globalProperties
    const settings = $pinia._s.get('settings')
    settings.engineSettings.MultiPV = 3
    settings.markChanged()
  })
  await expect.poll(() => page.locator('.thinking .newest .line').count()).toBe(3)
  const untilHidden = [...search, 'stop', ...search, 'stop']

  await page.evaluate(() => (location.hash = '#/settings'))
  await page.getByRole('heading', { name: 'Settings' }).waitFor()
  await letTimePass()
  expect(heard()).toEqual(untilHidden)
  await page.goBack()
  await expect.poll(heard).toEqual([...untilHidden, ...search])
})

test('a position that the engine cannot take is refused with a reason', async () => {
  const { page, press, heard, letTimePass } = await openGame({ fen: '3k5/9/9/9/B8/9/9/9/9/4K4 w' })
  await press('Analyze')
  for (const place of ['.van-toast', '.thinking']) {
    await page.locator(place).getByText('The engine cannot handle this position').waitFor()
  }
  await picture(page, 'position-refused')
  await letTimePass()
  expect(heard()).toEqual([])
})

test('an analysis goes on after the engine died without a word', async () => {
  const { page, press, heard } = await openGame()
  await press('Analyze')
  await expect.poll(heard).toContain('go')
  await press('Analyze')
  await page.evaluate(() => {
    const root = document.querySelector('#app') ?? {}
    const { $pinia } = Reflect.get(root, '__vue_app__').config.globalProperties
    $pinia._s.get('engine').engine.Engine.terminate()
  })
  await play(page, ['h2e2'])
  await press('Analyze')
  await expect.poll(() => heard().slice(-2)).toEqual(['h2e2', 'go'])
  // The screen gives a silent engine half a minute before it takes another.
  await page.clock.runFor(31_000)
  await page.locator('.thinking .pass:not(.elsewhere)').first().waitFor()
})
