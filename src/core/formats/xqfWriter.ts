/*
 * Turns a move tree into XQF bytes under freshly drawn keys. The header stores the key bytes and
 * the records are written with keys derived from those same bytes, so both must come from one
 * draw.
 */
import { ByteWriter } from '@/core/byteWriter'
import {
  writeXqfHeader,
  writeXqfInfo,
  writeXqfRecords,
  XQF_OFF_BOARD,
  xqfKeys,
} from '@/core/kestrune/binary/xqf'
import type { KestruneInfo } from '@/core/kestrune/info'
import { trustedFen } from '@/core/kestrune/position/position'
import { rand } from '@/core/kestrune/values'
import type { PlainMoveNode } from '@/core/types'

const KEY_MASK = 3
const KEY_OR = 8

/** Writes a whole tree as a keyed file. */
export function writeXqf(root: PlainMoveNode, info: KestruneInfo = {}): Uint8Array<ArrayBuffer> {
  const keyMask = rand(1, 255)
  // With 10, 20 and 30 the fourth is (768 - 60) % 256 = 196, and 256 wraps to 0 in a byte.
  const keyOr = [rand(0, 255), rand(0, 255), rand(0, 255)]
  // The four bytes add up to 0.
  keyOr.push((3 * 256 - keyOr[0] - keyOr[1] - keyOr[2]) % 256)

  const header = writeXqfHeader(trustedFen(root.fen ?? ''), () => rand(XQF_OFF_BOARD, 244))
  header[KEY_MASK] = keyMask
  header.set(keyOr, KEY_OR)
  writeXqfInfo(header, info)
  const out = new ByteWriter(header)
  writeXqfRecords(root, false, out, xqfKeys(0, 0, 0, 0, keyMask, keyOr), () => rand(0, 31))
  return out.toBytes()
}
