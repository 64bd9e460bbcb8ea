/*
 * Measures where the parts of the app lie in windows of many sizes, and whether anything is cut
 * off, covered or pushed out of sight. Positions are bounding boxes in CSS pixels, read through
 * boxOf or, for many elements at once, inside the page. Many measurements are polled, as the
 * layout may still be settling after a resize, a drag or a reload. Tests that need a certain game
 * or text size hand them to the browser context through browserWithGame before the page opens.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Xiangqi } from '../src/core/game/xiangqi'
import { openPage, picture } from './support/app'
import { currentMove, movesOf, play, tool } from './support/boardPage'
import { newAccount } from './support/newAccount'
import { newBook } from './support/newBook'
import { browserWithGame } from './support/storedGame'

const board = (page: Page) => page.locator('.chess-board')
const divider = (page: Page, name: string) => page.getByRole('separator', { name }).first()

/**
 * An element that isn't visible has no box. Throwing here spares the callers a null check and
 * makes the failure readable.
 */
async function boxOf(locator: Locator) {
  const box = await locator.boundingBox()
  if (!box) throw new Error('It has no place on the screen')
  return box
}

/**
 * Grabs the element at its centre and moves in five steps, so that the page sees a movement and
 * not one jump. A direction left out counts as 0.
 */
async function drag(page: Page, locator: Locator, by: { x?: number; y?: number }) {
  const { x, y, width, height } = await boxOf(locator)
  const [left, top] = [x + width / 2, y + height / 2]
  await page.mouse.move(left, top)
  await page.mouse.down()
  await page.mouse.move(left + (by.x ?? 0), top + (by.y ?? 0), { steps: 5 })
  await page.mouse.up()
}

/** Widths of the board, and of the columns left and right of it. */
async function columns(page: Page) {
  const [left, middle, right] = await Promise.all([
    boxOf(divider(page, 'Resize left sidebar')),
    boxOf(board(page)),
    boxOf(divider(page, 'Resize board')),
  ])
  // The outer two numbers are the x positions of the dividers, which move as the columns are
  // resized. Whole pixels let the tests compare the lists exactly.
  return [left.x, middle.width, right.x].map(Math.round)
}

test('in windows of any size everything has its place and the board most of it', async () => {
  const page = await openPage({ locale: 'vi-VN' })
  await board(page).waitFor()
  // Width and height of the window, then the width that the board has to exceed.
  for (const [width, height, leastBoard] of [
    [360, 640, 300],
    [390, 844, 360],
    [768, 1024, 640],
    [844, 390, 265],
    [844, 330, 210],
    [667, 375, 250],
    [1024, 768, 460],
    [1440, 900, 720],
    [2560, 1300, 1080],
  ] as const) {
    await page.setViewportSize({ width, height })
    const shown = page.locator('.toolbar button, .navigation-bar, .chess-board, .move-list')
    // Gives the class names of the offending elements, so a failure tells which ones they are. The
    // function runs in the page and can't see variables of the test, hence the sizes passed as an
    // argument.
    const misplaced = () =>
      shown.evaluateAll(
        (elements, [right, bottom, least]) =>
          elements
            .filter((element) => {
              const box = element.getBoundingClientRect()
              const isInside =
                box.left >= 0 && box.top >= 0 && box.right <= right && box.bottom <= bottom
              // The limit itself is not enough: at 360 × 640 a board 300 wide is reported, one 301
              // wide is not.
              return !isInside || (element.matches('.chess-board') && box.width <= least)
            })
            .map(({ className }) => className),
        [width, height, leastBoard] as const,
      )
    await expect.poll(misplaced, { message: `${width} × ${height}` }).toEqual([])
    await picture(page, 'layout')
  }
})

test.each(['phone', 'tablet'] as const)(
  'the board of a %s comes where the entry page has shown an empty one',
  async (size) => {
    // Without JavaScript the app can't start, so the empty board of the entry page stays and can
    // be measured.
    const entry = await openPage({ size, context: { javaScriptEnabled: false } })
    const empty = await boxOf(entry.locator('.start-up-board'))
    const page = await openPage({ size })
    const drawn = await boxOf(page.locator('.board-slab'))
    for (const side of ['x', 'y', 'width', 'height'] as const) {
      // Rounding of fractions is tolerated: a side that is off by 0.5 passes, one that is off by a
      // whole pixel fails.
      expect(Math.abs(empty[side] - drawn[side]), side).toBeLessThan(1)
    }
  },
)

