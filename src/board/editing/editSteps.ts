import { getPiece } from '@/core/board/position'
import type { BoardArray, MoveCord, Point } from '@/core/types'
import { type BoardSelection, NO_SELECTION } from '../boardSelection'
import type { DragSource } from '../input/pieceDrag'
import { isSameSquare, type Spot } from '../squares'
import type { TraySlot } from './trayLayout'

/** What a gesture does to a position that is being set up. */
export type EditStep =
  | { kind: 'nothing' }
  | { kind: 'select'; selection: BoardSelection }
  | { kind: 'place'; square: Point; piece: number; slot: TraySlot; isDropped: boolean }
  | { kind: 'move'; move: MoveCord; isDropped: boolean }
  /** Without a drop point the piece leaves from its square. */
  | { kind: 'remove'; square: Point; dropPoint?: Spot }

const NOTHING: EditStep = { kind: 'nothing' }
const DESELECT: EditStep = { kind: 'select', selection: NO_SELECTION }

export function stepOfBoardTap(
  square: Point,
  board: BoardArray,
  selection: BoardSelection,
): EditStep {
  if (selection.kind === 'square') {
    return isSameSquare(selection.square, square)
      ? { kind: 'remove', square }
      : { kind: 'move', move: [selection.square, square], isDropped: false }
  }
  if (getPiece(board, square) !== 0)
    return { kind: 'select', selection: { kind: 'square', square } }
  if (selection.kind === 'none') return NOTHING
  const { piece, slot } = selection
  return { kind: 'place', square, piece, slot, isDropped: false }
}

/** `tapped` is null beside the slots; a slot without a piece left can't be taken. */
export function stepOfTrayTap(
  tapped: { slot: TraySlot; piece: number; isExhausted: boolean } | null,
  selection: BoardSelection,
): EditStep {
  if (selection.kind === 'square') return { kind: 'remove', square: selection.square }
  if (!tapped) return DESELECT
  if (tapped.isExhausted) return NOTHING
  const { slot, piece } = tapped
  const isSelected = selection.kind === 'tray' && isSameSquare(selection.slot, slot)
  return isSelected ? DESELECT : { kind: 'select', selection: { kind: 'tray', slot, piece } }
}

/** `square` is null off the board, where a piece of the board is thrown away. */
export function stepOfDrop(source: DragSource, square: Point | null, dropPoint: Spot): EditStep {
  if (source.kind === 'tray') {
    const { piece, slot } = source
    return square ? { kind: 'place', square, piece, slot, isDropped: true } : NOTHING
  }
  if (!square) return { kind: 'remove', square: source.from, dropPoint }
  if (isSameSquare(square, source.from)) return NOTHING
  return { kind: 'move', move: [source.from, square], isDropped: true }
}

export function stepOfRightClick(square: Point | null, board: BoardArray): EditStep {
  return square && getPiece(board, square) !== 0 ? { kind: 'remove', square } : DESELECT
}
