import { ByteWriter } from '@/core/byteWriter'
import { isMoveText } from '@/core/board/moves'
import { shortFen } from '@/core/board/position'
import { nameSquare1 } from '@/core/kestrune/binary/cbr'
import { i2b } from '@/core/kestrune/position/geometry'
import { readGbkText } from '@/core/kestrune/binary/gbk'
import { fenMovePiece } from '@/core/kestrune/position/position'
import { addChild } from '@/core/kestrune/binary/storedTree'
import { readU16 } from '@/core/littleEndian'
import { checkMoveCount } from '@/core/tree/gameSize'
import { defaultFirst } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { CblV2Reader, joinLines, splitLines, strictGbk } from './cblV2Fields'
import { encodeCblV2Notation } from './cblV2Notation'

/** A move's number, its two squares and its name; alternatives share their number. */
const RECORD_SIZE = 6
const MAX_NUMBER = 0xffff
const CARRIAGE_RETURN = 13
const LINE_FEED = 10

/** A game's tree and the bytes from which it was read: moves first, then a line of comment for each. */
export interface CblV2MoveSource {
  root: PlainMoveNode
  section: Uint8Array
}

/** Reads a game's moves into the tree below its start position. */
export function readCblV2Moves({ root, section }: CblV2MoveSource): void {
  const { records, comments } = splitSection(section)
  checkMoveCount(records.length)
  const first = firstNumber(records)
  const path = [root]
  for (const [index, record] of records.entries()) {
    const depth = readU16(record, 0) - first + 1
    const parent = path[depth - 1]
    if (first < 1 || !parent) throw new Error('Invalid CBL v2 move sequence')
    const move = nameSquare1(record[2]) + nameSquare1(record[3])
    if (!isMoveText(move)) throw new Error('Invalid CBL v2 move coordinate')

    const comment = splitLines(readGbkText(comments[index]))
    const node = { move, comment, next: [], defaultIndex: 0 }
    addChild(parent, node)
    path.length = depth
    path.push(node)
  }
}

/** Moves that stood in the source keep the name that another program gave them. */
export function writeCblV2Moves(
  root: PlainMoveNode,
  source?: CblV2MoveSource,
): Uint8Array<ArrayBuffer> {
  const stored = source ? splitSection(source.section).records : []
  const knownNames = collectNotationBytes(stored, source?.root)
  const first = firstNumber(stored)
  const records = new ByteWriter()
  const comments = new ByteWriter()
  let count = 0
  for (const { node, depth, fen } of listPositions(root)) {
    const number = depth + first - 1
    if (number > MAX_NUMBER) throw new Error('CBL v2 move sequence exceeds 65535')
    const move = node.move ?? ''
    const name = knownNames.get(nameKey(fen, move)) ?? encodeCblV2Notation(move, fen)
    const squares = [squareCode(move.slice(0, 2)), squareCode(move.slice(2, 4))]
    records.writeBytes([number & 255, number >> 8, ...squares, ...name])
    comments.writeBytes(strictGbk(joinLines(node.comment)))
    comments.writeBytes([CARRIAGE_RETURN, LINE_FEED])
    count += 1
  }
  const section = new ByteWriter()
  section.writeU32(count)
  section.writeBytes(records.toBytes())
  section.writeBytes(comments.toBytes())
  return section.toBytes()
}

function splitSection(section: Uint8Array): { records: Uint8Array[]; comments: Uint8Array[] } {
  const reader = new CblV2Reader(section)
  const count = reader.readU32()
  const bytes = reader.take(count * RECORD_SIZE)
  const records = Array.from({ length: count }, (_, index) =>
    bytes.subarray(index * RECORD_SIZE, (index + 1) * RECORD_SIZE),
  )
  return { records, comments: readLines(reader.takeRest(), count) }
}

/** Lines are parted before they are decoded: half a character at a line's end would take the break along. */
function readLines(bytes: Uint8Array, count: number): Uint8Array[] {
  const lines: Uint8Array[] = []
  let start = 0
  let end = bytes.indexOf(CARRIAGE_RETURN)
  while (end >= 0) {
    if (bytes[end + 1] === LINE_FEED) {
      lines.push(bytes.subarray(start, end))
      start = end + 2
    }
    end = bytes.indexOf(CARRIAGE_RETURN, end + 1)
  }
  if (lines.length !== count || start !== bytes.length) {
    throw new Error('Invalid CBL v2 annotation count')
  }
  return lines
}

function firstNumber(records: readonly Uint8Array[]): number {
  return records.length > 0 ? readU16(records[0], 0) : 1
}

export function collectNotationBytes(
  records: readonly Uint8Array[],
  root?: PlainMoveNode,
): Map<string, Uint8Array> {
  const names = new Map<string, Uint8Array>()
  if (!root) return names
  let index = 0
  for (const { node, fen } of listPositions(root)) {
    names.set(nameKey(fen, node.move ?? ''), records[index].subarray(4))
    index += 1
  }
  return names
}

/** File and row of a square, half a byte each. */
function squareCode(name: string): number {
  const index = i2b[name] ?? 0
  return (index % 9) * 16 + Math.floor(index / 9)
}

function nameKey(fen: string, move: string): string {
  return `${shortFen(fen)}:${move}`
}

interface MoveInPosition {
  node: PlainMoveNode
  depth: number
  /** The position before the move. */
  fen: string
}

/** Every move in the order of the file, a default child before its siblings. */
function* listPositions(root: PlainMoveNode): Generator<MoveInPosition, void> {
  const pending: MoveInPosition[] = [{ node: root, depth: 0, fen: root.fen ?? '' }]
  for (let place = pending.pop(); place; place = pending.pop()) {
    const { node, depth, fen } = place
    if (node.move) yield place
    if (node.next.length === 0) continue
    const after = node.move ? fenMovePiece(fen, node.move) : fen
    for (const child of defaultFirst(node).toReversed()) {
      pending.push({ node: child, depth: depth + 1, fen: after })
    }
  }
}
