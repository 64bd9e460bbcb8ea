const PATIENCE_MS = 10_000
/** An iteration takes a few times as long as all before it together. */
const NEXT_ITERATION = 10

/**
 * Notices an engine that fell silent for good in the middle of a search. The caller tells when a search
 * begins and ends and when a line of it comes, and replaces the engine.
 */
export function createSearchGuard(onStuck: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let startedAt = 0
  /** Milliseconds; 0 without a limit of time. */
  let movetime = 0

  function begin(limit: number): void {
    startedAt = performance.now()
    movetime = Math.max(0, limit)
    wait(PATIENCE_MS)
  }

  /** From now on silence may be deep thought, as long as there is time for it. */
  function hear(): void {
    const spent = performance.now() - startedAt
    if (movetime > 0) wait(movetime - spent + PATIENCE_MS)
    else wait(Math.max(PATIENCE_MS, spent * NEXT_ITERATION))
  }

  function wait(delay: number): void {
    end()
    timer = setTimeout(fire, delay)
  }

  /** Browsers slow hidden pages down, the engine's worker too. */
  function fire(): void {
    if (document.visibilityState === 'hidden') wait(PATIENCE_MS)
    else onStuck()
  }

  function end(): void {
    clearTimeout(timer)
  }

  return { begin, hear, end }
}
