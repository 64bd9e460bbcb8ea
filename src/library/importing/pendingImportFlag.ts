const KEY = 'pending-cbl-import'

/** Marks for this tab that an import waits in the database, which can't be asked at once. */
export function hasPendingImport(): boolean {
  try {
    return sessionStorage.getItem(KEY) === '1'
  } catch {
    return false
  }
}

export function markPendingImport(): void {
  sessionStorage.setItem(KEY, '1')
}

export function unmarkPendingImport(): void {
  try {
    sessionStorage.removeItem(KEY)
  } catch {
    // Without this storage nothing was marked.
  }
}
