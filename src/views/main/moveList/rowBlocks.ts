const ROWS_PER_BLOCK = 40

/** A stretch of a list that is drawn as one. */
export interface RowsOfBlock<Row> {
  /** Place of its first row in the list. */
  start: number
  rows: Row[]
}

/** Blocks with the rows that they had `before` stay the same objects. */
export function rowBlocks<Row>(
  rows: readonly Row[],
  before: readonly RowsOfBlock<Row>[] = [],
): RowsOfBlock<Row>[] {
  const blocks: RowsOfBlock<Row>[] = []
  for (let start = 0; start < rows.length; start += ROWS_PER_BLOCK) {
    const block = { start, rows: rows.slice(start, start + ROWS_PER_BLOCK) }
    const old = before[blocks.length]
    blocks.push(old && isSame(old.rows, block.rows) ? old : block)
  }
  return blocks
}

function isSame<Row>(rows: readonly Row[], others: readonly Row[]): boolean {
  return rows.length === others.length && rows.every((row, i) => row === others[i])
}
