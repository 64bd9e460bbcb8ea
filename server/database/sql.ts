type SqlValue = string | number | boolean | null | Date | Uint8Array | string[]

/** A piece of SQL, and the values of its parameters. */
export class SqlText {
  constructor(
    readonly strings: readonly string[],
    readonly values: readonly (SqlValue | SqlText)[],
  ) {}
}

/**
 * Write every statement with this tag. A value in the template becomes a parameter, never a part of the SQL. Only
 * another piece made with `sql` is inserted as SQL.
 */
export function sql(strings: TemplateStringsArray, ...values: (SqlValue | SqlText)[]): SqlText {
  return new SqlText(strings, values)
}

export function joinSql(pieces: readonly SqlText[], separator: ' AND ' | ' OR ' | ', '): SqlText {
  const between = pieces.slice(1).map(() => separator)
  return new SqlText(['', ...between, ''], pieces)
}

export function toStatement(piece: SqlText): { text: string; values: SqlValue[] } {
  const values: SqlValue[] = []
  const write = ({ strings, values: inner }: SqlText): string =>
    strings.reduce((text, next, index) => {
      const value = inner[index - 1]
      return text + (value instanceof SqlText ? write(value) : `$${values.push(value)}`) + next
    })
  return { text: write(piece), values }
}
