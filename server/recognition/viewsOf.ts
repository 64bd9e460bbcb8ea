import { VIEW } from './gridNetwork'
import { type Homography, scaleAndShift } from './homography'
import type { Picture } from './picture'

/** Of the longer side: how large the parts are in which a smaller board is searched. */
const PARTS = [0.65, 0.4]
/**
 * On a long screen even smaller boards are pictures of their own, as in a chat. Nobody sits to the left and right of
 * them.
 */
const SMALL_PART = 0.25
const LONG_SCREEN = 1.6

export const UPRIGHT: Homography = [1, 0, 0, 0, 1, 0, 0, 0, 1]
/** Players may sit to the left and right. */
export const ASIDE: Homography = [0, 1, 0, -1, 0, VIEW, 0, 0, 1]

interface Search {
  /** From view to picture. */
  views: Homography[]
  turns: readonly Homography[]
}

/**
 * Where a board may be: in the whole picture; then in its parts, since a board may be far away, or one picture
 * in a chat.
 */
export function* viewsOf({ width, height }: Picture): Generator<Search> {
  const longer = Math.max(width, height)
  const partsOf = (side: number) =>
    startsOf(height, side).flatMap((top) =>
      startsOf(width, side).map((left) => scaleAndShift(side / VIEW, left, top)),
    )
  const turns = [UPRIGHT, ASIDE]
  yield { views: [scaleAndShift(longer / VIEW, 0, 0)], turns }
  for (const part of PARTS) yield { views: partsOf(part * longer), turns }
  const small = SMALL_PART * longer
  // With fewer pixels a board couldn't be read.
  const isReadable = small >= VIEW
  if (isReadable && longer >= LONG_SCREEN * Math.min(width, height)) {
    yield { views: partsOf(small), turns: [UPRIGHT] }
  }
}

/** Parts of a line that overlap by half or more. What is shorter than a part lies in its middle. */
function startsOf(length: number, part: number): number[] {
  const room = length - part
  if (room <= 0) return [room / 2]
  const steps = Math.ceil(room / (part / 2))
  return Array.from({ length: steps + 1 }, (_, step) => (room * step) / steps)
}
