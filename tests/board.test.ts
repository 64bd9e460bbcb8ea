/*
 * Tests the board component on its own test page, with mouse and finger, in all four orientations
 * and while it is hidden. The page exposes the component as window.__board: show and give change
 * its position and props, listen records its events, and placeOf, trayPlace and paintedCentre turn
 * squares, tray slots and painted pixels into places to press. Almost every step ends in settle,
 * because a press or a reading during an animation would meet a half-finished state. The test host
 * records a move without carrying it out, whereas pieces set up in edit mode do change the board.
 */
import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import type { Point } from '../src/core/types'
import { holdTime, openPage, type PageOptions, picture } from './support/app'
import { fingerOn, type Spot } from './support/fingerOn'

/** A red rook that can take a pawn. */
const ROOK_AND_PAWN = '3k5/9/9/9/9/p8/9/9/R8/4K4 w'
/**
 * Points are column and row, both from 0 and counted from the top left of the position text: "R8"
 * is its ninth row, hence [0, 8].
 */
const ROOK: Point = [0, 8]
const PAWN: Point = [0, 5]

const VIEWS = [false, true].flatMap((flipBoard) =>
  [false, true].map((flipHorizontal) => ({ flipBoard, flipHorizontal })),
)

interface BoardOptions extends PageOptions {
  query?: string
  fen?: string
}

async function openBoard({ query = '', fen = ROOK_AND_PAWN, ...options }: BoardOptions = {}) {
  const page = await openPage({ ...options, path: `/#/boardtest?${query}` })
  // The board handle must exist before show, whose optional call would otherwise do nothing
  // without any error.
  await page.waitForFunction(() => window.__ready)
  await show(page, fen)
  return page
}

async function show(page: Page, fen: string) {
  await page.evaluate((text) => window.__board?.setFen(text), fen)
  await settle(page)
}

/** Until nothing on the board moves any more. */
async function settle(page: Page) {
  // The comparison with false matters: while there is no board the answer is undefined, and the
  // wait goes on.
  await page.waitForFunction(() => window.__board?.isAnimating() === false)
}

/** The test page hands its board the same things for good, so they are changed on the board itself. */
async function give(page: Page, props: Record<string, unknown>) {
  await page.evaluate((changed) => {
    Object.assign(window.__board?.$.props ?? {}, changed)
  }, props)
  await settle(page)
}

/** Collects what the board tells its host; each call answers what is new. */
async function listen(page: Page, handler: string): Promise<() => Promise<unknown[]>> {
  const heard: unknown[] = []
  // A name can be exposed once per page, so a second listen on the same page would fail.
  await page.exposeFunction('hear', (told: unknown) => heard.push(told))
  await page.evaluate((name) => {
    const hear: unknown = Reflect.get(window, 'hear')
    // Passes all arguments on as one array, so a move from ROOK to PAWN is recorded as the single
    // entry [ROOK, PAWN].
    const tell = (...told: unknown[]) => typeof hear === 'function' && hear(told)
    // Vue looks up event listeners in the vnode's props, not in the declared props that give
    // changes.
    Object.assign(window.__board?.$.vnode.props ?? {}, { [name]: tell })
  }, handler)
  return async () => {
    await settle(page)
    // splice(0) hands over the entries and empties the list, so each check sees just what came
    // since the one before.
    return heard.splice(0)
  }
}

const placeOf = (page: Page, square: Point): Promise<Spot> =>
  page.evaluate((asked) => {
    const rect = window.__board?.squareClientRect(asked)
    if (!rect) throw new Error('The board is not shown')
    const { left, top, width, height } = rect
    // Whole pixels let the menu tests compare the reported clientX and clientY exactly.
    return { x: Math.round(left + width / 2), y: Math.round(top + height / 2) }
  }, square)

/** A slot of the tray under the 500 × 550 board. */
const trayPlace = (page: Page, column: number, row: number): Promise<Spot> =>
  page.evaluate(
    ([x, y]) => {
      const frame = document.querySelector('.chess-board')?.getBoundingClientRect()
      if (!frame) throw new Error('The board is not shown')
      // The slot is given in units of a board 500 wide. Column 5, row 0 is x = 8 + 52.57 × 5.5 ≈
      // 297 and y = 583; on a board shown 250 wide the scale is 0.5, so it lies about 149 right of
      // and 292 below the board's corner.
      const scale = frame.width / 500
      return { x: frame.left + x * scale, y: frame.top + y * scale }
    },
    [8 + (368 / 7) * (column + 0.5), 583 + 58 * row],
  )

