/*
 * Carries out what a user does while setting up a position. Taps, right clicks and drops become an
 * `EditStep`, which `run` applies to the position and the selection shared with `play`.
 * `movePiece`, `setPiece` and `removePiece` change the board, play the sound and redraw, but don't
 * report the edit: their caller has to call `emitEditBoard` afterwards. `placeFromTray` and
 * `setTurnSide` report it themselves.
 */
import { computed, onBeforeUnmount, onMounted, shallowRef, watch } from 'vue'
import { getPiece } from '@/core/board/position'
import { toIndex } from '@/core/game/steps'
import type { MoveCord, Point, Side } from '@/core/types'
import { NO_SELECTION } from '../boardSelection'
import type { DragSource } from '../input/pieceDrag'
import type { BoardRules } from '../rules/boardRules'
import { isSameSquare, type Spot } from '../squares'
import type { useBoardPlay } from '../useBoardPlay'
import {
  type EditStep,
  stepOfBoardTap,
  stepOfDrop,
  stepOfRightClick,
  stepOfTrayTap,
} from './editSteps'
import { type TraySlot, traySlotCenter } from './trayLayout'
import type { useTray } from './useTray'

export interface BoardEditingOptions {
  play: ReturnType<typeof useBoardPlay>
  tray: ReturnType<typeof useTray>
  rules(): BoardRules
  /** A board behind another screen leaves the keys alone. */
  isShown(): boolean
  redraw(): void
  playEditSound(capture: boolean): void
  /** Told once for each change that a user makes. */
  onEdit(fen: string): void
}

