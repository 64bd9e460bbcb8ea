import type { SqlText } from './sql'

export interface Connection {
  /** The rows that a statement yields. */
  rows<Row extends object>(statement: SqlText): Promise<Row[]>
  /** Several statements without parameters. */
  script(text: string): Promise<void>
}

/** PostgreSQL, in this process or outside. Both take the same SQL. */
export interface Database extends Connection {
  /** All of the work or nothing of it. */
  transaction<Result>(work: (connection: Connection) => Promise<Result>): Promise<Result>
  /** Makes room where rows were deleted or replaced. */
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