/** Middle of the one piece that is painted, on the 500 × 550 board and on the page. */
const paintedCentre = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('.chess-board .pieces')
    const pixels = canvas?.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height)
    if (!canvas || !pixels) throw new Error('The board is not shown')
    const ends = { left: Infinity, right: 0, top: Infinity, bottom: 0 }
    for (let i = 0; i < pixels.width * pixels.height; i++) {
      // The fourth byte of a pixel is its alpha. Soft edges and faint shading stay below 250 and
      // are left out, so they cannot pull the centre aside.
      if (pixels.data[i * 4 + 3] < 250) continue
      const [x, y] = [i % pixels.width, Math.floor(i / pixels.width)]
      ends.left = Math.min(ends.left, x)
      // The right end is exclusive: pixels 10 to 19 give 10 and 20, and so the centre 15.
      ends.right = Math.max(ends.right, x + 1)
      ends.top = Math.min(ends.top, y)
      // Rows are scanned from top to bottom, so the latest painted row is the lowest and needs no
      // Math.max.
      ends.bottom = y + 1
    }
    // Canvas pixels can be denser than page pixels, so two scales are needed. On a canvas of 1000
    // pixels shown 250 wide, pixel 500 is board place 250 and lies 125 from the left edge of the
    // page's canvas.
    const scale = canvas.width / 500
    const x = (ends.left + ends.right) / 2 / scale
    const y = (ends.top + ends.bottom) / 2 / scale
    const { left, top, width } = canvas.getBoundingClientRect()
    return { x, y, pageX: left + (x * width) / 500, pageY: top + (y * width) / 500 }
  })

/**
 * Offers the same down, move and up as fingerOn, so drag can use either.
 */
const mouseOn = ({ mouse }: Page) => ({
  async down({ x, y }: Spot) {
    await mouse.move(x, y)
    await mouse.down()
  },
  move: ({ x, y }: Spot) => mouse.move(x, y),
  up: () => mouse.up(),
})

const selected = (page: Page) => page.evaluate(() => window.__board?.selectedPos)

/** How far a place is from the next of the board picture's lines, which lie at 33 + 53.7 i. */
const offLine = (place: number) => Math.abs(((place - 33 + 26.85) % 53.7) - 26.85)

test.each([100, 200])(
  'at %i % a piece stands on the lines, and a tap on it finds it',
  async (size) => {
    const page = await openBoard({ size: 'phone' })
    await give(page, { pieceScaleRate: size })
    for (const view of VIEWS) {
      await give(page, view)
      // Each position has a single piece, as paintedCentre needs, and it stands off the middle, so
      // a wrongly mirrored view would put it on another square.
      for (const [fen, square] of [
        ['9/9/9/9/9/9/9/9/1R7/9 w', [1, 8]],
        ['9/9/7R1/9/9/9/9/9/9/9 w', [7, 2]],
      ] as const) {
        await show(page, fen)
        const { x, y, pageX, pageY } = await paintedCentre(page)
        // The tolerance is 2 at normal size and 4 at double size. Column 1 lies at 86.7, so a
        // centre at 90 is 3.3 off: too far at 100 %, allowed at 200 %.
        expect(offLine(x)).toBeLessThan(size / 50)
        expect(offLine(y)).toBeLessThan(size / 50)
        await page.touchscreen.tap(pageX, pageY)
        await settle(page)
        expect(await selected(page)).toEqual(square)
      }
    }
  },
)

