/*
 * Pins the numbers that computeMainLayout, evalBarReserve and solveCenterDivider give for known
 * windows. Cases change a few fields of a shared desktop input and compare part of the result,
 * while one test crosses many window sizes with many uses and checks bounds instead of exact
 * values. The last test takes its boundary from a computed layout, so it also depends on the board
 * standing in the middle.
 */
import { describe, expect, test } from 'vitest'
import { evalBarReserve } from './layoutRoom'
import { computeMainLayout } from './mainLayout'
import type { MainLayoutInput } from './screenFrame'
import { solveCenterDivider } from './workspaceLayout'

/**
 * Cases name just what differs from this. 1440 / 900 is exactly 1.6, so the frame is neither
 * vertical nor mobile, and the ratio of 0.43 does not count as dragged while its custom flag is
 * false.
 */
const DESKTOP: MainLayoutInput = {
  windowWidth: 1440,
  windowHeight: 900,
  displayMode: 'analyze',
  showEdit: false,
  readonlyBar: false,
  readingBar: false,
  noticeBar: false,
  movePanelExtraRaw: 0,
  desktopBoardRatio: 0.43,
  desktopBoardRatioCustom: false,
  desktopLeftRatio: 0,
  workspacePlacement: 'center',
  bottomSheetVisible: false,
  editBoardHeightRate: 0,
  evalBar: false,
  boardVisible: null,
}
const layoutOf = (change: Partial<MainLayoutInput>) => computeMainLayout({ ...DESKTOP, ...change })
/**
 * Two digits let a value differ by less than 0.005.
 */
const close = (value: number) => expect.closeTo(value, 2)

test.each([
  [
    'a desktop with the graph in the left column',
    {},
    {
      workspacePlacement: 'center',
      workspaceGraphInLeft: true,
      workspaceLeftWidth: 280,
      workspaceRightWidth: close(379.38),
      toolBoardStyle: { width: '731.82px' },
      desktopDividerSpan: close(1411.2),
      desktopDividerValue: close(0.724),
      desktopDividerMin: close(0.432),
      desktopDividerMax: close(0.823),
    },
  ],
  [
    'the same with the board on the left',
    { workspacePlacement: 'left' },
    {
      workspaceGraphInLeft: false,
      workspaceGraphVisible: true,
      workspaceRightWidth: close(762.11),
      toolBoardStyle: { width: '639.09px' },
      centerBoundary: null,
      desktopDividerSpan: close(1401.2),
      desktopDividerValue: close(0.456),
      desktopDividerMax: close(0.456),
    },
  ],
  [
    'a small landscape window',
    { windowWidth: 1024, windowHeight: 768 },
    {
      workspacePlacement: 'center',
      workspaceGraphInLeft: false,
      workspaceLeftWidth: close(270.95),
      workspaceRightWidth: close(240),
      toolBoardStyle: { width: '472.57px' },
    },
  ],
  [
    'the same with the evaluation bar beside the board',
    { windowWidth: 1024, windowHeight: 768, evalBar: true },
    { workspacePlacement: 'center', workspaceRightWidth: close(240) },
  ],
  [
    'a phone on its side',
    { windowWidth: 844, windowHeight: 330 },
    { isDesktopWorkspace: true, toolBoardStyle: { width: '213.64px' } },
  ],
  [
    'a small window at twice its size',
    { windowWidth: 512, windowHeight: 384 },
    { isDesktopWorkspace: true, toolBoardStyle: { width: '251.76px' } },
  ],
  [
    'an upright phone with its keyboard open',
    { windowWidth: 375, windowHeight: 407 },
    { isDesktopWorkspace: false },
  ],
  [
    'an upright phone',
    { windowWidth: 390, windowHeight: 844 },
    { isDesktopWorkspace: false, stackedAnalysis: true, toolBoardStyle: { width: '98.000%' } },
  ],
  [
    'a window without a height',
    { windowHeight: 0 },
    { isMobile: true, isVertical: true, isDesktopWorkspace: false, floatBoardWidth: 0 },
  ],
] as const)('lays out %s', (_name, change, layout) => {
  expect(layoutOf(change)).toMatchObject(layout)
})

test('a stored board width counts only once the user has dragged it', () => {
  // With the flag, 0.3 of the span of 1411.2 is 423.36; without it the board keeps the width of
  // the first case above.
  const dragged = { desktopBoardRatio: 0.3, desktopBoardRatioCustom: true }
  expect(layoutOf({ desktopBoardRatio: 0.3 }).toolBoardStyle).toEqual({ width: '731.82px' })
  expect(layoutOf(dragged).toolBoardStyle).toEqual({ width: '423.36px' })
})

