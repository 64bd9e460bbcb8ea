import type { CblBook, CblBookInfo } from '@/core/formats/cblBook'
import { hasMagic } from '@/core/magic'
import { binaryToInfo_CBR, binaryToNode_CBR, CBR_MAGIC, readStr_CBR } from './cbr'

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

/** Reads a book of any version by looking for its games, wherever they stand. */
export function binaryToBook_CBL(bytes: Uint8Array): CblBook | false {
  if (!hasMagic(bytes, CBL_MAGIC)) return false
  const starts = findGames(bytes)
  const books = starts.map((start, index) => {
    const record = bytes.subarray(start, starts[index + 1])
    return { info: binaryToInfo_CBR(record), node: binaryToNode_CBR(record) }
  })
  return { info: readCblInfo(bytes), books }
}

function findGames(bytes: Uint8Array): number[] {
  const starts: number[] = []
  const first = CBR_MAGIC.charCodeAt(0)
  for (let at = bytes.indexOf(first); at >= 0; at = bytes.indexOf(first, at + 1)) {
    if (hasMagic(bytes, CBR_MAGIC, at)) starts.push(at)
  }
  return starts
}

export function readCblInfo(file: Uint8Array): CblBookInfo {
  const info: CblBookInfo = {}
  for (const { key, offset, size } of cblHeaderTexts) info[key] = readStr_CBR(file, offset, size)
  return info
}
