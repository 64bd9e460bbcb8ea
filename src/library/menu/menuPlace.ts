import type { AnchorBox } from '@/ui/popups/anchoredPosition'

interface Size {
  width: number
  height: number
}

const MARGIN = 8
const GAP = 8
/** From the arrow to the end of the menu that it stands at. */
const ARROW_INSET = 22

export interface MenuPlace {
  left: number
  top: number
  /** The tip of the arrow, for a menu at a button. */
  tip: { left: number; top: number } | null
}

/**
 * Where a menu opens. Under its button, or over it where the window ends, its arrow in the middle of
 * the button; or, for an anchor without a size, with a corner at the pointer.
 */
export function menuPlace(anchor: AnchorBox, menu: Size, viewport: Size): MenuPlace {
  const isPoint = anchor.left === anchor.right && anchor.top === anchor.bottom
  const wanted = isPoint
    ? placeAtPoint(anchor, menu, viewport)
    : placeAtButton(anchor, menu, viewport)
  const left = keepInside(wanted.left, menu.width, viewport.width)
  const top = keepInside(wanted.top, menu.height, viewport.height)
  const isBelow = top > anchor.top
  const tip = { left: centerOf(anchor), top: isBelow ? top : top + menu.height }
  return { left, top, tip: isPoint ? null : tip }
}

function placeAtButton(anchor: AnchorBox, menu: Size, viewport: Size) {
  const center = centerOf(anchor)
  const endAligned = center + ARROW_INSET - menu.width
  const below = anchor.bottom + GAP
  const above = anchor.top - GAP - menu.height
  const isTooLow = below + menu.height > viewport.height - MARGIN
  return {
    left: endAligned < MARGIN ? center - ARROW_INSET : endAligned,
    top: isTooLow && above >= MARGIN ? above : below,
  }
}

function placeAtPoint({ left, top }: AnchorBox, menu: Size, viewport: Size) {
  return {
    left: left + menu.width > viewport.width - MARGIN ? left - menu.width : left,
    top: top + menu.height > viewport.height - MARGIN ? top - menu.height : top,
  }
}

const centerOf = ({ left, right }: AnchorBox) => (left + right) / 2

const keepInside = (start: number, size: number, room: number) =>
  Math.round(Math.max(MARGIN, Math.min(start, room - MARGIN - size)))
