import { findMarked } from '../tourMarks'
import type { Box } from './spotlight'

/** Keeps the rings around places at the edge of the window in sight. */
const EDGE = 5

/** Where the elements with a mark are seen: what scrolls away under the edge of its panel isn't. */
export function markedPlaces(mark: string): Box[] {
  return findMarked(mark).flatMap((element) => {
    const own = element.getBoundingClientRect()
    const around = surroundings(element).getBoundingClientRect()
    const box = {
      left: Math.max(own.left, around.left, EDGE),
      top: Math.max(own.top, around.top, EDGE),
      right: Math.min(own.right, around.right, window.innerWidth - EDGE),
      bottom: Math.min(own.bottom, around.bottom, window.innerHeight - EDGE),
    }
    return box.left < box.right && box.top < box.bottom ? [box] : []
  })
}

/** The next element outside that has a place of its own. */
function surroundings(element: Element): Element {
  let around = element.parentElement
  while (around && around.getClientRects().length === 0) around = around.parentElement
  return around ?? element
}

/** Of the board itself, without the air that its picture has around it. */
export function boardPlace(): Box {
  const board = document.querySelector('.board-slab') ?? document.body
  return placeAround([board.getBoundingClientRect()])
}

type Rect = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>

/** The smallest place that holds them all. */
export function placeAround(rects: readonly Rect[]): Box {
  return {
    left: Math.min(...rects.map(({ left }) => left)),
    top: Math.min(...rects.map(({ top }) => top)),
    right: Math.max(...rects.map(({ left, width }) => left + width)),
    bottom: Math.max(...rects.map(({ top, height }) => top + height)),
  }
}
