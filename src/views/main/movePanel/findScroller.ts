/** The nearest element around this one that scrolls up and down now; never the page itself. */
export function findScroller(element: Element): HTMLElement | null {
  let parent = element.parentElement
  for (; parent && parent !== document.body; parent = parent.parentElement) {
    const { overflowY } = getComputedStyle(parent)
    const canScroll = overflowY === 'auto' || overflowY === 'scroll'
    if (canScroll && parent.scrollHeight > parent.clientHeight + 1) return parent
  }
  return null
}
