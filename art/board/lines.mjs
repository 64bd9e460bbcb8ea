/** Where the lines of a board run, in units of a board that is 500 wide. */

export const OFFSET = 33
/** Between two lines. The default skin from before has another spacing. */
export const GRID = 53.7

/** Each line is [x1, y1, x2, y2]. */
export function boardLines(grid) {
  const at = (index) => snap(OFFSET + grid * index)
  const line = (...ends) => ends.map(at)
  const ranks = Array.from({ length: 8 }, (_, row) => line(0, row + 1, 8, row + 1))
  const files = Array.from({ length: 7 }, (_, file) =>
    [0, 5].map((row) => line(file + 1, row, file + 1, row + 4)),
  ).flat()
  return {
    inner: [...ranks, ...files],
    palaces: [0, 7].flatMap((row) => [line(3, row, 5, row + 2), line(5, row, 3, row + 2)]),
    border: [line(0, 0, 8, 0), line(8, 0, 8, 9), line(8, 9, 0, 9), line(0, 9, 0, 0)],
  }
}

/** Lines that fall on whole pixels are all equally sharp. */
export function snap(position) {
  return Math.round(position * 2) / 2
}
