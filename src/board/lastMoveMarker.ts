import type { SkinDescriptor } from '@/services/skinRecord'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from './geometry'
import { DEFAULT_PIECE_DISC, type PieceDisc } from './pieceDisc'

/** The marker's box is this many piece widths wide. */
export const MARKER_SCALE = 1.2

/** Who draws the mark of the last move: "static" leaves it to the board, the others to a `LastMoveHalo` over it. */
export type LastMoveMarkerMode = 'halo' | 'spin' | 'static'

export interface MarkerPlacement {
  cx: number
  cy: number
  size: number
  /** Percent of the marker's box. */
  ringRadius: number
}

export interface BoxPercent {
  left: number
  top: number
  width: number
  height: number
}

export function lastMoveMarkerMode(
  setting: string | null | undefined,
  boardSkin: Pick<SkinDescriptor, 'toSpin'> | null | undefined,
): LastMoveMarkerMode {
  if (setting === 'halo') return 'halo'
  return boardSkin?.toSpin ? 'spin' : 'static'
}

/** Lays the ring round the body of a piece whose picture of this width is centred on (cx, cy). */
export function markerPlacement(
  cx: number,
  cy: number,
  width: number,
  disc: PieceDisc = DEFAULT_PIECE_DISC,
): MarkerPlacement {
  return {
    cx: cx + disc.dx * width,
    cy: cy + disc.dy * width,
    size: MARKER_SCALE * width,
    ringRadius: Math.round((disc.r / MARKER_SCALE) * 1000) / 10,
  }
}

/** A square on the reference board, in percent of the board. */
export function markerBoxPercent(
  cx: number,
  cy: number,
  size: number,
  width = REFERENCE_BOARD_WIDTH,
  height = REFERENCE_BOARD_HEIGHT,
): BoxPercent {
  return {
    left: percent(cx - size / 2, width),
    top: percent(cy - size / 2, height),
    width: percent(size, width),
    height: percent(size, height),
  }
}

export function boxStyle({ left, top, width, height }: BoxPercent) {
  return { left: `${left}%`, top: `${top}%`, width: `${width}%`, height: `${height}%` }
}

function percent(part: number, whole: number): number {
  return Math.round((part / whole) * 100_000) / 1000
}
