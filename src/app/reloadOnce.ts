const RELOADED_KEY = 'telemetry_preload_reloaded'

/**
 * A part of the application that can't be loaded has usually been replaced by a newer release, which one reload brings.
 * Answers false where that didn't help before, or can't.
 */
export function reloadOnce(): boolean {
  // Without a network a reload may bring the browser's own error page in place of a working board.
  if (!navigator.onLine || !isFirstInTab()) return false
  window.location.reload()
  return true
}

/** False when the tab's storage refuses: a page that can't remember its reload would never stop. */
function isFirstInTab(): boolean {
  try {
    if (sessionStorage.getItem(RELOADED_KEY)) return false
    sessionStorage.setItem(RELOADED_KEY, '1')
    return true
  } catch {
    return false
  }
}