/** Sets up a position: pieces move anywhere, come from the tray and go back to it. */
export function useBoardEditing(options: BoardEditingOptions) {
  const { play, tray, rules, redraw } = options
  const { position, selection } = play
  /** The square under the mouse, where a piece of the tray would go. */
  const hoverSquare = shallowRef<Point | null>(null)

  const hoverGhost = computed(() => {
    const square = hoverSquare.value
    if (!square || selection.value.kind !== 'tray') return null
    // An occupied square shows no ghost, though a drop from the tray may still replace its piece.
    if (getPiece(position.chessBoard, square) !== 0) return null
    return { square, piece: selection.value.piece }
  })
  watch(hoverGhost, redraw)

  function hover(square: Point | null): void {
    // Squares are compared by content, since a new array for the same square would count as a
    // change and cause a needless redraw.
    if (!isSameSquare(square, hoverSquare.value)) hoverSquare.value = square
  }

  function clearTraySelection(): void {
    if (selection.value.kind === 'tray') selection.value = NO_SELECTION
    redraw()
  }

  // Turns true when, for example, the last piece of the selected kind has been placed; the watcher
  // then lets go of it, so the next tap can't place one too many.
  const isSelectionUsedUp = computed(
    () => selection.value.kind === 'tray' && tray.isTraySlotDisabled(selection.value.piece),
  )
  watch(isSelectionUsedUp, (isUsedUp) => isUsedUp && clearTraySelection())

  function letGoOnEscape(event: KeyboardEvent): void {
    // A key press that another listener has already handled is left alone.
    if (event.key !== 'Escape' || event.defaultPrevented) return
    if (selection.value.kind !== 'tray' || !options.isShown()) return
    event.preventDefault()
    clearTraySelection()
  }
  onMounted(() => window.addEventListener('keydown', letGoOnEscape))
  onBeforeUnmount(() => window.removeEventListener('keydown', letGoOnEscape))

  function emitEditBoard(): void {
    // Reads the position as it is now, so it must run after the change.
    options.onEdit(rules().formatFen(position.chessBoard, position.turn))
  }

  /** Answers false, and does nothing, where the game has no place for the piece. */
  function movePiece([from, to]: MoveCord, isDropped = false): boolean {
    // The rules may answer with another piece than the one that left, and with 0 where it can't
    // stand.
    const piece = rules().pieceForSquare(getPiece(position.chessBoard, from), toIndex(to))
    if (piece === 0) return false
    // Asked before the move, after which the target holds the moved piece and every move would
    // sound like a capture.
    const isCapture = getPiece(position.chessBoard, to) !== 0
    position.movePiece([from, to], piece, isDropped)
    options.playEditSound(isCapture)
    redraw()
    return true
  }

  /** Unless `animate` is false the piece flies in, from its slot if not from another spot. */
  function setPiece(square: Point, piece: number, from: Spot | null = null, animate = true): void {
    const isCapture = getPiece(position.chessBoard, square) !== 0
    const flight = animate ? { from: from ?? tray.slotCenterOf(piece) } : undefined
    position.setPiece(square, piece, flight)
    options.playEditSound(isCapture)
    redraw()
  }

  /** The piece flies to its slot, from its square if not from another spot. */
  function removePiece(square: Point, from: Spot | null = null): void {
    const piece = getPiece(position.chessBoard, square)
    if (piece === 0) return
    position.removePiece(square, { from, to: tray.slotCenterOf(piece) })
    options.playEditSound(false)
    redraw()
  }

  function placeFromTray(
    square: Point,
    trayPiece: number,
    slot: TraySlot | null = null,
    animate = true,
  ): void {
    const piece = rules().pieceForSquare(trayPiece, toIndex(square))
    if (piece === 0) return
    // A given slot is where the flight starts; without one, the first slot that holds this piece
    // is looked up.
    const from = slot ? traySlotCenter(slot, tray.trayLayout.value) : tray.slotCenterOf(trayPiece)
    setPiece(square, piece, from, animate)
    emitEditBoard()
  }

  function setTurnSide(side: Side): void {
    // Choosing the side that is already to move is no edit and isn't reported.
    if (position.turn === side) return
    position.turn = side
    emitEditBoard()
    redraw()
  }

  function run(step: EditStep): void {
    switch (step.kind) {
      case 'select':
        play.select(step.selection)
        break
      case 'place':
        // A dropped piece is already under the pointer, so it doesn't fly in from its slot.
        placeFromTray(step.square, step.piece, step.slot, !step.isDropped)
        break
      case 'move':
        // The selection goes first, as its square is about to be empty. It is gone even if the
        // rules then refuse the move, which isn't reported.
        letGo(step.move[0])
        if (movePiece(step.move, step.isDropped)) emitEditBoard()
        break
      case 'remove':
        letGo(step.square)
        removePiece(step.square, step.dropPoint)
        emitEditBoard()
    }
  }

  function letGo(square: Point): void {
    if (isSameSquare(play.selectedPos.value, square)) play.deselectSquare()
  }

  /** What a drag from here takes along; `square` is null beside the board. */
  function pickUp(spot: Spot, square: Point | null): DragSource | null {
    const piece = getPiece(position.chessBoard, square)
    // A piece on the board comes before the tray; an empty square falls through to the slots.
    if (square && piece !== 0) return { kind: 'board', from: square, piece }
    const taken = tray.trayPieceAt(spot)
    return taken && !taken.isExhausted
      ? { kind: 'tray', slot: taken.slot, piece: taken.piece }
      : null
  }

  function drop(source: DragSource, square: Point | null, spot: Spot): void {
    // Needed here because a drop back on the starting square becomes a step that does nothing, and
    // `run` would leave the square selected.
    if (source.kind === 'board') play.deselectSquare()
    run(stepOfDrop(source, square, spot))
  }

  return {
    hover,
    hoverGhost,
    clearTraySelection,
    emitEditBoard,
    movePiece,
    setPiece,
    removePiece,
    placeFromTray,
    setTurnSide,
    pickUp,
    drop,
    // The board and the selection are read at the moment of the tap, so each step follows from
    // what the one before left behind.
    tapSquare: (square: Point) => run(stepOfBoardTap(square, position.chessBoard, selection.value)),
    tapTray: (spot: Spot) => run(stepOfTrayTap(tray.trayPieceAt(spot), selection.value)),
    rightClick: (square: Point | null) => run(stepOfRightClick(square, position.chessBoard)),
  }
}
