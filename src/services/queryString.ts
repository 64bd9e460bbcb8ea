type QueryValue = string | number | boolean | null | undefined
export type QueryParams = Record<string, QueryValue | readonly (string | number)[]>

/** A query with its "?"; absent values are left out, lists repeat their key. */
export function queryString(params: QueryParams): string {
  const query = new URLSearchParams()
  for (const [key, value] of Object.entries(params)) {
    if (value === null || value === undefined) continue
    const values = typeof value === 'object' ? value : [value]
    for (const item of values) query.append(key, String(item))
  }
  const text = query.toString()
  return text && `?${text}`
}
