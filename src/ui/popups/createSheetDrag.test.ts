// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { createSheetDrag, type SheetResize } from './createSheetDrag'

let extra: number
/**
 * Keeps the height as a host must: the last call, on letting go, reports what `getExtra` answers
 * then.
 */
const onResize = vi.fn((change: SheetResize) => (extra = change.extra))
const drag = createSheetDrag({ getExtra: () => extra, getMax: () => 100, onResize })

beforeEach(() => {
  extra = 20
  onResize.mockClear()
  document.body.innerHTML = '<header><button><b></b></button></header>'
})

/** Presses an element at 500 and moves to each height in turn. */
function dragFrom(selector: string, ...heights: number[]) {
  const header = document.querySelector('header')
  // The header listens, so a press on `b` bubbles up to it with `b` as its target, inside the
  // button.
  header?.addEventListener('pointerdown', drag.onPointerDown, { once: true })
  const send = (target: EventTarget | null, type: string, clientY: number, pointerId = 1) =>
    target?.dispatchEvent(new PointerEvent(type, { bubbles: true, clientY, pointerId }))
  send(document.querySelector(selector), 'pointerdown', 500)
  for (const height of heights) {
    // A second finger at 0 would stretch the sheet to its limit if its moves counted.
    send(window, 'pointermove', 0, 2)
    send(window, 'pointermove', height)
  }
  send(window, 'pointerup', 0)
  return onResize.mock.calls.map(([change]) => change)
}

it('grows upwards within its limits and says when it is done', () => {
  // 498 is only 2 pixels up, less than the slop of 3, so it reports nothing. 470 gives 20 + 30 =
  // 50, 100 gives 420, cut to 100, and 900 gives -380, raised to 0.
  expect(dragFrom('header', 498, 470, 100, 900)).toEqual([
    { extra: 50, done: false },
    { extra: 100, done: false },
    { extra: 0, done: false },
    { extra: 0, done: true },
  ])
  expect(drag.active).toBe(false)
})

it.each([
  ['a tremble', 'header', 498],
  ['a press on a button', 'b', 400],
])('takes %s for no drag', (_, selector, height) => {
  expect(dragFrom(selector, height)).toEqual([])
})
