import { ByteWriter } from '@/core/byteWriter'
import { readU32 } from '@/core/littleEndian'
import { defaultFirst } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { readStr_CBR, writeStr_CBR } from './cbrText'
import { b2i, i2b } from './geometry'
import { listPlacedNodes, type StoredNode } from './storedTree'

const RECORD_SIZE = 4
const IS_LAST = 1
const HAS_SIBLING = 2
const HAS_COMMENT = 4

/** Reads the tree's records; the first one is the start position's, where both squares are the same. */
export function* readCbrRecords(
  records: Uint8Array,
  nameSquare: (square: number) => string,
): Generator<StoredNode, void> {
  let at = 0
  while (at + RECORD_SIZE <= records.length) {
    const [flags, , from, to] = records.subarray(at, at + RECORD_SIZE)
    const isStart = from === to
    if (flags > (IS_LAST | HAS_SIBLING | HAS_COMMENT) || (isStart && at > 0)) return
    if (!isStart && at === 0) yield { move: '', comment: '', hasNext: true, hasSibling: false }

    at += RECORD_SIZE
    let comment = ''
    if (flags & HAS_COMMENT) {
      if (at + 4 > records.length) return
      const length = readU32(records, at)
      comment = readComment(records, at + 4, length)
      at += 4 + length
    }
    yield {
      move: nameSquare(from) + nameSquare(to),
      comment,
      hasNext: (flags & IS_LAST) === 0,
      hasSibling: (flags & HAS_SIBLING) > 0,
    }
  }
}

/** In version 1 a square is its file and its row, in version 2 its place in reading order. */
export function nameSquare1(square: number): string {
  return String.fromCharCode(97 + (square >> 4)) + (9 - (square & 15))
}

export function nameSquare2(square: number): string {
  return b2i[square] ?? ''
}

export function writeCbrRecords(root: PlainMoveNode, out: ByteWriter): void {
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
