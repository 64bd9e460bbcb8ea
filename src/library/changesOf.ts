/** The fields that have another value than before. */
export function changesOf<Fields extends object>(now: Fields, before: Fields): Partial<Fields> {
  const known = new Map<string, unknown>(Object.entries(before))
  const isChanged = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(known.get(name))
  return Object.fromEntries(Object.entries(now).filter(isChanged)) as Partial<Fields>
}