describe.each(['phone', 'desktop'] as const)('on a %s', (size) => {
  const isTouch = size === 'phone'

  async function tap(page: Page, { x, y }: Spot) {
    await (isTouch ? page.touchscreen.tap(x, y) : page.mouse.click(x, y))
    await settle(page)
  }

  async function drag(page: Page, from: Spot, to: Spot) {
    const finger = isTouch ? await fingerOn(page) : mouseOn(page)
    await finger.down(from)
    // The stop halfway gives the board a movement before the target is reached, as a real drag
    // would.
    await finger.move({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 })
    await finger.move(to)
    await finger.up()
    await settle(page)
  }

  test('two taps ask for a move, and the host moves the piece', async () => {
    const page = await openBoard({ size })
    const moves = await listen(page, 'onMakeMove')
    for (const view of VIEWS) {
      await give(page, view)
      await tap(page, await placeOf(page, ROOK))
      await picture(page, 'board-selected')
      await tap(page, await placeOf(page, PAWN))
      // The squares are the same in every view, since a flip changes where a square is drawn and
      // not its coordinates.
      expect(await moves()).toEqual([[ROOK, PAWN]])
      // The board asks but does not move the rook itself. That also leaves the position ready for
      // the next view.
      expect(await page.evaluate(() => window.__board?.getPiece([0, 8]))).toBe(2)
    }
  })

  test('pieces are set up by taps and by drags, and each change is told once', async () => {
    const page = await openBoard({ size, query: 'edit' })
    const edits = await listen(page, 'onEditBoard')
    const rook = await placeOf(page, ROOK)
    const middle = await placeOf(page, [4, 4])
    const redCannon = await trayPlace(page, 5, 0)
    const redKing = await trayPlace(page, 4, 0)

    await drag(page, rook, middle)
    expect(await edits()).toEqual([['3k5/9/9/9/4R4/p8/9/9/9/4K4 w']])
    // A piece dropped on its own square changes nothing, so no edit may be told.
    await drag(page, middle, middle)
    expect(await edits()).toEqual([])
    // Dropping a piece on the tray takes it off the board; the next drag does the reverse and
    // brings a cannon in.
    await drag(page, middle, redCannon)
    expect(await edits()).toEqual([['3k5/9/9/9/9/p8/9/9/9/4K4 w']])
    await drag(page, redCannon, middle)
    expect(await edits()).toEqual([['3k5/9/9/9/4C4/p8/9/9/9/4K4 w']])

    await tap(page, redCannon)
    await tap(page, rook)
    await picture(page, 'board-editing')
    expect(await edits()).toEqual([['3k5/9/9/9/4C4/p8/9/9/C8/4K4 w']])
    // Moves the middle cannon onto the square of the other one, which it replaces, so one cannon
    // remains.
    await tap(page, middle)
    await tap(page, rook)
    expect(await edits()).toEqual([['3k5/9/9/9/9/p8/9/9/C8/4K4 w']])
    // The first tap picks the piece up and the second, on the same square, removes it. Two taps
    // make one edit.
    await tap(page, rook)
    await tap(page, rook)
    expect(await edits()).toEqual([['3k5/9/9/9/9/p8/9/9/9/4K4 w']])
    // Red already has its king on the board, so a second one is refused without an edit.
    await tap(page, redKing)
    await tap(page, middle)
    expect(await edits()).toEqual([])
    await page.getByRole('radio', { name: 'Black' }).click()
    expect(await edits()).toEqual([['3k5/9/9/9/9/p8/9/9/9/4K4 b']])
  })
})

test('a long press opens the menu once, and a finger that moves opens none', async () => {
  const page = await openBoard({ size: 'phone' })
  const menus = await listen(page, 'onBoardMenu')
  const { x, y } = await placeOf(page, ROOK)
  const finger = await fingerOn(page)
  await finger.down({ x, y })
  // Each poll empties the list, but an early one finds nothing to lose. Two menus arriving
  // together would not match.
  await expect.poll(menus).toEqual([[{ clientX: x, clientY: y }]])
  await finger.up()
  // Lifting the finger after a long press must not count as a tap that selects the rook.
  expect(await selected(page)).toBeNull()

  // The page's own time stands still until the finger has moved.
  await page.clock.install()
  await holdTime(page)
  await finger.down({ x, y })
  await finger.move({ x: x + 11, y })
  // Lets 700 ms pass with the finger still down but moved, so a press timer that was not cancelled
  // would show itself here.
  await page.clock.runFor(700)
  await page.clock.resume()
  await finger.up()
  expect(await menus()).toEqual([])
  // An ordinary tap must still select after the abandoned press.
  await page.touchscreen.tap(x, y)
  expect(await selected(page)).toEqual(ROOK)
})

