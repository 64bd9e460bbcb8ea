/*
 * Runs `anchoredPosition` on a table of anchors, popover sizes and options in one small viewport.
 * Each row compares the whole result, so the chosen side is checked together with its coordinates.
 */
import { expect, test } from 'vitest'
import { anchoredPosition } from './anchoredPosition'

const viewport = { width: 400, height: 300 }
const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})

// With a margin of 8, a popover 80 wide can start at 312 at most. One 900 wide counts as 384, so
// aligned to the end at 200 it would start at -184 and moves to 8. In the last row 160 is free
// above and 110 below, so it goes above: 160 - 6 - 200 = -46, moved to 8.
test.each([
  ['below', box(100, 20, 100, 30), { width: 80, height: 100 }, {}, [100, 56]],
  ['below', box(100, 20, 100, 30), { width: 80, height: 100 }, { align: 'end', gap: 4 }, [120, 54]],
  ['below', box(100, 20, 100, 30), { width: 80, height: 100 }, { align: 'center' }, [110, 56]],
  ['below', box(380, 20, 20, 30), { width: 80, height: 100 }, {}, [312, 56]],
  ['below', box(100, 20, 100, 30), { width: 900, height: 100 }, { align: 'end' }, [8, 56]],
  ['above', box(100, 200, 100, 30), { width: 80, height: 100 }, {}, [100, 94]],
  ['above', box(100, 130, 100, 30), { width: 80, height: 100 }, { prefer: 'above' }, [100, 24]],
  ['below', box(100, 100, 100, 30), { width: 80, height: 100 }, { prefer: 'above' }, [100, 136]],
  ['left', box(200, 130, 100, 30), { width: 80, height: 200 }, {}, [114, 92]],
  ['right', box(20, 130, 100, 30), { width: 80, height: 200 }, {}, [126, 92]],
  ['clamped', box(20, 130, 360, 30), { width: 80, height: 200 }, {}, [20, 92]],
  ['clamped', box(20, 160, 360, 30), { width: 80, height: 200 }, {}, [20, 8]],
] as const)('%s', (placement, anchor, popover, options, [left, top]) => {
  expect(anchoredPosition(anchor, popover, viewport, options)).toEqual({ left, top, placement })
})
