import { VIEW } from './gridNetwork'
import { type Homography, scaleAndShift } from './homography'
import type { Picture } from './picture'

/** Of the longer side: how large the parts are in which a smaller board is searched. */
const PARTS = [0.65, 0.4]

/**
 * Where a board may be, from view to picture: in the whole picture; then in its parts, since a board may be
 * far away, or one picture in a chat.
 */
export function* viewsOf({ width, height }: Picture): Generator<Homography[]> {
  const longer = Math.max(width, height)
  yield [scaleAndShift(longer / VIEW, 0, 0)]
  for (const part of PARTS) {
    const side = part * longer
    yield startsOf(height, side).flatMap((top) =>
      startsOf(width, side).map((left) => scaleAndShift(side / VIEW, left, top)),
    )
  }
}

/** Parts of a line that overlap by half or more. What is shorter than a part lies in its middle. */
function startsOf(length: number, part: number): number[] {
  const room = length - part
  if (room <= 0) return [room / 2]
  const steps = Math.ceil(room / (part / 2))
  return Array.from({ length: steps + 1 }, (_, step) => (room * step) / steps)
}
