import { SkinPackError } from '@/core/archive/skinPackError'
import type { BoardGrid } from '@/core/grid/detectBoardGrid'
import { isFiniteNumber } from '@/core/numbers'

/** Where another program's board picture has its pieces, in pixels. */
export interface SetIni {
  /** Upper left corner of the first piece. */
  PieceLeft: number
  PieceTop: number
  /** Size of a piece, and distance of the lines. */
  PieceWidth: number
  PieceHeight: number
  [key: string]: number | string
}

/** One picture on a sheet of pieces. */
export interface SpriteCell {
  asset: string
  x: number
  y: number
  w: number
  h: number
  /** Place of the picture whose brightness is this one's opacity. */
  mask: { x: number; y: number } | null
}

export function parseSetIni(text: string): SetIni {
  const values = Object.fromEntries(text.split(/[\r\n]+/).flatMap(readLine))
  const required = (key: string): number => {
    const value = values[key]
    if (isFiniteNumber(value)) return value
    throw new SkinPackError('bad-ini', `Set.ini 缺少 ${key}`)
  }
  const ini: SetIni = {
    ...values,
    PieceLeft: required('PieceLeft'),
    PieceTop: required('PieceTop'),
    PieceWidth: required('PieceWidth'),
    PieceHeight: required('PieceHeight'),
  }
  if (ini.PieceWidth > 0 && ini.PieceHeight > 0) return ini
  throw new SkinPackError('bad-ini', 'Set.ini 棋子尺寸不对')
}

/** The key and the value of a line; none for comments and headings. */
function readLine(text: string): [string, number | string][] {
  const line = text.trim()
  const equals = line.indexOf('=')
  if (equals < 1 || /^[;#[]/.test(line)) return []
  const value = line.slice(equals + 1).trim()
  return [[line.slice(0, equals).trim(), /^-?\d+(?:\.\d+)?$/.test(value) ? Number(value) : value]]
}

/** The lines of the board picture run through the middles of its pieces. */
export function iniGrid({ PieceLeft, PieceTop, PieceWidth, PieceHeight }: SetIni): BoardGrid {
  const left = PieceLeft + PieceWidth / 2 - 0.5
  const top = PieceTop + PieceHeight / 2 - 0.5
  const right = left + 8 * PieceWidth
  const bottom = top + 9 * PieceHeight
  return { left, right, top, bottom, confidence: 1, source: 'ini' }
}
