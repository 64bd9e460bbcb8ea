/*
 * Cuts a book into slices wherever the record magic stands and reads each slice as a CBR record of
 * its own, while the book's own texts come from its header.
 */
import type { CblBook } from '@/core/formats/cblBook'
import { hasMagic } from '@/core/magic'
import { binaryToInfo_CBR, binaryToNode_CBR } from './cbr'
import { CBR_MAGIC } from './cbrLayout'
import { CBL_MAGIC, readCblInfo } from './cblHeader'

/** Reads a book of any version by looking for its games, wherever they stand. */
export function binaryToBook_CBL(bytes: Uint8Array): CblBook | false {
  if (!hasMagic(bytes, CBL_MAGIC)) return false
  const starts = findGames(bytes)
  const books = starts.map((start, index) => {
    // For the last game the end is undefined, so its slice runs to the end of the file.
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