test('nothing reaches beyond the window, whatever its size and use', () => {
  const sizes = [0, 240, 360, 390, 640, 768, 844, 1000, 1024, 1440, 2560]
  const uses: Partial<MainLayoutInput>[] = [
    {},
    { evalBar: true, boardVisible: { x0: 0.01, y0: 0, x1: 1, y1: 1, pieceLeft: 0.01 } },
    { workspacePlacement: 'left', evalBar: true },
    { desktopBoardRatio: 0.9, desktopBoardRatioCustom: true, desktopLeftRatio: 0.9 },
    { noticeBar: true, readingBar: true, bottomSheetVisible: true, movePanelExtraRaw: 999 },
    { displayMode: 'play' },
    { displayMode: 'float' },
    { showEdit: true, editBoardHeightRate: 1.35 },
  ]
  for (const windowWidth of sizes) {
    for (const windowHeight of sizes) {
      for (const use of uses) {
        const layout = layoutOf({ windowWidth, windowHeight, ...use })
        const at = `${windowWidth} × ${windowHeight} ${JSON.stringify(use)}`
        // Style lengths are strings, so a failed calculation shows up in them as text such as
        // NaNpx. The last two patterns find a string that begins with a negative number and a
        // negative number field.
        expect(JSON.stringify(layout), at).not.toMatch(/NaN|Infinity|"-\d|:-/)
        if (!layout.isDesktopWorkspace) continue
        const { workspaceLeftWidth, workspaceRightWidth, horizontalBoard } = layout
        const columns = workspaceLeftWidth + horizontalBoard.width + workspaceRightWidth
        expect(columns, at).toBeLessThanOrEqual(windowWidth)
        // The column keeps at least 240; the 0.01 allows for floating-point rounding.
        expect(workspaceRightWidth, at).toBeGreaterThanOrEqual(239.99)
        expect(horizontalBoard.height, at).toBeLessThanOrEqual(layout.workspaceHeight)
      }
    }
  }
})

test.each([640, 844])(
  'in a window %i high a drag makes the bottom sheet taller',
  (windowHeight) => {
    // At 844 the width limits the board, so the drag has to count from the space already free
    // under it, not from the least reserve.
    const phone = { windowWidth: 390, windowHeight, bottomSheetVisible: true }
    const heightWith = (movePanelExtraRaw: number) =>
      layoutOf({ ...phone, movePanelExtraRaw }).movePanelMaxHeight
    expect(heightWith(60) - heightWith(0)).toBeGreaterThan(30)
  },
)

describe('the evaluation bar', () => {
  test('stands on the empty edge of the picture, or beside it', () => {
    const box = { x0: 0.05, y0: 0.1, x1: 0.95, y1: 0.9 }
    // The bar takes 0.025 of the picture's width. An empty edge of 0.04 holds it, with its left at
    // 0.04 - 0.025 = 0.015; an edge of 0.01 lacks 0.015, which becomes the reserve.
    expect(evalBarReserve(box, 0.04)).toMatchObject({
      inside: true,
      reserve: 0,
      left: close(0.015),
    })
    expect(evalBarReserve(box, 0.01)).toMatchObject({ inside: false, reserve: close(0.015) })
  })

  test('is as high as the whole picture while the board is unknown', () => {
    const whole = { inside: false, reserve: 0.025, left: -0.025, top: 0, height: 1 }
    expect(evalBarReserve(null, undefined)).toEqual(whole)
    // A box whose right edge lies before its left one counts as unknown, like null.
    expect(evalBarReserve({ x0: 0.5, y0: 0, x1: 0.2, y1: 1 }, Number.NaN)).toEqual(whole)
  })
})

test('a board that cannot grow any more pushes the left column', () => {
  const { centerBoundary } = layoutOf({ desktopBoardRatio: 0.4, desktopBoardRatioCustom: true })
  // centerBoundary is null where the board stands on the left; the throw also narrows the type for
  // the calls below.
  if (!centerBoundary) throw new Error('The board does not stand in the middle')
  // 0.6 of 1411.2 is 846.72; without the left column of 280 and the divider of 10, the board gets
  // 556.72.
  expect(solveCenterDivider(centerBoundary, 0.6)).toMatchObject({
    leftWidth: 280,
    boardWidth: close(556.72),
  })
  // 0.8 gives 1128.96. The board stops at 731.82, so after the divider 387.14 is left for the
  // column.
  expect(solveCenterDivider(centerBoundary, 0.8)).toMatchObject({
    leftWidth: close(387.14),
    boardWidth: close(731.82),
  })
  expect(solveCenterDivider(centerBoundary, 0)).toMatchObject({ leftWidth: 280, boardWidth: 320 })
})
