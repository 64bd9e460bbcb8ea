/*
 * Shares a given room between a board and the position editor's panel beside it, and sets the
 * height that the panel takes when docked below.
 */
import { clamp } from '@/core/numbers'

export const EDITOR_PANEL_MIN_HEIGHT = 122
export const EDITOR_PANEL_GAP = 8
/** What the position editor's panel needs under a board. */
export const DOCKED_EDITOR = EDITOR_PANEL_MIN_HEIGHT + EDITOR_PANEL_GAP

const SIDE_PANEL_MIN = 220
const SIDE_PANEL_MAX = 280
const SIDE_PANEL_GAP = 12

/** A board with the position editor's panel beside it. */
export interface EditorSplit {
  boardWidth: number
  boardHeight: number
  panelWidth: number
}

export function splitForEditor(width: number, height: number, heightRate: number): EditorSplit {
  const highestBoard = Math.max(0, height / heightRate)
  // The panel gets what the highest board leaves, within its limits. For 800 by 550 at rate 1.1,
  // the board may be 500, and the remaining 288 is cut to 280.
  const panelWidth = clamp(width - highestBoard - SIDE_PANEL_GAP, SIDE_PANEL_MIN, SIDE_PANEL_MAX)
  const boardWidth = Math.max(0, Math.min(highestBoard, width - panelWidth - SIDE_PANEL_GAP))
  return { boardWidth, boardHeight: boardWidth * heightRate, panelWidth }
}

export function widthOfSplit({ boardWidth, panelWidth }: EditorSplit): number {
  return boardWidth + SIDE_PANEL_GAP + panelWidth
}
