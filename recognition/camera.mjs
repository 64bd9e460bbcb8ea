/**
 * Who looks at a board, from where, and how much of the picture it takes. Lengths are squares, counted from the
 * board's first crossing; heights run from the board towards the camera.
 */

const DEGREE = Math.PI / 180
const LONGEST_SIDES = [480, 1500]
/** Pixels a square, below which no one reads a character. */
const LEAST_SCALE = 17

export function randomCamera(chance, ratio, steepest) {
  const isAbove = chance.happens(0.3)
  const tilt = DEGREE * (isAbove ? chance.between(0, 10) : chance.between(0, steepest))
  const aside = DEGREE * (chance.happens(0.25) ? chance.between(-48, 48) : chance.around(22))
  const distance = chance.between(10, 34)
  const middle = [4 + chance.around(2), 4.5 * ratio + chance.around(2), 0]
  const viewer = [Math.sin(aside), Math.cos(aside)]
  const place = [
    middle[0] + distance * Math.sin(tilt) * viewer[0],
    middle[1] + distance * Math.sin(tilt) * viewer[1],
    distance * Math.cos(tilt),
  ]
  const right = [Math.cos(aside), -Math.sin(aside), 0]
  const down = [Math.cos(tilt) * viewer[0], Math.cos(tilt) * viewer[1], -Math.sin(tilt)]
  const away = [-Math.sin(tilt) * viewer[0], -Math.sin(tilt) * viewer[1], -Math.cos(tilt)]
  const roll = chance.around(0.14)

  const see = ([x, y]) => {
    const ray = [x - place[0], y - place[1], -place[2]]
    const depth = dot(ray, away) / distance
    const [u, v] = [dot(ray, right) / depth, dot(ray, down) / depth]
    return [u * Math.cos(roll) - v * Math.sin(roll), u * Math.sin(roll) + v * Math.cos(roll)]
  }
  /** Where on the board's plane something at this height is seen, and how much larger. */
  const lift = ([x, y], height) => {
    const scale = place[2] / (place[2] - height)
    return { x: place[0] + (x - place[0]) * scale, y: place[1] + (y - place[1]) * scale, scale }
  }
  return { see, lift }
}

const dot = (one, other) => one.reduce((sum, value, i) => sum + value * other[i], 0)

/** A picture's size and where in it the board's corners are. `shares` tells how much of it the board takes. */
export function randomFrame(chance, seen, shares) {
  const [left, right] = rangeOf(seen.map(([x]) => x))
  const [top, bottom] = rangeOf(seen.map(([, y]) => y))
  const [boardWidth, boardHeight] = [right - left, bottom - top]
  const longest = chance.between(...LONGEST_SIDES)
  const shape = chance.pick([3 / 4, 3 / 4, 4 / 3, 4 / 3, 9 / 16, 16 / 9, 1, 'cut', 'cut', 'cut'])
  const ratio = shape === 'cut' ? (boardWidth / boardHeight) * chance.between(0.8, 1.25) : shape
  const [width, height] = ratio < 1 ? [longest * ratio, longest] : [longest, longest / ratio]
  const share =
    shape === 'cut' ? chance.between(0.72, 0.92) : chance.between(...chance.pick(shares))
  const fitting = Math.min(width / boardWidth, height / boardHeight)
  const scale = Math.max(fitting * share, Math.min(LEAST_SCALE, fitting * 0.9))
  const x = (width - boardWidth * scale) * (0.5 + chance.around(0.45)) - left * scale
  const y = (height - boardHeight * scale) * (0.5 + chance.around(0.45)) - top * scale
  return {
    width: Math.round(width),
    height: Math.round(height),
    scale,
    corners: seen.map((point) => [x + point[0] * scale, y + point[1] * scale]),
  }
}

function rangeOf(values) {
  return [Math.min(...values), Math.max(...values)]
}
