/*
 * Converts between Chinese move names and the program's moves, with WXF as the step between.
 * Reading maps characters to WXF letters; writing leaves the wording to chineseNames.
 */
import { failedMove, type ConvertedMove } from './convertedMove'
import { nameInChinese, wxfToChinese } from './chineseNames'
import { defaultOptions, type NotationOptions } from './notationOptions'
import { RegExp as patterns } from './patterns'
import { WXF2Node } from './wxf'

/**
 * Variant characters share one letter, and words for front and forward share a sign, since WXF
 * tells them apart by place.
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
  if (!patterns().Chinese.test(move)) return failedMove('none')
  // So 炮二平五 becomes C2.5. A character without an entry adds nothing, which leaves the text
  // shorter.
  const wxf = [...move].slice(0, 4).map((character) => wxfLetters.get(character) ?? '')
  return WXF2Node(wxf.join(''), fen)
}

/** Names a move in Chinese; a move that is WXF already gives the text alone. */
export function Node2Chinese(
  move: string,
  fen: string,
  options: NotationOptions = defaultOptions,
): ConvertedMove | string {
  // A sign in third place marks WXF, as in C2.5; h2e2 has none and is converted first.
  const isWxf = /^..[+\-.]/.test(move)
  return isWxf ? wxfToChinese(move, fen, options) : nameInChinese(move, fen, options)
}
