import type { SqlText } from './sql'

export interface Connection {
  /** Runs a statement and returns its rows. */
  rows<Row extends object>(statement: SqlText): Promise<Row[]>
  /** Runs several statements without parameters. */
  script(text: string): Promise<void>
}

/** PostgreSQL, in this process or outside. Both take the same SQL. */
export interface Database extends Connection {
  /** Does all of the work or, if it fails, nothing. */
  transaction<Result>(work: (connection: Connection) => Promise<Result>): Promise<Result>
  /** Frees the room of rows that were deleted or replaced. */
  reclaim(): Promise<void>
  close(): Promise<void>
}

export async function firstRow<Row extends object>(
  connection: Connection,
  statement: SqlText,
): Promise<Row | undefined> {
  const [row] = await connection.rows<Row>(statement)
  return row
}
