/*
 * Reads a book's own texts from fixed places at the front of the file, with offsets and sizes in
 * bytes.
 */
import type { CblBookInfo } from '@/core/formats/cblBook'
import { readStr_CBR } from './cbrText'

export const CBL_MAGIC = 'CCBridgeLibrary'

export const cblModifyTime = { key: 'modifytime', offset: 1024, size: 64 } as const

/** Where a book's header keeps its texts, in UTF-16. */
export const cblHeaderTexts = [
  { key: 'name', offset: 64, size: 512 },
  { key: 'from', offset: 576, size: 256 },
  { key: 'creator', offset: 832, size: 64 },
  { key: 'creatoremail', offset: 896, size: 64 },
  { key: 'createtime', offset: 960, size: 64 },
  cblModifyTime,
  { key: 'remark', offset: 1088, size: 65536 },
] as const satisfies readonly { key: keyof CblBookInfo; offset: number; size: number }[]

export function readCblInfo(file: Uint8Array): CblBookInfo {
  const info: CblBookInfo = {}
  // A blank field, or one past the file's end, still sets its key, to an empty string;
  // binaryToInfo_CBR leaves such keys out.
  for (const { key, offset, size } of cblHeaderTexts) info[key] = readStr_CBR(file, offset, size)
  return info
}