test('what stands beside the board takes no taps from its edges', async () => {
  const page = await openPage({ size: 'phone' })
  await tool(page, 'Flip').waitFor()
  // These moves run along the outermost files, a and i, closest to what stands beside the board. A
  // tap lost to a neighbour would leave fewer than three moves in the list.
  await play(page, ['a0a1', 'i9i8', 'a1a2'])
  await expect.poll(() => movesOf(page).count()).toBe(3)
})

test('columns that were dragged keep their size, until they are reset', async () => {
  const page = await openPage()
  const untouched = await columns(page)
  await drag(page, divider(page, 'Resize board'), { x: -160 })
  await drag(page, divider(page, 'Resize left sidebar'), { x: 50 })
  await divider(page, 'Resize board').press('ArrowLeft')
  const dragged = await columns(page)
  // The left divider must follow the mouse exactly: from 280, say, to 330. The board's limit below
  // is looser, because the arrow key moves its divider by a further step.
  expect(dragged[0]).toBe((untouched[0] ?? 0) + 50)
  expect(dragged[1]).toBeLessThan((untouched[1] ?? 0) - 150)

  await page.reload()
  await board(page).waitFor()
  // All three numbers have to survive the reload, including the step made with the key.
  await expect.poll(() => columns(page)).toEqual(dragged)

  await page.getByRole('button', { name: 'Reset layout' }).click()
  await expect.poll(() => columns(page)).toEqual(untouched)
})

test('a click beside the words of a move goes there and leaves the columns as they are', async () => {
  const page = await openPage()
  await board(page).waitFor()
  await play(page, ['h2e2', 'h9g7', 'h0g2'])
  // The last move, h0g2, is N2+3 and the first, h2e2, is C2=5, so the text tells which of them is
  // current.
  await expect.poll(() => currentMove(page).textContent()).toContain('N2+3')
  const before = await columns(page)
  const row = movesOf(page).first()
  const { width, height } = await boxOf(row)
  // Four fifths along the row, which is meant to be past the words, where a click might be taken
  // by something other than the move.
  await row.click({ position: { x: 0.8 * width, y: height / 2 } })
  await expect.poll(() => currentMove(page).textContent()).toContain('C2=5')
  expect(await columns(page)).toEqual(before)
  expect((await boxOf(row)).width).toBe(width)
})

test('with the largest text the ways to import keep their words, and its buttons stay in sight', async () => {
  const context = browserWithGame(new Xiangqi(), { textScale: 1.3 })
  const page = await openPage({ size: 'phone', locale: 'vi-VN', context })
  await tool(page, 'Nhập').click()
  const cards = page.getByRole('dialog').locator('.source')
  await cards.first().waitFor()
  // Content taller than its card is cut. Such cards give their text and the others an empty list,
  // which flatMap drops, so the result names what was cut.
  const cut = await cards.evaluateAll((all) =>
    all.flatMap((card) => (card.scrollHeight > card.clientHeight ? card.textContent : [])),
  )
  expect(cut).toEqual([])

  await page.setViewportSize({ width: 844, height: 390 })
  const send = page.getByRole('dialog').getByRole('button', { name: 'Nhập', exact: true })
  // The top of the button has to leave at least 40 of the 390 pixels below it.
  await expect.poll(async () => (await boxOf(send)).y).toBeLessThan(350)
})