test('a right click opens the menu, or puts a piece away while the position is set up', async () => {
  const page = await openBoard()
  const menus = await listen(page, 'onBoardMenu')
  const { x, y } = await placeOf(page, ROOK)
  await page.mouse.click(x, y, { button: 'right' })
  expect(await menus()).toEqual([[{ clientX: x, clientY: y }]])

  await give(page, { showEdit: true })
  // The place is measured again because edit mode may lay the board out differently.
  const rook = await placeOf(page, ROOK)
  await page.mouse.click(rook.x, rook.y, { button: 'right' })
  expect(await menus()).toEqual([])
  // 0 stands for an empty square, so the right click removed the rook.
  expect(await page.evaluate(() => window.__board?.getPiece([0, 8]))).toBe(0)
})

test('a hidden board draws nothing, and shows what it was told meanwhile once it is back', async () => {
  const page = await openBoard({ size: 'tablet' })
  const display = (value: string) =>
    page.locator('.board-test').evaluate((element, shown) => (element.style.display = shown), value)
  /** The board learns at the end of a frame that it has gone or come back. */
  const framesPass = () =>
    page.evaluate(async () => {
      for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
    })
  await display('none')
  await framesPass()
  const drawnFrames = await page.evaluate(async (fen) => {
    let drawn = 0
    const { clearRect } = CanvasRenderingContext2D.prototype
    // Counts calls of clearRect as drawing and passes them on with the same context, so the canvas
    // keeps working.
    CanvasRenderingContext2D.prototype.clearRect = function (...area) {
      drawn++
      clearRect.apply(this, area)
    }
    window.__board?.setFen(fen)
    while (window.__board?.isAnimating()) await new Promise(requestAnimationFrame)
    return drawn
  }, '9/9/9/9/9/9/9/9/1R7/9 w')
  expect(drawnFrames).toBe(0)
  // The window shrinks while the board is hidden, so on its return the board has to catch up on
  // its size as well as its position.
  await page.setViewportSize({ width: 320, height: 568 })
  await display('')
  await framesPass()
  await settle(page)
  const { pageX, pageY } = await paintedCentre(page)
  // Tapping where the piece is painted checks that drawing and hit testing agree on the new size.
  await page.touchscreen.tap(pageX, pageY)
  expect(await selected(page)).toEqual([1, 8])
})

test('Escape lets go of a piece from the tray, but not behind another screen', async () => {
  const page = await openBoard({ query: 'edit' })
  const edits = await listen(page, 'onEditBoard')
  const cannon = await trayPlace(page, 5, 0)
  const middle = await placeOf(page, [4, 4])
  // Tells whether a cannon is still held: clicking an empty square makes an edit if it is and none
  // if it is not.
  const placesCannon = async () => {
    await page.mouse.click(middle.x, middle.y)
    return (await edits()).length > 0
  }
  await page.mouse.click(cannon.x, cannon.y)
  await page.keyboard.press('Escape')
  expect(await placesCannon()).toBe(false)

  await page.mouse.click(cannon.x, cannon.y)
  const screen = page.locator('.board-test')
  // With the board hidden, Escape belongs to another screen, so the cannon must still be in hand
  // when the board returns.
  await screen.evaluate((element) => (element.style.display = 'none'))
  await page.keyboard.press('Escape')
  await screen.evaluate((element) => (element.style.display = ''))
  expect(await placesCannon()).toBe(true)
})

test('draws nothing while nothing moves', async () => {
  const page = await openBoard()
  await give(page, { lastMove: [ROOK, PAWN], showLastMoveUsingArrow: false })
  const countFrames = () =>
    page.evaluate(async () => {
      let requested = 0
      const request = window.requestAnimationFrame
      window.requestAnimationFrame = (callback) => {
        requested++
        return request(callback)
      }
      // Waits through the original function, so these 20 frames are not counted and any request
      // comes from the page.
      for (let frame = 0; frame < 20; frame++) await new Promise(request)
      // Put back after each count, or repeated polls would wrap the function again and again.
      window.requestAnimationFrame = request
      return requested
    })
  // The last pictures may still come in.
  await expect.poll(countFrames).toBe(0)
})
