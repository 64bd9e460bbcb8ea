/*
 * Converts games to and from a text of numbered fields, leaning on the DhtmlXQ code. Writing
 * gathers the start position, one line of moves and the information into fields, then mirrors the
 * finished text if asked. Reading rewrites fields and comments as DhtmlXQ tags and lets that
 * reader build the tree. The row digits of the moves are flipped both ways, since the two forms
 * count rows from opposite ends.
 */
import type { PlainMoveNode } from '@/core/types'
import { dhjHtmlXqFields, type KestruneInfo, kestruneInfoKeys } from '../info'
import {
  arrayToFen,
  defaultFen,
  f2n,
  fenToArray,
  fenToSituation,
  trustedFen,
} from '../position/position'
import {
  dataToNode_DhtmlXQ,
  flipRowDigits,
  mirrorFileDigits,
  moveToDigits,
  readInfo,
  readTags,
  type Tag,
  writeComment,
  writeTag,
} from './dhtmlXq'

const FORM = 'DHJHtmlXQ'
const BOARD = 31
const BLACK_STARTS = 32
const START_STEP = 33
const MOVES = 34

/** Writes the start position and the line of first moves: the form has no place for variations. */
export function nodeToData_DHJHtmlXQ(
  top: PlainMoveNode,
  info: KestruneInfo,
  mirrored = false,
): string {
  const fen = trustedFen(top.fen ?? '')
  const [side, moveNumber] = fenToSituation(fen)
  const line: PlainMoveNode[] = []
  // Follows the first child whatever defaultIndex says, so a default further back is not the line
  // written.
  for (let node = top.next.at(0); node; node = node.next.at(0)) line.push(node)

  // The step field counts half moves: a start at move 3 gives 4, which startPosition turns back
  // into 4 / 2 + 1 = 3.
  const fields: [field: number, value: string][] = [
    [BOARD, fenToArray(fen).join('')],
    [BLACK_STARTS, side === 2 ? '1' : '0'],
    [START_STEP, String(2 * (moveNumber - 1))],
    [MOVES, flipRowDigits(line.map((node) => moveToDigits(node.move ?? '')).join(''))],
  ]
  for (const key of kestruneInfoKeys) {
    const field = dhjHtmlXqFields[key]
    const value = info[key]
    if (field && value) fields.push([field, value])
  }
  fields.sort(([a], [b]) => a - b)

  const data = [
    `[${FORM}]`,
    ...fields.map(([field, value]) => writeTag(FORM, field, value)),
    ...[top, ...line].flatMap(({ comment }, step) =>
      comment ? [`[game_comment_0_${step}]${comment}[/comment_0_${step}]`] : [],
    ),
    `[/${FORM}]`,
  ].join('\n')
  return mirrored ? turn_DHJHtmlXQ(data) : data
}

/** Reads the text by way of DhtmlXQ. */
export function dataToNode_DHJHtmlXQ(data: string): PlainMoveNode {
  const fields = new Map(readFields(data).map(({ name, value }) => [Number(name), value]))
  const tags = readTags(data, 'game_comment', 'comment').map(({ name, value }) =>
    writeTag('DhtmlXQ', `comment${name}`, writeComment(value)),
  )
  // Without a board field no fen tag is written, and the DhtmlXQ reader finds the start position
  // by itself.
  const board = fields.get(BOARD)
  if (board !== undefined) tags.push(writeTag('DhtmlXQ', 'fen', startPosition(board, fields)))
  tags.push(writeTag('DhtmlXQ', 'movelist', flipRowDigits(fields.get(MOVES) ?? '')))
  return dataToNode_DhtmlXQ(tags.join('\n'))
}

export function dataToInfo_DHJHtmlXQ(data: string): KestruneInfo {
  return readInfo(readFields(data), (key) => String(dhjHtmlXqFields[key]))
}

/** Mirrors the files of a written text, line by line. */
export function turn_DHJHtmlXQ(data: string): string {
  return data.split('\n').map(mirrorLine).join('\n')
}

function mirrorLine(line: string): string {
  const [field] = readTags(line, FORM)
  if (field?.name === String(BOARD)) {
    // Nine letters make a row, so a king fourth in its row comes out sixth.
    const rows = field.value.match(/.{1,9}/g) ?? []
    return writeTag(FORM, BOARD, rows.map((row) => Array.from(row).toReversed().join('')).join(''))
  }
  if (field?.name === String(MOVES)) return writeTag(FORM, MOVES, mirrorFileDigits(field.value))
  return line
}

/** The numbered fields, without what a comment may hold that looks like one. */
function readFields(data: string): Tag[] {
  // Every piece after the head begins inside a comment, and only what follows its closing tag is
  // kept. A comment that nothing closes swallows the text up to the next one.
  const [head, ...rest] = data.split('[game_comment_')
  const outside = rest.map((piece) => piece.split('[/comment_').slice(1).join(''))
  return readTags([head, ...outside].join(''), FORM)
}

function startPosition(board: string, fields: ReadonlyMap<number, string>): string {
  if (!board) return defaultFen
  // Unknown or lacking letters become empty squares, so a short board still yields 90.
  const letters = Array.from({ length: 90 }, (_, square) => {
    const letter = board.charAt(square)
    return f2n[letter] === undefined ? '*' : letter
  })
  const blackStarts = Number(fields.get(BLACK_STARTS)) === 1
  const halfMoves = Number(fields.get(START_STEP)) / 2
  const moveNumber = (blackStarts ? Math.ceil(halfMoves) : Math.floor(halfMoves)) + 1
  const side = blackStarts ? 'b' : 'w'
  // A missing or unreadable step makes the number NaN, which fails the comparison and gives move
  // 1, as a negative result does.
  return `${arrayToFen(letters)} ${side} - - 0 ${moveNumber >= 1 ? moveNumber : 1}`
}
