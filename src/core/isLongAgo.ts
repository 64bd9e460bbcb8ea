const LONG_MS = 30_000

/** Whether a game may have gone on at another device since. A clock that was set back tells nothing, so it may. */
export const isLongAgo = (time: number) => Math.abs(Date.now() - time) > LONG_MS
