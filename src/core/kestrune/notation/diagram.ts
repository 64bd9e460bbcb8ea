/*
 * Draws a position as text, with black's caption above and red's below, the side to move marked.
 * Rows of points alternate with connecting lines; pieces stand in brackets, and empty points show
 * the grid.
 */
import { f2n, fenIsB, fenToArray, trustedFen } from '../position/position'
import { defaultOptions, type NotationOptions } from './notation'

/**
 * Rows 4 and 5 border the river, where the inner files stop, hence ┴ and ┬.
 */
const gridRows = [
  ['┌', '┬', '┐'],
  ['├', '┼', '┤'],
  ['├', '┼', '┤'],
  ['├', '┼', '┤'],
  ['├', '┴', '┤'],
  ['├', '┬', '┤'],
  ['├', '┼', '┤'],
  ['├', '┼', '┤'],
  ['├', '┼', '┤'],
  ['└', '┴', '┘'],
]

const plainLine = ' │  │  │  │  │  │  │  │  │ '
const palaceTop = ' │  │  │  │＼│／│  │  │  │ '
const palaceBottom = ' │  │  │  │／│＼│  │  │  │ '
const river = ' │    楚  河          汉  界    │ '

/** What stands between a row and the one above it; nothing above the first. */
const connectors = [
  '',
  palaceTop,
  palaceBottom,
  plainLine,
  plainLine,
  river,
  plainLine,
  plainLine,
  palaceTop,
  palaceBottom,
]

/** The position drawn with characters. */
export function textBoard(fen: string, options: NotationOptions = defaultOptions): string {
  const position = trustedFen(fen)
  const black = fenIsB(position)
  const board = fenToArray(position)
  const rows = connectors.map((connector, row) => {
    const points = board.slice(9 * row, 9 * row + 9)
    const cells = points.map((letter, file) => drawPoint(letter, row, file, options))
    return (connector && `\n${connector}\n`) + cells.join('')
  })
  const diagram = `黑方${black ? ' 走棋方' : ''}\n\n${rows.join('')}\n\n红方${black ? '' : ' 走棋方'}`
  // Neighbouring empty points both bring a dash, and the pair becomes one line. Beside a piece the
  // dash is single and stays, as in "┬-[将]-┬".
  return diagram.replaceAll('--', '─')
}

function drawPoint(letter: string, row: number, file: number, options: NotationOptions): string {
  if (letter === '*') return drawEmpty(row, file)
  const code = f2n[letter] ?? 0
  // The low four bits are the kind, counted from 1. Kind 1 is figure 0 for red and figure 7 for
  // black, whose codes start at 32.
  const kind = code & 15
  const figures = options.ChineseChar.Piece
  return code < 32 ? `(${figures.charAt(kind - 1)})` : `[${figures.charAt(kind + 6)}]`
}

function drawEmpty(row: number, file: number): string {
  const [left, middle, right] = gridRows[row]
  // The outer dash becomes a space at the edge, so a point stays three characters wide.
  if (file === 0) return ` ${left}-`
  if (file === 8) return `-${right} `
  const isPalaceCentre = file === 4 && (row === 1 || row === 8)
  return `-${isPalaceCentre ? '※' : middle}-`
}
