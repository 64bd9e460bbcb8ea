/*
 * Reads the plain text sheet by cutting it into the same kind of pieces as a PGN. Captioned lines
 * become tags, parenthesised passages become comments, and what lies between them is kept as
 * moves. The move tree and the game information both start from this one split.
 */
import type { PlainMoveNode } from '@/core/types'
import { collectInfo } from './collectInfo'
import { dataText, info as fields, kestruneInfoKeys, type KestruneInfo } from './info'
import { readMainLine } from './mainLine'
import { readTags, type PgnPiece } from './pgnPieces'
import { textFinder } from './textFinder'

export const plainTextTitle = '中国象棋对局记录'
export const startCaption = '开局 Fen 串：'

export function isPlainText(text: string): boolean {
  return text.includes(plainTextTitle)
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

/** Its captions stand for the tags of a PGN, its full-width parentheses for the braces. */
function splitPlainText(text: string): PgnPiece[] {
  const captions = new Map(kestruneInfoKeys.map((key) => [fields.name[key], key]))
  // A parenthesis opens a comment only at the start of a line.
  const findLine = textFinder(
    text,
    new RegExp(`^(?:(${[...captions.keys()].join('|')})：(.*)|（)`, 'gm'),
  )
  // Only a parenthesis at the end of a line closes the comment, so others may stand within its
  // lines.
  const findCommentEnd = textFinder(text, /）\r?$/gm)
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
    // A comment that is never closed runs to the end of the text.
    const end = findCommentEnd(start)?.index ?? text.length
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
