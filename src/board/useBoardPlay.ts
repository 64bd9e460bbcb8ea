/*
 * Holds the state of play on a board and turns taps into selections or requested moves. A tap on a
 * piece of the side to move selects it; any other tap looks up its square in the move map of the
 * selected piece and asks the host through `onMove`. The host answers with `makeMove`, which
 * changes the position. Changes of position drop a selected square first and redraw last, and the
 * lift catches up with the selection whenever it is sampled.
 */
import { computed, shallowReactive, shallowRef } from 'vue'
import { getSide } from '@/core/board/pieces'
import { getPiece } from '@/core/board/position'
import { toIndex } from '@/core/game/steps'
import { type MoveCord, MoveType, type Point } from '@/core/types'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { BoardPosition } from './boardPosition'
import { type BoardSelection, NO_SELECTION } from './boardSelection'
import { SelectionLift } from './motion/selectionLift'
import type { BoardRules } from './rules/boardRules'
import { isSameSquare } from './squares'

export interface BoardPlayOptions {
  rules(): BoardRules
  isEditing(): boolean
  /** The selected piece rises instead of getting a frame. */
  liftsSelection(): boolean
  redraw(): void
  onSelect(): void
  onMove(from: Point, to: Point): void
}

/** The position that a board shows, what is selected on it, and the taps that make moves. */
export function useBoardPlay(options: BoardPlayOptions) {
  const isMotionReduced = useReducedMotion()
  // Only replacing a field of the position is tracked, not a change inside the value it holds.
  const position = shallowReactive(new BoardPosition(() => isMotionReduced.value))
  const selection = shallowRef<BoardSelection>(NO_SELECTION)
  const lift = new SelectionLift()

  const selectedPos = computed(() =>
    selection.value.kind === 'square' ? selection.value.square : null,
  )
  // Null while editing or with no square selected, so a tap then finds no move to ask for.
  const moveMap = computed(() =>
    selectedPos.value && !options.isEditing()
      ? options.rules().moveMap(position.chessBoard, selectedPos.value, position.turn)
      : null,
  )

  function select(next: BoardSelection): void {
    selection.value = next
    if (next.kind === 'square') options.onSelect()
    options.redraw()
  }

  // Leaves other kinds of selection alone, and leaves the redrawing to its callers.
  function deselectSquare(): void {
    if (selection.value.kind === 'square') selection.value = NO_SELECTION
  }

  /** Throws at a text that the game can't read, and then changes nothing. */
  function setFen(fen: string): void {
    const { board, turn } = options.rules().parseFen(fen)
    deselectSquare()
    position.setPosition(board, turn)
    options.redraw()
  }

  /** `result` is what a covered piece turns out to be. */
  function makeMove(move: MoveCord, result?: number): void {
    // After the move the selected square may be empty or hold another piece.
    deselectSquare()
    position.makeMove(move, result)
    options.redraw()
  }

  function undoMove(move: MoveCord, captured?: number): void {
    deselectSquare()
    position.undoMove(move, captured)
    options.redraw()
  }

  /** The board doesn't move the piece: the host knows whether the move counts. */
  function tapSquare(square: Point): void {
    const piece = getPiece(position.chessBoard, square)
    if (piece !== 0 && getSide(piece) === position.turn) {
      // Has to be compared before `select`, after which the two squares would always be the same.
      const isAgain = isSameSquare(square, selectedPos.value)
      select({ kind: 'square', square })
      if (isAgain && options.liftsSelection()) pressLift()
      return
    }
    // Both are read before `deselectSquare` empties them. A square without an entry, or with
    // another type, only ends the selection.
    const from = selectedPos.value
    const type = moveMap.value?.[toIndex(square)]
    if (from && (type === MoveType.NORMAL || type === MoveType.CAPTURE))
      options.onMove(from, square)
    deselectSquare()
    options.redraw()
  }

  function pressLift(): void {
    const time = performance.now()
    // The lift must know the selected square before it is pressed, and both steps share one time.
    syncSelectionLift(time)
    lift.press(time, isMotionReduced.value)
  }

  function syncSelectionLift(time: number): void {
    const square = options.liftsSelection() ? selectedPos.value : null
    // An empty square can be selected, but there is nothing on it to lift.
    const isOccupied = getPiece(position.chessBoard, square) !== 0
    lift.select(isOccupied ? square : null, time, isMotionReduced.value)
  }

  /** The lifted pieces at this moment. */
  function sampleLift(time: number) {
    syncSelectionLift(time)
    return lift.sample(time)
  }

  return {
    position,
    selection,
    selectedPos,
    moveMap,
    select,
    deselectSquare,
    setFen,
    makeMove,
    undoMove,
    tapSquare,
    sampleLift,
    resetSelectionLift: () => lift.reset(),
  }
}
