import { findGrid } from './findGrid'
import { GridNetwork } from './gridNetwork'
import type { Picture } from './picture'
import { PieceNetwork } from './pieceNetwork'
import { readSquares } from './readSquares'
import { type Reading, settlePosition } from './settlePosition'
import { Weights } from './weights'

/** Below this, what looked like a board was something else. */
const LEAST_AGREEMENT = 0.85

/** The position that a picture shows; nothing when there is no board in it. */
export function recognizeBoard(picture: Picture): Reading | null {
  const weights = Weights.ofFile()
  const grid = findGrid(new GridNetwork(weights), picture)
  if (!grid || grid.agreement < LEAST_AGREEMENT) return null
  return settlePosition(readSquares(new PieceNetwork(weights), picture, grid.toPicture))
}
