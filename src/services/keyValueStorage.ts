/**
 * The page's key-value storage, which may be full, switched off or missing. Nothing here throws: a value that
 * can't be read counts as absent, and writing answers whether it was kept.
 */
export function readStoredText(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

export function writeStoredText(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text)
    return true
  } catch (error) {
    console.warn(`[storage] "${key}" could not be stored`, error)
    return false
  }
}

export function removeStored(key: string): void {
  try {
    localStorage.removeItem(key)
  } catch {
    // Storage that can't be reached holds nothing to remove.
  }
}

/** The parsed value; undefined when there is none or it isn't JSON. */
export function readStoredJson(key: string): unknown {
  const text = readStoredText(key)
  if (text === null) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export function writeStoredJson(key: string, value: unknown): boolean {
  return writeStoredText(key, JSON.stringify(value))
}
