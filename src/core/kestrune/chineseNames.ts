/*
 * Names moves in Chinese by way of WXF: a move in squares is first converted, then each WXF letter
 * picks a character from the option strings, where red's characters stand before black's.
 */
import { failedMove, type ConvertedMove } from './convertedMove'
import type { NotationOptions } from './notationOptions'
import { fenIsB } from './position'
import { trustedFen } from './positionText'
import { Node2WXF } from './wxf'
import { normaliseWxf } from './wxfSquares'

export function nameInChinese(move: string, fen: string, options: NotationOptions): ConvertedMove {
  const wxf = Node2WXF(move, fen)
  if (wxf.move === 'None') return failedMove('无效着法')
  return { move: wxfToChinese(wxf.move, fen, options), movedFen: wxf.movedFen }
}

export function wxfToChinese(move: string, fen: string, options: NotationOptions): string {
  const black = fenIsB(trustedFen(fen))
  const { Piece, Number: Digits, PawnIndex, Text } = options.ChineseChar
  const figure = (letter: string) => Piece.charAt('RNBAKCP'.indexOf(letter) + (black ? 7 : 0))
  // Red's nine digits fill indexes 0 to 8 and black's 9 to 17, so 5 is at 4 for red and 13 for
  // black.
  const number = (digit: string) => Digits.charAt(Number(digit) + (black ? 8 : -1))
  const pawnIndex = (digit: string) => PawnIndex.charAt(Number(digit) + (black ? 4 : -1))

  const [place, piece, direction, target] = normaliseWxf(move)
  // A place that is no sign gives an empty marker, and the next line falls back to a pawn's number
  // or a piece.
  const marker = Text.charAt('+.-'.indexOf(place))
  return [
    marker || (isDigit(place) ? pawnIndex(place) : figure(place)),
    isDigit(piece) ? number(piece) : figure(piece),
    Text.charAt(3 + '+-.'.indexOf(direction)),
    number(target),
  ].join('')
}

function isDigit(letter: string): boolean {
  return /\d/.test(letter)
}
