import type { PlainMoveNode } from '@/core/types'
import { collectInfo, fieldNameToCamel, info as fields, type KestruneInfo } from '../info'
import { splitStart } from '../notation/moveLists'
import { notationOf } from '../notation/notation'
import { completeFen, defaultFen } from '../position/position'
import { LONGEST_REST, readMainLine } from './mainLine'
import { layOutMoves, singleLine } from './moveLayout'
import { type PgnPiece, readPgnPieces, readTags } from './pgnPieces'

const fillers = { ICCS: '.....', WXF: '....', Chinese: '…………' } as const

export function dataToInfo_PGN(text: string): KestruneInfo {
  const tags = readTags(readPgnPieces(text))
  return collectInfo((key) => {
    const name = tagName(key).toLowerCase()
    // Programs that know chess as well call red white.
    return tags.get(name) ?? tags.get(name.replace(/^red/, 'white'))
  })
}

/** Reads the main line; variations are left out. */
export function dataToNode_PGN(text: string): PlainMoveNode {
  const pieces = readPgnPieces(text)
  const format = readTags(pieces).get('format')
  const tree = readMainLine(
    pieces,
    format === 'Node' || format === 'ICCS' || format === 'WXF' ? format : 'Chinese',
  )
  return tree.next.length > 0 || tree.unplayed !== undefined ? tree : keepUnread(tree, pieces)
}

/** Without a digit it is a word, as in "1. 红先胜" beside a composed position. */
const firstMove = /(?:^|\s)1\s?[.．、]\s*([^\s\d.…*]\S*\d\S*)/

/** Moves in a writing that isn't known become a note, as those do that can't be played. */
function keepUnread(tree: PlainMoveNode, pieces: readonly PgnPiece[]): PlainMoveNode {
  const text = pieces.map((piece) => (piece.kind === 'moves' ? piece.text : ' ')).join('')
  const unplayed = firstMove.exec(text)?.[1]
  if (!unplayed) return tree
  const comment = `${tree.comment}\n${text.trim().slice(0, LONGEST_REST)}`.trim()
  return { ...tree, comment, unplayed }
}

/** Writes a main line with its comments: the start position's first, then each move's. */
export function moveListToData_PGN(
  moveList: readonly string[],
  fen: string,
  comments: readonly string[],
  info: KestruneInfo,
  result: string,
): string {
  const { start, moves } = splitStart(moveList, fen)
  const position = completeFen(start)
  const notation = notationOf(moves.at(0))
  const { text, endsPair } = layOutMoves(moves, comments, start, {
    writeNumber: (number) => String(number).padStart(3),
    filler: fillers[notation],
    writeComment,
  })
  const data = [
    writeTag('Game', 'Chinese Chess'),
    ...Object.entries(info).map(([key, value]) => writeTag(tagName(key), value)),
    ...(position === defaultFen ? [] : [writeTag('FEN', position)]),
    ...(notation === 'Chinese' ? [] : [writeTag('Format', notation)]),
    ...(comments[0] ? [writeComment(comments[0])] : []),
    text,
  ]
    .join('\n')
    .trim()
  return `${data}${endsPair || data.endsWith('}') ? '\n' : ''} ${result}`
}

function tagName(key: string): string {
  return fields.pgn[key] ?? fieldNameToCamel(key)
}

/** A tag keeps to its line. A quote in front of a bracket would end it; a curly one looks alike. */
function writeTag(name: string, value: string): string {
  return `[${name} "${singleLine(value).replace(/["'](?=\s*\])/g, '”')}"]`
}

/** A single brace would end the comment too early or not at all; full-width ones look alike. */
function writeComment(comment: string): string {
  return `{${hasEvenBraces(comment) ? comment : comment.replaceAll('{', '｛').replaceAll('}', '｝')}}`
}

function hasEvenBraces(comment: string): boolean {
  let open = 0
  for (const [brace] of comment.matchAll(/[{}]/g)) {
    open += brace === '{' ? 1 : -1
    if (open < 0) return false
  }
  return open === 0
}
