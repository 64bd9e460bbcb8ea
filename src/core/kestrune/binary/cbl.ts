/*
 * Reads a book of games by searching the bytes for the magic of CBR records and handing each
 * stretch to the CBR reader. The generator pauses after each game, so a caller can spread the
 * work, while binaryToBook_CBL checks the book's own magic and runs it to its end in one go.
 */
import type { CblBook, CblBookInfo, CblGame } from '@/core/formats/cblBook'
import { finishAtOnce, type Steps } from '@/core/longWork'
import { hasMagic } from '@/core/magic'
import { readUnlessTooLong } from '@/core/tree/gameSize'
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
  return hasMagic(bytes, CBL_MAGIC) && finishAtOnce(readScatteredBook(bytes))
}

export function* readScatteredBook(bytes: Uint8Array): Steps<CblBook> {
  const starts = findGames(bytes)
  const books: CblGame[] = []
  for (const [index, start] of starts.entries()) {
    // A record reaches to the next start; for the last one that is undefined, so it runs to the
    // end of the file.
    const record = bytes.subarray(start, starts[index + 1])
    const node = readUnlessTooLong(() => binaryToNode_CBR(record))
    books.push({ info: binaryToInfo_CBR(record), node })
    yield
  }
  return { info: readCblInfo(bytes), books }
}

function findGames(bytes: Uint8Array): number[] {
  const starts: number[] = []
  const first = CBR_MAGIC.charCodeAt(0)
  for (let at = bytes.indexOf(first); at >= 0; at = bytes.indexOf(first, at + 1)) {
    // The first byte alone proves little: the book's own magic shares its first eight letters with
    // that of a record.
    if (hasMagic(bytes, CBR_MAGIC, at)) starts.push(at)
  }
  return starts
}

export function readCblInfo(file: Uint8Array): CblBookInfo {
  const info: CblBookInfo = {}
  // An empty text is kept as an empty string, whereas binaryToInfo_CBR leaves such keys out.
  for (const { key, offset, size } of cblHeaderTexts) info[key] = readStr_CBR(file, offset, size)
  return info
}
