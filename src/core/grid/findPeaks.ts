/** A place where a line may run. */
export interface Peak {
  /** Pixels; whole numbers are the middles of pixels. */
  pos: number
  /** Height of the profile there. */
  strength: number
}

const MIN_REACH = 4
const REACH_OF_LENGTH = 0.012
const MIN_HEIGHT = 0.1
const HEIGHT_OF_HIGHEST = 0.35
/** So much of the profile is lower than what counts as its highest: a single pixel row may be anything. */
const HIGHEST_QUANTILE = 0.99

/** Finds the narrow summits of a profile. Wide ones are frames, shadows or the ground itself. */
export function findPeaks(profile: Float64Array): Peak[] {
  const reach = Math.max(MIN_REACH, Math.round(REACH_OF_LENGTH * profile.length))
  const ground = slide(slide(profile, reach, Math.min), reach, Math.max)
  const heights = profile.map((value, i) => Math.max(0, value - ground[i]))
  const highest = heights.toSorted()[Math.floor(HIGHEST_QUANTILE * (heights.length - 1))]
  const threshold = Math.max(MIN_HEIGHT, HEIGHT_OF_HIGHEST * highest)

  const peaks: Peak[] = []
  for (let start = 0; start < heights.length; start++) {
    if (heights[start] < threshold) continue
    const end = endOfRun(heights, start, threshold)
    peaks.push({
      pos: centreOfMass(heights, start, end),
      strength: Math.max(...profile.subarray(start, end + 1)),
    })
    start = end
  }
  return peaks
}

/** For each place the least or greatest value within its reach. */
function slide(
  values: Float64Array,
  reach: number,
  pick: (...values: number[]) => number,
): Float64Array {
  return values.map((_, i) => pick(...values.subarray(Math.max(0, i - reach), i + reach + 1)))
}

/** A single low value doesn't end a line. */
function endOfRun(heights: Float64Array, start: number, threshold: number): number {
  let end = start
  for (;;) {
    if (heights[end + 1] >= threshold) end += 1
    else if (heights[end + 2] >= threshold) end += 2
    else return end
  }
}

function centreOfMass(heights: Float64Array, start: number, end: number): number {
  let mass = 0
  let moment = 0
  for (let i = start; i <= end; i++) {
    mass += heights[i]
    moment += heights[i] * i
  }
  return moment / mass
}
