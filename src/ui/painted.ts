/** A page that nobody sees paints nothing. */
const HIDDEN_PAGE_MS = 250

/** Waits until what has just changed on the page can be seen. */
export function painted(): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, HIDDEN_PAGE_MS)
    requestAnimationFrame(() => setTimeout(resolve))
  })
}
