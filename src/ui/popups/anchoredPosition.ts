interface Size {
  width: number
  height: number
}

export interface AnchorBox {
  left: number
  top: number
  right: number
  bottom: number
}

export interface AnchoredPlacement {
  left: number
  top: number
  placement: 'above' | 'below' | 'left' | 'right' | 'clamped'
}

export interface AnchorOptions {
  /** Free space kept towards the edges of the viewport. */
  margin?: number
  gap?: number
  align?: 'start' | 'center' | 'end'
  prefer?: 'above' | 'below'
}

/**
 * Places a popover next to the control that opened it: below or above where it fits, else beside it,
 * else on the side with more room, moved into the viewport.
 */
export function anchoredPosition(
  anchor: AnchorBox,
  popover: Size,
  viewport: Size,
  { margin = 8, gap = 6, align = 'start', prefer = 'below' }: AnchorOptions = {},
): AnchoredPlacement {
  const width = Math.max(0, Math.min(popover.width, viewport.width - 2 * margin))
  const { height } = popover
  const left = clamp(alignedLeft(anchor, width, align), margin, viewport.width - margin - width)
  const lowest = viewport.height - margin - height

  const below = anchor.bottom + gap
  const above = anchor.top - gap - height
  const fitsBelow = below <= lowest
  const fitsAbove = above >= margin
  if (fitsAbove && (prefer === 'above' || !fitsBelow))
    return { left, top: above, placement: 'above' }
  if (fitsBelow) return { left, top: below, placement: 'below' }

  const beside = clamp(anchor.top, margin, lowest)
  const leftOf = anchor.left - gap - width
  if (leftOf >= margin) return { left: leftOf, top: beside, placement: 'left' }
  const rightOf = anchor.right + gap
  if (rightOf + width <= viewport.width - margin) {
    return { left: rightOf, top: beside, placement: 'right' }
  }

  const moreRoomBelow = viewport.height - anchor.bottom >= anchor.top
  const top = clamp(moreRoomBelow ? below : above, margin, lowest)
  return { left, top, placement: 'clamped' }
}

function alignedLeft(anchor: AnchorBox, width: number, align: AnchorOptions['align']): number {
  if (align === 'end') return anchor.right - width
  if (align === 'center') return (anchor.left + anchor.right - width) / 2
  return anchor.left
}

/** The lower limit wins where the two cross. */
function clamp(value: number, lowest: number, highest: number): number {
  return Math.max(lowest, Math.min(value, highest))
}
