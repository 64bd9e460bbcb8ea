import type { BinaryRecordExtension } from '@/core/formats/recordExtensions'
import { hasMagic } from '@/core/magic'
import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo } from '../info'
import { binaryToInfo_CBR, binaryToNode_CBR, CBR_MAGIC } from './cbr'
import { checkNonPrintable } from '../values'
import { binaryToNode_CCM } from './ccm'
import { binaryToInfo_XQF, binaryToNode_XQF } from './xqf'

interface BinaryFormat {
  code: BinaryRecordExtension
  magic: string
  readTree: (bytes: Uint8Array) => PlainMoveNode | null
  /** Absent where the format holds nothing but the moves. */
  readInfo?: (bytes: Uint8Array) => KestruneInfo
}

const HEAD_SIZE = 16

const formats: readonly BinaryFormat[] = [
  { code: 'xqf', magic: 'XQ', readTree: binaryToNode_XQF, readInfo: binaryToInfo_XQF },
  { code: 'cbr', magic: CBR_MAGIC, readTree: binaryToNode_CBR, readInfo: binaryToInfo_CBR },
  { code: 'ccm', magic: '\u0001', readTree: binaryToNode_CCM },
]

/** Reads a game from a file of any binary form. A file that holds none gives null, after the callback. */
export function binaryToNode(
  bytes: Uint8Array,
  format = 'auto',
  onFailure?: (() => void) | null,
): PlainMoveNode | null {
  const tree = findFormat(bytes, format)?.readTree(bytes) ?? null
  if (!tree) onFailure?.()
  return tree
}

/** Reads what the file says about its game; a form without information gives an empty record, after the callback. */
export function binaryToInfo(
  bytes: Uint8Array,
  format = 'auto',
  onFailure?: (() => void) | null,
): KestruneInfo {
  const readInfo = findFormat(bytes, format)?.readInfo
  if (!readInfo) onFailure?.()
  return readInfo?.(bytes) ?? {}
}

/** Known by its first bytes: a text has no control characters among them. */
export function isBinaryRecord(bytes: Uint8Array): boolean {
  return findFormat(bytes, 'auto') !== undefined && checkNonPrintable(bytes.subarray(0, HEAD_SIZE))
}

function findFormat(bytes: Uint8Array, format: string): BinaryFormat | undefined {
  return formats.find(({ code, magic }) =>
    format === 'auto' ? hasMagic(bytes, magic) : code === format,
  )
}
