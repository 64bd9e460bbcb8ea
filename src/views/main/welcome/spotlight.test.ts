/*
 * Checks where placeCard puts a card, with boxes in window pixels for a phone, a desktop and two
 * low windows. The table asks that nothing lit is covered and that the card keeps to its limits.
 * The two tests after it take boards narrower than the card.
 */
import { expect, test } from 'vitest'
import { type Box, placeCard } from './spotlight'

const box = (left: number, top: number, right: number, bottom: number): Box => ({
  left,
  top,
  right,
  bottom,
})
const PHONE = { board: box(16, 52, 380, 452), window: { width: 390, height: 844 } }
const DESKTOP = { board: box(330, 52, 1050, 852), window: { width: 1440, height: 900 } }

test.each([
  ['under a tool', PHONE, [box(150, 4, 180, 48)], 160],
  ['above a panel', PHONE, [box(5, 500, 260, 840)], 160],
  [
    'over the board, when the arrow lies low',
    PHONE,
    [box(5, 500, 260, 600), box(50, 330, 200, 372)],
    260,
  ],
  ['below an arrow at the top', PHONE, [box(5, 500, 260, 600), box(50, 60, 200, 102)], 260],
  ['beside a column', DESKTOP, [box(1070, 80, 1430, 180), box(500, 630, 800, 700)], 240],
  ['between columns', DESKTOP, [box(1070, 52, 1430, 890), box(10, 52, 300, 890)], 160],
])('the card lies %s and covers nothing that is lit', (_place, { board, window }, lit, height) => {
  const card = { width: 320, height }
  const { left, top } = placeCard(lit, card, board, window)
  const [right, bottom] = [left + card.width, top + card.height]
  // The comparisons are strict, so a card that just touches a lit place doesn't cover it.
  const covered = lit.filter(
    (place) => place.left < right && left < place.right && place.top < bottom && top < place.bottom,
  )
  expect(covered).toEqual([])
  expect([left >= board.left, right <= board.right, top >= 8, bottom <= board.bottom]).toEqual(
    Array(4).fill(true),
  )
})

test('a card wider than the board leaves the panel free that it is about', () => {
  const board = box(264, 56, 527, 345)
  const panel = box(550, 94, 834, 222)
  const arrow = box(290, 262, 380, 292)
  const card = { width: 320, height: 250 }
  const { left, top } = placeCard([panel, arrow], card, board, { width: 844, height: 390 })
  // The card may start at 207 or 264, and only 207 ends at 527, before the panel at 550. Of the
  // heights only 8 ends at 258, above the arrow at 262.
  expect(left + card.width).toBeLessThanOrEqual(panel.left)
  expect(top + card.height).toBeLessThanOrEqual(arrow.top)
})

test('a card that the window pushes back is placed by what it covers there', () => {
  const board = box(12, 56, 262, 331)
  const line = box(277, 259, 732, 302)
  const card = { width: 320, height: 245 }
  // Flush with the board's right side the card would start at -58 and miss the line, but the
  // window moves it to 8, where it reaches 328 and lies across the line's columns. So the top has
  // to become 8, which ends at 253.
  const { top } = placeCard([line], card, board, { width: 740, height: 360 })
  expect(top + card.height).toBeLessThanOrEqual(line.top)
})
