import { CBL_MAGIC, readScatteredBook } from '@/core/kestrune/binary/cbl'
import { CBR_MAGIC } from '@/core/kestrune/binary/cbr'
import { readU32 } from '@/core/littleEndian'
import { finishAtOnce, type Steps } from '@/core/longWork'
import { hasMagic } from '@/core/magic'
import type { PlainMoveNode } from '@/core/types'
import type { CblBook, CblGameInfo } from './cblBook'
import { CBL_V2_MAGIC, isCblV2Book, readCblV2, updateCblV2Book, writeCblV2Book } from './cblV2Book'
import { HEADER_SIZE, VERSION } from './cblV3Layout'
import { cblV3Source, readCblV3 } from './cblV3Read'
import { updateCblV3, writeCblV3 } from './cblV3Write'

/** Reads a book of any version. What is no book gives null, a damaged book throws. */
export function readCbl(file: Uint8Array): CblBook | null {
  return finishAtOnce(readCblInSteps(file))
}

/** A book may hold thousands of games: each is a step. */
export function* readCblInSteps(file: Uint8Array): Steps<CblBook | null> {
  if (!hasMagic(file, CBL_MAGIC)) {
    const isVersion2 = hasMagic(file, CBL_V2_MAGIC) && !hasMagic(file, CBR_MAGIC)
    return isVersion2 ? yield* readCblV2(file) : null
  }
  if (file.length < HEADER_SIZE) throw new Error('Truncated CBL header')
  return yield* readU32(file, VERSION) === 3 ? readCblV3(file) : readScatteredBook(file)
}

/**
 * Writes a whole book, in the version that it came from unless told otherwise. Compression, from 0
 * to 3, is for version 2. A game that was read keeps its bytes as long as it is the same object.
 */
export function writeCbl(
  book: CblBook,
  options: { version?: number; compression?: number } = {},
): Uint8Array<ArrayBuffer> {
  const version = options.version ?? (isCblV2Book(book) ? 2 : 3)
  if (version === 3) return writeCblV3(book)
  if (version === 2) return writeCblV2Book(book, options)
  throw new Error('Unsupported CBL output version')
}

/** Whether one game can be replaced in the book's file. */
export function isWritableCbl(book: CblBook): boolean {
  return isCblV2Book(book) || cblV3Source(book) !== undefined
}

/**
 * The file of a book that was read, with one game replaced and everything else as it was. The book
 * itself stays as it is: read the new file for the new book.
 */
export function updateCblBook(
  book: CblBook,
  index: number,
  root: PlainMoveNode,
  info: CblGameInfo,
): Uint8Array<ArrayBuffer> {
  return isCblV2Book(book)
    ? updateCblV2Book(book, index, root, info)
    : updateCblV3(book, index, root, info)
}
