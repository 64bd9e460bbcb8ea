/** The nearest element around this one that scrolls up and down now; never the page itself. */
export function findScroller(element: Element): HTMLElement | null {
  let box = findScrollBox(element)
  while (box && box.scrollHeight <= box.clientHeight + 1) box = findScrollBox(box)
  return box
}

/** The nearest element that may scroll, even if there isn't enough in it yet. */
export function findScrollBox(element: Element): HTMLElement | null {
  let parent = element.parentElement
  for (; parent && parent !== document.body; parent = parent.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(parent).overflowY)) return parent
  }
  return null
}
