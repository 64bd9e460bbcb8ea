/*
 * Checks how the tray fits under pictures of different shapes, and that slot centres and taps
 * agree with each other.
 */
import { expect, it } from 'vitest'
import { DEFAULT_SKIN_PARAMS } from '@/services/skinRecord'
import { boardLayout } from '../geometry'
import { hitTraySlot, trayLayoutOf, type TraySlot, traySlotCenter } from './trayLayout'

const WHOLE = { x0: 0, y0: 0, x1: 1, y1: 1 }
const layoutOf = (visible = WHOLE, columns = 7, pieceSize = 100) =>
  trayLayoutOf(
    visible,
    boardLayout(
      { params: DEFAULT_SKIN_PARAMS.board },
      { params: DEFAULT_SKIN_PARAMS.piece },
      pieceSize,
    ),
    columns,
  )

// The board is 500 wide here, so the slots share 500 - 116 - 2 * 8 = 368. Eight columns get 46
// each, and pieces 50 wide shrink to 0.92.
it.each([
  ['under the whole board', WHOLE, 7, 100, { top: 550, slotWidth: 368 / 7, pieceScale: 1 }],
  ['with eight columns', WHOLE, 8, 100, { slotWidth: 46, pieceScale: 0.92 }],
  ['with large pieces', WHOLE, 7, 200, { pieceScale: 368 / 700 }],
  ['under a picture that ends early', { ...WHOLE, y1: 0.9 }, 7, 100, { top: 541.3 }],
  ['under a narrow picture', { ...WHOLE, x0: 0.1, x1: 0.9 }, 7, 100, { x0: 50, x1: 450 }],
  ['under a picture too narrow for it', { ...WHOLE, x0: 0.6 }, 7, 100, { x0: 0, x1: 500 }],
])('the tray fits %s', (_, visible, columns, pieceSize, expected) => {
  // Compares with a tolerance, since lengths such as 368 / 7 aren't exact, and checks just the
  // fields that a case names.
  const lengths = Object.entries(expected).map(([key, value]) => [key, expect.closeTo(value)])
  expect(layoutOf(visible, columns, pieceSize)).toMatchObject(Object.fromEntries(lengths))
})

it('a tap in the middle of a slot finds that slot', () => {
  const layout = layoutOf()
  const slots = [0, 1].flatMap((row) =>
    Array.from({ length: 7 }, (_, column): TraySlot => [column, row]),
  )
  expect(slots.map((slot) => hitTraySlot(traySlotCenter(slot, layout), layout))).toEqual(slots)
  // The seven slots end at x = 8 + 368 = 376, so 400 lies in the room beside them.
  expect(hitTraySlot({ x: 400, y: 600 }, layout)).toBeNull()
})
