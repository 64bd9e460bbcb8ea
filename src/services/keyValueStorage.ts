import { readJson } from '@/core/records/jsonValue'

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
export const readStoredJson = (key: string) => readJson(readStoredText(key))

export function writeStoredJson(key: string, value: unknown): boolean {
  return writeStoredText(key, JSON.stringify(value))
}

/** A sign-in changes several keys, and each of them comes as an event of its own. */
const FOLLOW_DELAY_MS = 50

/** Calls when other pages may have changed what is stored. */
export function watchOtherPages(follow: () => void): void {
  if (typeof window === 'undefined') return
  let timer: ReturnType<typeof setTimeout> | undefined
  window.addEventListener('storage', () => {
    clearTimeout(timer)
    timer = setTimeout(follow, FOLLOW_DELAY_MS)
  })
  // A page that the browser kept while another was open has missed the events.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) follow()
  })
}
