/**
 * Squares have three numberings: the name ("e0"), the board index in reading order from a9, and
 * the cell of a 16 × 16 grid whose rim spares every step a test for the edge.
 */
const boardIndices = Array.from({ length: 90 }, (_, index) => index)

const fileOf = (index: number) => index % 9
const rowOf = (index: number) => Math.floor(index / 9)

/** Board index to cell. */
export const b2s: readonly number[] = boardIndices.map(
  (index) => 16 * (rowOf(index) + 3) + fileOf(index) + 3,
)

/** Cell to board index; 0 off the board. */
export const s2b: readonly number[] = Array.from({ length: 256 }, (_, cell) =>
  Math.max(0, b2s.indexOf(cell)),
)

/** Board index to square name. */
export const b2i: readonly string[] = boardIndices.map(
  (index) => 'abcdefghi'.charAt(fileOf(index)) + (9 - rowOf(index)),
)

/** Square name to board index. */
export const i2b: Readonly<Partial<Record<string, number>>> = Object.fromEntries(
  b2i.map((name, index) => [name, index]),
)

/** Cell to square name; 0 off the board. */
export const s2i: readonly (string | 0)[] = Array.from({ length: 256 }, (_, cell) => {
  const index = b2s.indexOf(cell)
  return index < 0 ? 0 : b2i[index]
})

/** Square name to cell. */
export const i2s: Readonly<Partial<Record<string, number>>> = Object.fromEntries(
  b2i.map((name, index) => [name, b2s[index]]),
)

/** Board indices as they stand, with files mirrored, with ranks mirrored, after a half turn. */
export const turn: readonly (readonly number[])[] = [
  boardIndices,
  boardIndices.map((index) => 9 * rowOf(index) + 8 - fileOf(index)),
  boardIndices.map((index) => 9 * (9 - rowOf(index)) + fileOf(index)),
  boardIndices.map((index) => 89 - index),
]

/** The palaces, rank by rank from the top of the board. */
export const castleR: readonly number[] = [166, 167, 168, 182, 183, 184, 198, 199, 200]
export const castleB: readonly number[] = [54, 55, 56, 70, 71, 72, 86, 87, 88]

/** 1 on the palace cells. */
export const castle: readonly number[] = Array.from({ length: 256 }, (_, cell) =>
  castleR.includes(cell) || castleB.includes(cell) ? 1 : 0,
)

/** Up, left, right, down. */
export const kingDelta: readonly number[] = [-16, -1, 1, 16]

/** Up-left, up-right, down-left, down-right. */
export const advisorDelta: readonly number[] = [-17, -15, 15, 17]

/** Where a knight lands, by the leg it steps over, in the order of `kingDelta`. */
export const knightDelta: readonly (readonly number[])[] = [
  [-33, -31],
  [-18, 14],
  [-14, 18],
  [31, 33],
]

/** From where a knight attacks a king, by the leg's place beside the king, as in `advisorDelta`. */
export const knightCheckDelta: readonly (readonly number[])[] = [
  [-33, -18],
  [-31, -14],
  [14, 31],
  [18, 33],
]
