/*
 * Translates moves between Chinese notation and coordinates, with WXF as the step between. Reading
 * swaps characters for WXF letters and leaves the search for the piece to WXF2Node. Writing gets
 * the WXF text from Node2WXF and picks one character for each of its four places. The side to move
 * in the position decides whether red's or black's characters are used.
 */
import { fenIsB, trustedFen } from '../position/position'
import { type ConvertedMove, defaultOptions, failedMove, type NotationOptions } from './notation'
import { RegExp as patterns } from './patterns'
import { Node2WXF, normaliseWxf, WXF2Node } from './wxf'

/**
 * 前 shares its letter with 进, 后 with 退 and 中 with 平. In first place the letter tells which piece
 * is meant, in third place the direction.
 */
const wxfLetters = new Map(
  [
    ['车車俥', 'R'],
    ['马馬傌', 'N'],
    ['相象', 'B'],
    ['仕士', 'A'],
    ['帅帥将將', 'K'],
    ['炮包砲', 'C'],
    ['兵卒', 'P'],
    ['前进進', '+'],
    ['后後退', '-'],
    ['平中', '.'],
    ['一壹１1', '1'],
    ['二贰２2', '2'],
    ['三叁３3', '3'],
    ['四肆４4', '4'],
    ['五伍５5', '5'],
    ['六陆６6', '6'],
    ['七柒７7', '7'],
    ['八捌８8', '8'],
    ['九玖９9', '9'],
  ].flatMap(([characters, letter]) => [...characters].map((character) => [character, letter])),
)

export function Chinese2Node(move: string, fen: string): ConvertedMove {
  return patterns().Chinese.test(move) ? WXF2Node(chineseToWxf(move), fen) : failedMove('none')
}

/**
 * 炮二平五 gives "C2.5". A character without a letter drops out, which leaves a text that is too
 * short.
 */
export function chineseToWxf(move: string): string {
  return Array.from(move.slice(0, 4), (character) => wxfLetters.get(character) ?? '').join('')
}

/** Names a move in Chinese; a move that is WXF already gives the text alone. */
export function Node2Chinese(
  move: string,
  fen: string,
  options: NotationOptions = defaultOptions,
): ConvertedMove | string {
  // WXF has its direction in third place, where h2e2 has a file letter.
  const isWxf = /^..[+\-.]/.test(move)
  return isWxf ? wxfToChinese(move, fen, options) : nameInChinese(move, fen, options)
}

export function nameInChinese(move: string, fen: string, options: NotationOptions): ConvertedMove {
  const wxf = Node2WXF(move, fen)
  if (wxf.move === 'None') return failedMove('无效着法')
  return { move: wxfToChinese(wxf.move, fen, options), movedFen: wxf.movedFen }
}

function wxfToChinese(move: string, fen: string, options: NotationOptions): string {
  const black = fenIsB(trustedFen(fen))
  const { Piece, Number: Digits, PawnIndex, Text } = options.ChineseChar
  // The option strings hold red's characters before black's: seven pieces, nine digits and five
  // pawn indexes a side. Digit 2 is at 1 for red and at 10 for black.
  const figure = (letter: string) => Piece.charAt('RNBAKCP'.indexOf(letter) + (black ? 7 : 0))
  const number = (digit: string) => Digits.charAt(Number(digit) + (black ? 8 : -1))
  const pawnIndex = (digit: string) => PawnIndex.charAt(Number(digit) + (black ? 4 : -1))

  const [place, piece, direction, target] = normaliseWxf(move)
  // Text starts with the places in the order "+.-", and the directions follow from 3 in the order
  // "+-.". For another letter indexOf gives -1 and charAt an empty string, so the pawn index or
  // piece is used instead.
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
