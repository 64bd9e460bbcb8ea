import { clamp } from '@/core/numbers'

/** How far the columns around a board in the middle can give way; all in pixels. */
export interface CenterBoundary {
  displayWidth: number
  left: number
  leftMin: number
  leftMax: number
  boardMin: number
  boardHeightLimit: number
  divider: number
  rightMin: number
}

export interface CenterColumns {
  boardWidth: number
  leftWidth: number
  /** The same as shares of the display's width, as the settings keep them. */
  boardRatio: number
  leftRatio: number
}

/**
 * Columns for a board whose right edge is dragged to a share of the display's width. Once the board is
 * as high as its place it grows no more, and widens the left column instead.
 */
export function solveCenterDivider(boundary: CenterBoundary, value: number): CenterColumns {
  const { displayWidth, leftMin, leftMax, boardMin, boardHeightLimit, divider, rightMin } = boundary
  const target = value * displayWidth
  const boardLimit = (left: number) =>
    Math.min(boardHeightLimit, displayWidth - left - 2 * divider - rightMin)

  let leftWidth = boundary.left
  let boardWidth = target - leftWidth - divider
  if (boardWidth > boardLimit(leftWidth)) {
    boardWidth = clamp(boardWidth, boardMin, boardHeightLimit)
    leftWidth = clamp(target - divider - boardWidth, leftMin, leftMax)
    boardWidth = Math.min(boardWidth, boardLimit(leftWidth))
  }
  boardWidth = Math.max(boardMin, boardWidth)
  return {
    boardWidth,
    leftWidth,
    boardRatio: boardWidth / displayWidth,
    leftRatio: leftWidth / displayWidth,
  }
}
