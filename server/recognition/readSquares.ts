import { type Homography, moveRectangle } from './homography'
import { type Picture, samplePicture, shrink } from './picture'
import { KINDS, type PieceNetwork, SQUARES, SQUARE_SIDE, SQUARE_VALUES } from './pieceNetwork'

/** The network sees a little more than one square. */
const PIXELS_A_SQUARE = 30

/** How likely each kind is on each square, row by row as the picture shows them. */
export function readSquares(
  network: PieceNetwork,
  picture: Picture,
  toPicture: Homography,
): Float32Array[] {
  const sharp = shrink(picture, Math.floor(longestStep(toPicture) / PIXELS_A_SQUARE))
  const squares = new Float32Array(SQUARES * SQUARE_VALUES)
  const step = 1 / PIXELS_A_SQUARE
  for (let square = 0; square < SQUARES; square++) {
    const left = (square % 9) + (0.5 - SQUARE_SIDE / 2) * step
    const top = Math.floor(square / 9) + (0.5 - SQUARE_SIDE / 2) * step
    const window = { left, top, step, size: SQUARE_SIDE }
    samplePicture(sharp, toPicture, window, 'edge', squares, square * SQUARE_VALUES)
  }
  const chances = network.read(squares)
  return Array.from({ length: SQUARES }, (_, square) =>
    chances.subarray(square * KINDS.length, (square + 1) * KINDS.length),
  )
}

/** From one line to the next, on the side of the board that is largest in the picture. */
function longestStep(toPicture: Homography): number {
  const seen = moveRectangle(toPicture, [0, 0], [8, 9])
  return Math.max(
    ...seen.map(([x, y], i) => {
      const [nextX, nextY] = seen[(i + 1) % 4]
      return Math.hypot(nextX - x, nextY - y) / (i % 2 === 0 ? 8 : 9)
    }),
  )
}
