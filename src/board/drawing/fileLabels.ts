/*
 * Decides which file numbers are visible and draws them beside the first and last rows.
 * `visibleFileLabels` filters a fixed list against the position, and its result goes into the
 * scene that `drawFileLabels` paints. Texts with an entry in `NUMERAL_STROKES` are drawn as paths,
 * so they don't depend on a font; the others are drawn as text.
 */
import { BOARD_FILES, BOARD_ROWS, getPiece } from '@/core/board/position'
import type { BoardArray, Point } from '@/core/types'
import type { BoardGeometry } from '../geometry'
import { isSameSquare, type Spot, squareCenter } from '../squares'
import type { BoardStage, Pen } from './boardStage'
import { NUMERAL_STROKES } from './numerals'

/** The number of a file, beside the square where the file ends. */
export interface FileLabel {
  text: string
  square: Point
  /** From there to the number, in steps of the grid. */
  shift: number
}

export interface FileLabelScene {
  labels: readonly FileLabel[]
  isOnDark: boolean
}

const SIZE = 15
const STROKE_WIDTH = 1.9
const RIM_WIDTH = 1
/** Each player counts from the right. */
const LABELS: readonly FileLabel[] = Object.keys(NUMERAL_STROKES).flatMap((numeral, index) => [
  { text: String(index + 1), square: [index, 0], shift: -0.3 },
  { text: numeral, square: [BOARD_FILES - 1 - index, BOARD_ROWS - 1], shift: 0.35 },
])

const INK_ON_LIGHT = { fill: 'rgba(122, 87, 51, 0.8)', rim: 'rgba(255,255,255,0.5)' }
const INK_ON_DARK = { fill: 'rgba(255, 250, 240, 0.7)', rim: 'rgba(0, 0, 0, 0.35)' }

/**
 * Without those that a piece covers, or the mark that one left behind: what is left of them looks like dirt under its
 * rim.
 */
export function visibleFileLabels(
  board: BoardArray,
  marked: Point | null,
  { gridHeight, pieceWidth }: Pick<BoardGeometry, 'gridHeight' | 'pieceWidth'>,
): FileLabel[] {
  return LABELS.filter(({ square, shift }) => {
    const isTaken = getPiece(board, square) !== 0 || isSameSquare(square, marked)
    // On a taken square a number stays only if it clears the piece. With a grid of 54 and pieces
    // 20 wide the limit is 17.5: a shift of 0.35 reaches 18.9 and stays, one of 0.3 reaches 16.2
    // and goes.
    return !isTaken || Math.abs(shift) * gridHeight > (pieceWidth + SIZE) / 2
  })
}

export function drawFileLabels(
  pen: Pen,
  { geometry, view }: BoardStage,
  { labels, isOnDark }: FileLabelScene,
): void {
  const ink = isOnDark ? INK_ON_DARK : INK_ON_LIGHT
  pen.font = `bold ${SIZE}px Arial, sans-serif`
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.fillStyle = ink.fill
  for (const { text, square, shift } of labels) {
    // The shift is added to the row, so the number goes through the same geometry and view as its
    // square.
    const center = squareCenter([square[0], square[1] + shift], geometry, view)
    const strokes = NUMERAL_STROKES[text]
    if (strokes) drawStrokes(pen, strokes, center, ink)
    else drawText(pen, text, center, ink)
  }
}

function drawText(pen: Pen, text: string, { x, y }: Spot, ink: typeof INK_ON_LIGHT): void {
  pen.lineWidth = RIM_WIDTH
  pen.strokeStyle = ink.rim
  pen.strokeText(text, x, y)
  pen.fillText(text, x, y)
}

function drawStrokes(pen: Pen, strokes: string, { x, y }: Spot, ink: typeof INK_ON_LIGHT): void {
  const path = new Path2D(strokes)
  const scale = SIZE / 100
  pen.save()
  // The path starts at its upper left corner, so half the size is taken off to centre it.
  pen.translate(x - SIZE / 2, y - SIZE / 2)
  pen.scale(scale, scale)
  // Widths are divided by the scale because the pen is scaled too. The first stroke is 2.9 wide
  // and the second 1.9, which leaves a rim of 0.5 on either side, as much as the text's outline
  // shows outside its letters.
  pen.lineWidth = (STROKE_WIDTH + RIM_WIDTH) / scale
  pen.strokeStyle = ink.rim
  pen.stroke(path)
  pen.lineWidth = STROKE_WIDTH / scale
  pen.strokeStyle = ink.fill
  pen.stroke(path)
  pen.restore()
}
