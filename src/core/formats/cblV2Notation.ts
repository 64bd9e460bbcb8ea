import { i2b } from '@/core/kestrune/position/geometry'
import { nameInChinese } from '@/core/kestrune/notation/chineseNotation'
import { defaultOptions } from '@/core/kestrune/notation/notation'
import { fenIsB } from '@/core/kestrune/position/position'

const red = { digits: '一二三四五六七八九', pieces: '车马相仕帅炮兵', pawn: '兵' }
const black = { digits: '１２３４５６７８９', pieces: '车马象士将炮卒', pawn: '卒' }

/** The four characters of the move's Chinese name, half a byte each. */
export function encodeCblV2Notation(move: string, fen: string): [first: number, second: number] {
  const { digits, pieces, pawn } = fenIsB(fen) ? black : red
  let name = nameInChinese(move, fen, defaultOptions).move
  if (/^[一二三四五]/.test(name)) {
    // The format has no code for a pawn's place among several, and names its file instead.
    const file = (i2b[move.slice(0, 2)] ?? 0) % 9
    name = pawn + digits.charAt(fenIsB(fen) ? file : 8 - file) + name.slice(2)
  }
  const alphabets = [`${pieces}前中后`, digits + pieces, '进退平', digits]
  const codes = alphabets.map((alphabet, place) => alphabet.indexOf(name.charAt(place) || ' '))
  if (name.length !== alphabets.length || codes.includes(-1)) {
    throw new Error(`Unsupported CBL v2 notation: ${name}`)
  }
  return [codes[0] * 16 + codes[1], codes[2] * 16 + codes[3]]
}
