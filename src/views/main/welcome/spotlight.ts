/** A place on the screen, in pixels of the window. */
export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

export interface Size {
  width: number
  height: number
}

/** Between a lit place and the ring around it. */
const GAP = 3
const RADIUS = 9
/** Between whatever lies on the board and its neighbours. */
const AIR = 12
const WINDOW_EDGE = 8

/** The path round a lit place. */
export function ringAround({ left, top, right, bottom }: Box): string {
  const arc = (x: number, y: number) => `a${RADIUS} ${RADIUS} 0 0 1 ${x} ${y}`
  const width = right - left + 2 * (GAP - RADIUS)
  const height = bottom - top + 2 * (GAP - RADIUS)
  return [
    `M${left - GAP + RADIUS} ${top - GAP}`,
    `h${width}${arc(RADIUS, RADIUS)}v${height}${arc(-RADIUS, RADIUS)}`,
    `h${-width}${arc(-RADIUS, -RADIUS)}v${-height}${arc(RADIUS, -RADIUS)}z`,
  ].join('')
}

/**
 * Where a card about the lit places lies: on the board, as near to the first of them as it can
 * without covering any. Where the board is too small for that, it goes up over the toolbar.
 */
export function placeCard(lit: readonly Box[], card: Size, board: Box, window: Size) {
  const [near = board] = lit
  const isBetween = near !== board && lit.some(({ right }) => right <= board.left)
  const wanted = isBetween ? centred(card, board) : placeBeside(near, card, board)
  const furthest = board.right - card.width
  // A card that is wider than the board reaches out at the side where it covers less.
  const lefts =
    furthest < board.left ? [furthest, board.left] : [clamp(wanted.left, board.left, furthest)]
  const highest = board.top + GAP
  const lowest = board.bottom - card.height - AIR
  const tops = [clamp(wanted.top, highest, lowest), highest, lowest, WINDOW_EDGE]
  const places = tops.flatMap((top) =>
    lefts.map((left) => ({
      left: clamp(left, WINDOW_EDGE, window.width - card.width - WINDOW_EDGE),
      top: clamp(top, WINDOW_EDGE, window.height - card.height - WINDOW_EDGE),
    })),
  )
  const covered = (place: { left: number; top: number }) =>
    coveredBy(toBox(place.left, place.top, card), lit)
  const [best] = places.toSorted((a, b) => covered(a) - covered(b))
  return best
}

function placeBeside(near: Box, card: Size, board: Box) {
  const { left } = near
  if (near.bottom <= board.top) return { left: left - GAP, top: near.bottom + GAP + AIR }
  if (near.top >= board.bottom) return { left: left - GAP, top: near.top - GAP - AIR - card.height }
  return left >= board.right ? { left, top: near.top - GAP } : centred(card, board)
}

const centred = (card: Size, { left, top, right, bottom }: Box) => ({
  left: (left + right - card.width) / 2,
  top: (top + bottom - card.height) / 2,
})

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(max, value))

const toBox = (left: number, top: number, { width, height }: Size): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})

/** In square pixels. */
function coveredBy(card: Box, lit: readonly Box[]): number {
  return lit.reduce((sum, { left, top, right, bottom }) => {
    const width = Math.min(card.right, right) - Math.max(card.left, left)
    const height = Math.min(card.bottom, bottom) - Math.max(card.top, top)
    return sum + Math.max(0, width) * Math.max(0, height)
  }, 0)
}
