/** What is shown of the elements that carry a mark for tours and hints. */
export function findMarked(mark: string): HTMLElement[] {
  const marked = document.querySelectorAll<HTMLElement>(`[data-tour="${mark}"]`)
  return [...marked].filter((element) => element.getClientRects().length > 0)
}

/** Has a tool of the toolbar show itself, to whoever reached the same thing from elsewhere. */
export function flashTool(mark: string): void {
  const colours = ['transparent', 'var(--now-wash)', 'transparent']
  findMarked(mark).at(0)?.animate({ backgroundColor: colours }, { duration: 700, iterations: 2 })
}
