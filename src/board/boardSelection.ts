import type { Point } from '@/core/types'
import type { TraySlot } from './editing/trayLayout'

/** What the user has picked up with a tap: one thing at a time. */
export type BoardSelection =
  | { kind: 'none' }
  | { kind: 'square'; square: Point }
  | { kind: 'tray'; slot: TraySlot; piece: number }

export const NO_SELECTION: BoardSelection = { kind: 'none' }
