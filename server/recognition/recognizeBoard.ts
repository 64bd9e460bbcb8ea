import { findGrid } from './findGrid'
import { GridNetwork } from './gridNetwork'
import type { Picture } from './picture'
import { PieceNetwork } from './pieceNetwork'
import { readSquares } from './readSquares'
import { type Reading, settlePosition } from './settlePosition'
import { Weights } from './weights'

export interface Recognition extends Reading {
  /** Of such readings 98 in 100 are right on every square, as bench/recognition.bench.mjs measures. */
  isSure: boolean
}

/** Below this, what looked like a board was something else. */
const LEAST_AGREEMENT = 0.75
const SURE = { agreement: 0.95, certainty: 0.95 }

/** The position that a picture shows; nothing when there is no board in it. */
export function recognizeBoard(picture: Picture): Recognition | null {
  const weights = Weights.ofFile()
  const grid = findGrid(new GridNetwork(weights), picture)
  if (!grid || grid.agreement < LEAST_AGREEMENT) return null
  const squares = readSquares(new PieceNetwork(weights), picture, grid.toPicture)
  const reading = settlePosition(squares)
  const isSure = grid.agreement >= SURE.agreement && reading.certainty >= SURE.certainty
  return { ...reading, isSure }
}
