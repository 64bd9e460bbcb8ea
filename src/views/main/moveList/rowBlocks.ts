const ROWS_PER_BLOCK = 40

/** A stretch of a list that is drawn as one. */
export interface RowsOfBlock<Row> {
  /** Place of its first row in the list. */
  start: number
  rows: Row[]
}

export function rowBlocks<Row>(rows: readonly Row[]): RowsOfBlock<Row>[] {
  const blocks: RowsOfBlock<Row>[] = []
  for (let start = 0; start < rows.length; start += ROWS_PER_BLOCK) {
    blocks.push({ start, rows: rows.slice(start, start + ROWS_PER_BLOCK) })
  }
  return blocks
}
