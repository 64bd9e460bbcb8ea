/** Has a tool of the toolbar show itself, to whoever reached the same thing from elsewhere. */
export function flashTool(tour: string): void {
  const places = document.querySelectorAll<HTMLElement>(`[data-tour="${tour}"]`)
  const shown = [...places].find((element) => element.getClientRects().length > 0)
  const colours = ['transparent', 'var(--now-wash)', 'transparent']
  shown?.animate({ backgroundColor: colours }, { duration: 700, iterations: 2 })
}