test('on a small phone the labels of a slider and the numbers of pages have room', async () => {
  const viewport = { width: 360, height: 640 }
  const context = { ...browserWithGame(new Xiangqi(), { textScale: 1.3 }), viewport }
  const page = await openPage({ locale: 'vi-VN', context })
  // The first two labels stand closest where there are four.
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'hardwareConcurrency', { value: 4 })
  })
  // The question mark makes this a new address rather than a change of fragment, so the document
  // loads again and the init script takes effect.
  await page.goto('/?#/settings/analysis')
  await page.getByText('Cân bằng', { exact: true }).waitFor()
  // Lists the left and right edge of each label in turn. Labels from 10 to 60 and from 55 to 90
  // give 10, 60, 55, 90, which is not in ascending order and so reveals the overlap.
  const edges = await page.locator('.tier-slider .label').evaluateAll((labels) =>
    labels.flatMap((label) => {
      const { left, right } = label.getBoundingClientRect()
      return [left, right]
    }),
  )
  expect(edges).toEqual(edges.toSorted((one, other) => one - other))

  const account = await newAccount()
  // Enough games for the list to offer a button for page 8, and so a long row of numbers.
  await newBook(account, 141)
  const list = await openPage({
    path: '/#/records/all',
    context: { ...account.browser, viewport },
  })
  await list.getByRole('button', { name: '8', exact: true }).waitFor()
  // A wider document would mean that something sticks out and the page scrolls sideways.
  expect(await list.evaluate(() => document.documentElement.scrollWidth)).toBe(360)
})

test('the current move stays in sight where the list has room for no more than one', async () => {
  const game = new Xiangqi()
  const moves = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'i0h0', 'b9c7', 'c3c4', 'g6g5']
  for (const move of moves) game.makeMoveByString(move)
  const viewport = { width: 568, height: 270 }
  const context = { ...browserWithGame(game, { textScale: 1.3 }), viewport }
  const page = await openPage({ size: 'phone', context })
  await currentMove(page).waitFor()
  for (const key of ['ArrowUp', 'ArrowRight', 'ArrowRight']) await page.keyboard.press(key)
  // The list comes to rest a moment after the move.
  await page.waitForTimeout(1000)
  const [row, list] = [await boxOf(currentMove(page)), await boxOf(page.locator('.rows'))]
  // Makes sure the list really is lower than a single row, the case this test is about. A row
  // can't fit then, so its top is what has to line up with the list's.
  expect(list.height).toBeLessThan(row.height)
  expect(Math.abs(row.y - list.y)).toBeLessThan(10)
})

test('on a phone held sideways nothing lies under the camera, and a skin can be chosen', async () => {
  const page = await openPage()
  await page.setViewportSize({ width: 932, height: 430 })
  const camera = 59
  const insets = { left: camera, leftMax: camera, right: camera, rightMax: camera }
  const devTools = await page.context().newCDPSession(page)
  // Sent over the DevTools protocol, which needs a Chromium browser. With 59 pixels taken on
  // either side, the clear part of the 932 runs from 59 to 873.
  await devTools.send('Emulation.setSafeAreaInsetsOverride', { insets })
  const isClear = async (locator: Locator) => {
    const { x, y, width, height } = await boxOf(locator)
    return x >= camera && x + width <= 932 - camera && y >= 0 && y + height <= 430
  }
  const shown = [board(page), tool(page, 'Menu'), tool(page, 'Edit'), page.locator('.move-list')]
  for (const part of shown) await expect.poll(() => isClear(part)).toBe(true)
  await tool(page, 'Menu').click()
  const settings = page.getByRole('button', { name: 'Settings', exact: true })
  await expect.poll(() => isClear(settings)).toBe(true)

  await page.goto('/#/settings/board')
  await page.getByRole('button', { name: /^Board skin/ }).click()
  for (const name of ['Close', 'Use']) {
    const button = page.getByRole('dialog').getByRole('button', { name, exact: true })
    await expect.poll(() => isClear(button), { message: name }).toBe(true)
  }
})

test('the login page shows the way back in low windows, too', async () => {
  const page = await openPage({ path: '/auth/#/login' })
  const sizes = [
    { width: 844, height: 390 },
    { width: 568, height: 320 },
    // Above the keyboard.
    { width: 390, height: 460 },
  ]
  for (const size of sizes) {
    await page.setViewportSize(size)
    // A negative y would put the button's top above the window's upper edge.
    const { y } = await boxOf(page.getByRole('button', { name: 'Back', exact: true }))
    expect(y, `${size.width} wide`).toBeGreaterThanOrEqual(0)
  }
})
