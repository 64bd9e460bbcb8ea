/** Whether both name the same ids, each once, in any order. */
export function isSameSet(ids: readonly string[], others: readonly string[]): boolean {
  const known = new Set(others)
  return (
    new Set(ids).size === others.length &&
    ids.length === others.length &&
    ids.every((id) => known.has(id))
  )
}
