let announce: () => void

/** Kept once the first screen is complete, a board with its pieces. Whatever nobody misses before waits for it. */
export const firstScreenShown = new Promise<void>((resolve) => (announce = resolve))

export const announceFirstScreen = () => announce()

/** The entry page's own words stay until there is something better to see. */
export const clearStartPage = () => document.querySelector('.start-up')?.remove()
