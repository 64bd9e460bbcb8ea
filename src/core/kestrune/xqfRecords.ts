/*
 * Translates between the move tree behind an XQF header and the nodes of the program's own tree.
 * Reading first undoes the byte key for the whole tree, then walks it record by record; writing
 * adds the same key to each byte as it goes out. Both count the key by place in the file, so the
 * writer's output must stand at the offset that its length tells. What is written has the keyed
 * form, with a length only where there is a comment, even if all keys are 0.
 */
import type { ByteWriter } from '@/core/byteWriter'
import { readU32 } from '@/core/littleEndian'
import type { PlainMoveNode } from '@/core/types'
import { i2b } from './geometry'
import { readGbkText } from './gbkText'
import { listPlacedNodes, type StoredNode } from './storedTree'
import { squareToXqf, XQF_HEADER_SIZE, XQF_OFF_BOARD } from './xqfHeader'
import type { XqfKeys } from './xqfKeys'
import { xqfGbkEncode } from './xqfGbk'

const FROM_SHIFT = 24
const TO_SHIFT = 32
const RECORD_SIZE = 4

const HAS_NEXT = 0x80
const HAS_SIBLING = 0x40
const HAS_COMMENT = 0x20

/** Reads the tree's records; the first one is the start position's and names no move. */
export function* readXqfRecords(
  file: Uint8Array,
  keys: XqfKeys,
  isKeyed: boolean,
): Generator<StoredNode, void> {
  const records = decipher(file, keys)
  let at = 0
  // A rest of fewer than four bytes ends the tree quietly.
  while (at + RECORD_SIZE <= records.length) {
    const [from, to, flags] = records.subarray(at, at + RECORD_SIZE)
    let comment = ''
    at += RECORD_SIZE
    // Files without keys store a length behind every record, even for an empty comment.
    if (!isKeyed || (flags & HAS_COMMENT) > 0) {
      // A missing or negative length ends the reading before this node is yielded. One that is too
      // long only cuts the comment at the file's end.
      const length = at + 4 <= records.length ? readU32(records, at) - keys.RMK : -1
      if (length < 0) return
      comment = readGbkText(records.subarray(at + 4, at + 4 + length))
      at += 4 + length
    }
    yield {
      move: nameSquare(from - FROM_SHIFT - keys.XYf) + nameSquare(to - TO_SHIFT - keys.XYt),
      comment,
      hasNext: (flags & (isKeyed ? HAS_NEXT : 0xf0)) > 0,
      hasSibling: (flags & (isKeyed ? HAS_SIBLING : 0x0f)) > 0,
    }
  }
}

/** Appends the records of a subtree. The format ignores the lower five bits of the flags. */
export function writeXqfRecords(
  top: PlainMoveNode,
  siblingFollows: boolean,
  out: ByteWriter,
  keys: XqfKeys,
  fillFlags = () => 0,
): void {
  for (const { node, hasSibling } of listPlacedNodes(top, siblingFollows)) {
    const comment = xqfGbkEncode(node.comment)
    const flags =
      (node.next.length > 0 ? HAS_NEXT : 0) |
      (hasSibling ? HAS_SIBLING : 0) |
      (comment.length > 0 ? HAS_COMMENT : 0)
    const [from, to] = moveSquares(node.move)
    // The filler is or-ed in, so it must stay within 0x1f or it would switch on one of the three
    // flags.
    const record = [from + FROM_SHIFT + keys.XYf, to + TO_SHIFT + keys.XYt, flags | fillFlags(), 0]
    for (const byte of record) writeKeyed(byte, out, keys)
    if (comment.length === 0) continue
    const length = comment.length + keys.RMK
    for (const shift of [0, 8, 16, 24]) writeKeyed(length >>> shift, out, keys)
    for (const byte of comment) writeKeyed(byte, out, keys)
  }
}

function writeKeyed(byte: number, out: ByteWriter, { F32 }: XqfKeys): void {
  // The place is taken before the byte is appended, so the first byte behind the header gets the
  // key of place 1024.
  out.writeByte(byte + F32[out.length % F32.length])
}

function decipher(file: Uint8Array, { F32 }: XqfKeys): Uint8Array {
  // Mapping copies, so the file stays as it is, and differences wrap: 3 - 5 becomes 254.
  return file
    .subarray(XQF_HEADER_SIZE)
    .map((byte, at) => byte - F32[(XQF_HEADER_SIZE + at) % F32.length])
}

function nameSquare(shifted: number): string {
  // Undoes the wrapping of the shifts: square 77 with key 200 is stored as 77 + 24 + 200 = 301,
  // thus 45; 45 - 24 - 200 = -179 gives 77 again, "h7".
  const code = shifted & 255
  return String.fromCharCode(97 + Math.floor(code / 10)) + (code % 10)
}

/** The start position's record holds "XQ" where others hold their squares. */
function moveSquares(move?: string): [from: number, to: number] {
  // The shifts are taken off here because the writer adds them to every record.
  if (move === undefined) return [0x58 - FROM_SHIFT, 0x51 - TO_SHIFT]
  const [from, to] = [i2b[move.slice(0, 2)], i2b[move.slice(2, 4)]]
  if (from === undefined || to === undefined) return [XQF_OFF_BOARD, XQF_OFF_BOARD]
  return [squareToXqf(from), squareToXqf(to)]
}
