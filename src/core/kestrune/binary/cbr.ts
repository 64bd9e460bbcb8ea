import { ByteWriter } from '@/core/byteWriter'
import { readU16, readU32 } from '@/core/littleEndian'
import { writeMagic } from '@/core/magic'
import { defaultFirst } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo, KestruneInfoKey } from '../info'
import { b2i, b2s, i2b } from '../position/geometry'
import { mirrorTree } from '../position/mirror'
import { fenToSituation, n2f, trustedFen } from '../position/position'
import { unitsToText } from '../values'
import {
  CUT,
  listPlacedNodes,
  readResult,
  readStoredGame,
  resultCode,
  type StoredNode,
} from './storedTree'

export const CBR_MAGIC = 'CCBridge Record'
const CBR_VERSION = 19
export const CBR_ID = 20
export const CBR_ID_SIZE = 16

/** Texts are UTF-16 and end with a zero unit or with their field. */
interface CbrTextField {
  key: KestruneInfoKey
  offset: number
  size: number
}

/** Offsets count from the position block. */
interface CbrLayout {
  texts: readonly CbrTextField[]
  result: number
  position: number
}

const positionBlock = { side: 0, moveNumber: 4, board: 8, boardEnd: 98, records: 102 }

const version1: CbrLayout = {
  texts: [
    { key: 'title', offset: 52, size: 128 },
    { key: 'event', offset: 564, size: 64 },
    { key: 'round', offset: 628, size: 64 },
    { key: 'group', offset: 692, size: 32 },
    { key: 'table', offset: 724, size: 32 },
    { key: 'date', offset: 756, size: 64 },
    { key: 'place', offset: 820, size: 64 },
    { key: 'red', offset: 948, size: 64 },
    { key: 'redteam', offset: 1012, size: 64 },
    { key: 'redtime', offset: 1076, size: 64 },
    { key: 'redrating', offset: 1140, size: 32 },
    { key: 'black', offset: 1172, size: 64 },
    { key: 'blackteam', offset: 1236, size: 64 },
    { key: 'blacktime', offset: 1300, size: 64 },
    { key: 'blackrating', offset: 1364, size: 32 },
    { key: 'remark', offset: 1396, size: 64 },
    { key: 'author', offset: 1524, size: 64 },
  ],
  result: 1820,
  position: 1856,
}

export const version2: CbrLayout = {
  texts: [
    { key: 'title', offset: 180, size: 128 },
    { key: 'event', offset: 692, size: 64 },
    { key: 'round', offset: 756, size: 64 },
    { key: 'group', offset: 820, size: 32 },
    { key: 'table', offset: 852, size: 32 },
    { key: 'date', offset: 884, size: 64 },
    { key: 'place', offset: 948, size: 64 },
    { key: 'red', offset: 1076, size: 64 },
    { key: 'redteam', offset: 1140, size: 64 },
    { key: 'redtime', offset: 1204, size: 64 },
    { key: 'redrating', offset: 1268, size: 32 },
    { key: 'black', offset: 1300, size: 64 },
    { key: 'blackteam', offset: 1364, size: 64 },
    { key: 'blacktime', offset: 1428, size: 64 },
    { key: 'blackrating', offset: 1492, size: 32 },
    { key: 'judge', offset: 1524, size: 64 },
    { key: 'record', offset: 1588, size: 64 },
    { key: 'remark', offset: 1652, size: 64 },
    { key: 'author', offset: 1780, size: 64 },
  ],
  result: 2076,
  position: 2112,
}

export function binaryToInfo_CBR(bytes: Uint8Array): KestruneInfo {
  const layout = cbrLayout(bytes)
  if (!layout) return {}
  const info: KestruneInfo = {}
  for (const { key, offset, size } of layout.texts) {
    const text = readStr_CBR(bytes, offset, size)
    if (text) info[key] = text
  }
  return { ...info, result: readResult(bytes[layout.result]) }
}

/** Reads the tree as far as it goes; an unknown version and a file without a whole board give null. */
export function binaryToNode_CBR(bytes: Uint8Array): PlainMoveNode | null {
  const layout = cbrLayout(bytes)
  const block = bytes.subarray(layout?.position)
  if (!layout || block.length < positionBlock.boardEnd) return null

  const position = {
    board: Array.from(block.subarray(positionBlock.board, positionBlock.boardEnd), readPiece),
    isBlack: block[positionBlock.side] === 2,
    moveNumber: readU16(block, positionBlock.moveNumber),
  }
  const nameSquare = layout === version2 ? nameSquare2 : nameSquare1
  const records = block.subarray(positionBlock.records)
  return readStoredGame(position, readCbrRecords(records, nameSquare))
}

/** Writes version 2. The format has no mark for the default child, which therefore comes first. */
export function nodeToBinary_CBR(
  root: PlainMoveNode,
  info: KestruneInfo = {},
  mirrored = false,
): Uint8Array<ArrayBuffer> {
  const tree = mirrored ? mirrorTree(root) : root
  const head = new Uint8Array(version2.position + positionBlock.records)
  writeMagic(head, CBR_MAGIC)
  head[CBR_VERSION] = 2
  for (const { key, offset, size } of version2.texts) {
    // The last unit stays 0 and ends the text.
    writeStr_CBR(head, info[key] ?? '', offset, size - 2)
  }
  head[version2.result] = resultCode(info.result)
  writePosition(head.subarray(version2.position), trustedFen(tree.fen ?? ''))

  const out = new ByteWriter(head)
  writeCbrRecords(tree, out)
  return out.toBytes()
}

