/**
 * What this tab keeps for the next page in it: a login may take the place of this one, or a phone end it. Nothing
 * here throws; without the browser's storage the page alone knows.
 */
export function keepInTab(key: string, value: unknown): void {
  try {
    if (value === null) sessionStorage.removeItem(key)
    else sessionStorage.setItem(key, JSON.stringify(value))
  } catch (error) {
    console.warn(`[storage] "${key}" is only kept by the page`, error)
  }
}

/** Null where nothing is kept. */
export function readFromTab(key: string): unknown {
  try {
    return JSON.parse(sessionStorage.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

/** As `readFromTab`, but nobody can read it again. */
export function takeFromTab(key: string): unknown {
  const value = readFromTab(key)
  if (value !== null) keepInTab(key, null)
  return value
}
