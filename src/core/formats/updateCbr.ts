import {
  CBR_ID,
  CBR_ID_SIZE,
  cbrLayout,
  nodeToBinary_CBR,
  readStr_CBR,
  version2,
} from '@/core/kestrune/binary/cbr'
import type { KestruneInfo } from '@/core/kestrune/info'
import type { PlainMoveNode } from '@/core/types'

/**
 * The record with another game in it. What the game's information doesn't touch stays as another
 * program left it. An old record becomes a new one under its identifier.
 */
export function updateCbr(stored: Uint8Array, root: PlainMoveNode, info: KestruneInfo): Uint8Array {
  const record = nodeToBinary_CBR(root, info)
  if (cbrLayout(stored) !== version2) {
    record.set(stored.subarray(CBR_ID, CBR_ID + CBR_ID_SIZE), CBR_ID)
    return record
  }

  const head = stored.slice(0, version2.position)
  for (const { key, offset, size } of version2.texts) {
    const isKept = readStr_CBR(stored, offset, size) === (info[key] ?? '')
    if (!isKept) head.set(record.subarray(offset, offset + size), offset)
  }
  head[version2.result] = record[version2.result]
  record.set(head)
  return record
}