function readPiece(code: number): string {
  return n2f[code] ?? '*'
}

function writePosition(block: Uint8Array, fen: string): void {
  const cells = fenToSituation(fen)
  const [side, moveNumber] = cells
  block[positionBlock.side] = side
  block[positionBlock.moveNumber] = moveNumber
  block[positionBlock.moveNumber + 1] = moveNumber >> 8
  for (const [index, cell] of b2s.entries()) {
    const piece = cells[cell]
    block[positionBlock.board + index] = piece > 1 ? piece : 0
  }
  block.fill(0xff, positionBlock.boardEnd, positionBlock.records)
}

export function cbrLayout(record: Uint8Array): CbrLayout | undefined {
  return [version1, version2][record[CBR_VERSION] - 1]
}

/** The size of a record that holds nothing but a start position without comment. */
export function minCbrSize(record: Uint8Array): number {
  const { position } = cbrLayout(record) ?? version2
  return position + positionBlock.records + 4
}

const RECORD_SIZE = 4
const IS_LAST = 1
const HAS_SIBLING = 2
const HAS_COMMENT = 4

/** Reads the tree's records; the first one is the start position's, where both squares are the same. */
function* readCbrRecords(
  records: Uint8Array,
  nameSquare: (square: number) => string,
): Generator<StoredNode | typeof CUT, void> {
  let at = 0
  while (at + RECORD_SIZE <= records.length) {
    const [flags, , from, to] = records.subarray(at, at + RECORD_SIZE)
    const isStart = from === to
    if (flags > (IS_LAST | HAS_SIBLING | HAS_COMMENT) || (isStart && at > 0)) return
    if (!isStart && at === 0) yield { move: '', comment: '', hasNext: true, hasSibling: false }

    at += RECORD_SIZE
    let comment = ''
    if (flags & HAS_COMMENT) {
      if (at + 4 > records.length) break
      const length = readU32(records, at)
      comment = readComment(records, at + 4, length)
      at += 4 + length
      if (at > records.length) yield CUT
    }
    yield {
      move: nameSquare(from) + nameSquare(to),
      comment,
      hasNext: (flags & IS_LAST) === 0,
      hasSibling: (flags & HAS_SIBLING) > 0,
    }
  }
  yield CUT
}

/** In version 1 a square is its file and its row, in version 2 its place in reading order. */
export function nameSquare1(square: number): string {
  return String.fromCharCode(97 + (square >> 4)) + (9 - (square & 15))
}

function nameSquare2(square: number): string {
  return b2i[square] ?? ''
}

function writeCbrRecords(root: PlainMoveNode, out: ByteWriter): void {
  for (const { node, hasSibling } of listPlacedNodes(root, false, defaultFirst)) {
    const flags =
      (node.next.length === 0 ? IS_LAST : 0) |
      (hasSibling ? HAS_SIBLING : 0) |
      (node.comment ? HAS_COMMENT : 0)
    out.writeBytes([flags, 0, ...moveSquares(node.move)])
    if (!node.comment) continue
    const comment = writeStr_CBR(new Uint8Array(2 * node.comment.length), node.comment, 0)
    out.writeU32(comment.length)
    out.writeBytes(comment)
  }
}

/** A comment that the file's end cuts keeps its whole characters. */
function readComment(records: Uint8Array, at: number, length: number): string {
  const comment = readStr_CBR(records, at, length)
  return at + length > records.length ? comment.replace(/[\ud800-\udbff]$/, '') : comment
}

/** A move without squares gets two that are off the board, so that its line ends there when read. */
function moveSquares(move?: string): [from: number, to: number] {
  if (move === undefined) return [0, 0]
  const [from, to] = [i2b[move.slice(0, 2)], i2b[move.slice(2, 4)]]
  return from === undefined || to === undefined ? [90, 91] : [from, to]
}

/** Reads UTF-16 up to a zero unit or so many bytes. */
export function readStr_CBR(bytes: Uint8Array, offset: number, maxBytes: number): string {
  const field = bytes.subarray(offset, offset + maxBytes)
  const units = new Uint16Array(field.length >> 1)
  let count = 0
  for (; count < units.length; count++) {
    units[count] = readU16(field, 2 * count)
    if (units[count] === 0) break
  }
  return unitsToText(units.subarray(0, count))
}

/**
 * Writes UTF-16 without a closing zero unit; 0 bytes mean no limit. A surrogate pair stays whole, and zero
 * units are left out: each would end the text when it is read.
 */
export function writeStr_CBR(
  bytes: Uint8Array,
  text: string,
  offset: number,
  maxBytes = 0,
): Uint8Array {
  const own = text.replaceAll('\0', '')
  const fitting = maxBytes > 0 ? own.slice(0, maxBytes >> 1) : own
  const isCut = fitting.length < own.length
  const whole = isCut ? fitting.replace(/[\ud800-\udbff]$/, '') : fitting
  for (let index = 0; index < whole.length; index++) {
    const unit = whole.charCodeAt(index)
    bytes[offset + 2 * index] = unit & 255
    bytes[offset + 2 * index + 1] = unit >> 8
  }
  return bytes
}
