/*
 * Writes a game as captioned text for people and reads such text back. The writer puts the title
 * first, then the captioned fields, a start position that isn't the usual one, the start comment,
 * the moves and the result. For reading, `splitPlainText` cuts the text into the same kind of
 * pieces a PGN gives, and the readers of moves and of fields and the splitter of games all work on
 * those. The pieces joined together give back the text unchanged, which the splitter needs to
 * count its offsets.
 */
import type { PlainMoveNode } from '@/core/types'
import {
  collectInfo,
  dataText,
  info as fields,
  type KestruneInfo,
  kestruneInfoKeys,
  showText,
} from '../info'
import { splitStart } from '../notation/moveLists'
import { completeFen, defaultFen, fenIsB } from '../position/position'
import { readMainLine } from './mainLine'
import { layOutMoves, singleLine } from './moveLayout'
import { matchPairs, type PgnPiece, readTags } from './pgnPieces'
import { textFinder } from './textFinder'

/** By this line a text is known. */
export const plainTextTitle = '中国象棋对局记录'
const startCaption = '开局 Fen 串：'

/** Writes a main line for people to read; the first comment belongs to the start position. */
export function moveListToText(
  moveList: readonly string[],
  fen: string,
  comments: readonly string[],
  info: KestruneInfo,
  result: string,
): string {
  const { start, moves } = splitStart(moveList, fen)
  const position = completeFen(start)
  // Where black begins, its move fills half a pair: 2 moves make 2 pairs. The count sets the width
  // of the numbers, so with 12 pairs the number 1 is padded to two characters.
  const pairs = Math.ceil((moves.length + (fenIsB(start) ? 1 : 0)) / 2)
  const { text, endsPair } = layOutMoves(moves, comments, start, {
    writeNumber: (number) => String(number).padStart(String(pairs).length),
    filler: '…………',
    writeComment,
  })
  const data = [
    plainTextTitle,
    ...Object.entries(info).map(([key, value]) => writeField(key, value)),
    ...(position === defaultFen ? [] : [`${startCaption}${position}`]),
    ...(comments[0] ? [writeComment(comments[0])] : []),
    text,
  ]
    .join('\n')
    .trim()

  const outcome = showText(result, 'result')
  // A closing parenthesis ends a comment only at the end of its line. With the result right behind
  // it, `splitPlainText` would read the result as part of the comment.
  const needsLine = outcome !== '' && (endsPair || data.endsWith('）'))
  return `${data}${needsLine ? '\n' : ''}${outcome}`
}

function writeField(key: string, value: string): string {
  const captions: Readonly<Partial<Record<string, string>>> = fields.name
  return `${captions[key] ?? ''}：${singleLine(showText(value, key))}`
}

function writeComment(comment: string): string {
  return `（${comment}）`
}

export function readPlainText(text: string): PlainMoveNode {
  return readMainLine(splitPlainText(text), 'Chinese')
}

export function readPlainTextInfo(text: string): KestruneInfo {
  const tags = readTags(splitPlainText(text))
  return collectInfo((key) => {
    const value = tags.get(key)
    return value && dataText(value, key)
  })
}

/** Each game begins with its title; those that notes quote begin none. */
export function* splitPlainTextGames(text: string): Generator<string, void> {
  // `at` is the offset of the current piece in `text`. What stands before the first title stays
  // with the first game, and a text without a title comes out whole.
  let start = 0
  let at = 0
  let hasGame = false
  for (const piece of splitPlainText(text)) {
    const titles =
      piece.kind === 'moves' ? piece.text.matchAll(new RegExp(plainTextTitle, 'g')) : []
    for (const { index } of titles) {
      if (hasGame) {
        yield text.slice(start, at + index)
        start = at + index
      }
      hasGame = true
    }
    at += piece.text.length
  }
  yield text.slice(start)
}

/** Its captions stand for the tags of a PGN, its full-width parentheses for the braces. */
export function splitPlainText(text: string): PgnPiece[] {
  const captions = new Map(kestruneInfoKeys.map((key) => [fields.name[key], key]))
  const findLine = textFinder(
    text,
    new RegExp(`^(?:(${[...captions.keys()].join('|')})：(.*)|（)`, 'gm'),
  )
  const partners = matchPairs(text, '（', '）')
  const findLineEnd = textFinder(text, /）\r?$/gm)
  const pieces: PgnPiece[] = []
  let at = 0
  for (let line = findLine(at); line; line = findLine(at)) {
    const start = line.index
    pieces.push({ kind: 'moves', text: text.slice(at, start) })
    const [whole, caption, value] = line
    const name = captions.get(caption)
    if (name) {
      pieces.push({ kind: 'tag', text: whole, name, value: value.trim() })
      at = start + whole.length
      continue
    }
    // A comment may hold lines that end in a parenthesis of their own.
    const partner = partners.get(start) ?? start
    // Behind its partner the comment still runs to the first parenthesis that ends a line: "（a）b）"
    // gives "a）b". Without such a line end it takes the rest of the text.
    const end = findLineEnd(partner)?.index ?? text.length
    pieces.push({
      kind: 'comment',
      text: text.slice(start, end + 1),
      comment: text.slice(start + 1, end),
    })
    at = end + 1
  }
  pieces.push({ kind: 'moves', text: text.slice(at) })
  return pieces
}
