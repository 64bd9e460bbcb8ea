import { fileExtension } from '@/core/archive/paths'
import { Utils } from '@/core/board/utils'
import { parseJieqiPgn } from '@/core/jieqi/recordText'
import { binaryToInfo, binaryToNode } from '@/core/kestrune/binary/recordBinary'
import type { KestruneInfo } from '@/core/kestrune/info'
import { dataToInfo, dataToNode, splitGames } from '@/core/kestrune/text/recordText'
import { finishAtOnce, finishBesides, type Steps } from '@/core/longWork'
import { TooManyMovesError } from '@/core/tree/gameSize'
import type { PlainMoveNode } from '@/core/types'
import { readCblInSteps } from './cbl'
import type { CblBook, CblGame } from './cblBook'
import { positionTextToTree } from './positionCommand'

export interface ReadGame {
  type: 'game'
  node: PlainMoveNode
  info: KestruneInfo | null
}

/** Keep a book out of reactive state: it and its games are known by identity. */
export interface ReadBook {
  /** A text of several games is a book that says nothing about itself. */
  type: 'cbl' | 'games'
  book: CblBook
}

export type ReadRecord = ReadGame | ReadBook

export const BINARY_RECORD_EXTENSIONS: readonly string[] = ['xqf', 'ccm', 'cbr', 'cbl']
export const IMAGE_FILE_EXTENSIONS: readonly string[] = ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'webp']

/** A game of covered pieces, which the application doesn't open. */
export class JieqiRecordError extends Error {
  override readonly name = 'JieqiRecordError'
}

/**
 * Reads a game or a book by the file's ending. What holds neither gives null. A game that can be told
 * but not opened throws, so that the user hears why: `JieqiRecordError` or `TooManyMovesError`.
 */
export async function readRecordFile(file: File): Promise<ReadRecord | null> {
  const extension = fileExtension(file.name)
  try {
    if (!BINARY_RECORD_EXTENSIONS.includes(extension)) {
      return await finishBesides(readTextInSteps(await Utils.readTextFile(file)))
    }
    const bytes = new Uint8Array(await file.arrayBuffer())
    const book = await readCblBook(bytes)
    if (book) return { type: 'cbl', book }
    return extension === 'cbl' ? null : readBinaryRecord(bytes)
  } catch (error) {
    if (error instanceof JieqiRecordError || error instanceof TooManyMovesError) throw error
    return null
  }
}

/** The page stays usable meanwhile: a book may hold thousands of games. A damaged one gives null. */
export async function readCblBook(bytes: Uint8Array): Promise<CblBook | null> {
  return finishBesides(readCblInSteps(bytes)).catch(() => null)
}

/** All games of a text, where `readTextRecord` reads the first. */
export function readTextRecords(text: string): ReadRecord | null {
  return finishAtOnce(readTextInSteps(text))
}

function* readTextInSteps(text: string): Steps<ReadRecord | null> {
  const books: CblGame[] = []
  let hasGame = false
  for (const game of splitGames(text)) {
    books.push(readWhenNeeded(game))
    // Books of other games than this one hold thousands that can't be read.
    hasGame ||= books[books.length - 1].node !== null
    yield
  }
  return books.length > 1 && hasGame
    ? { type: 'games', book: { info: {}, books } }
    : readTextRecord(text)
}

/** The moves of a whole book would take minutes and much memory, and few are looked at at a time. */
function readWhenNeeded(text: string): CblGame {
  return {
    info: readInfo(() => dataToInfo(text)) ?? {},
    get node() {
      try {
        return readTextRecord(text)?.node ?? null
      } catch {
        return null
      }
    },
  }
}

export function readTextRecord(text: string): ReadGame | null {
  const commanded = positionTextToTree(text)
  if (commanded) return { type: 'game', node: commanded, info: null }
  if (parseJieqiPgn(text)) throw new JieqiRecordError()
  const node = dataToNode(text)
  return node && { type: 'game', node, info: readInfo(() => dataToInfo(text)) }
}

function readBinaryRecord(bytes: Uint8Array): ReadGame | null {
  const node = binaryToNode(bytes)
  return node && { type: 'game', node, info: readInfo(() => binaryToInfo(bytes)) }
}

/** A game without its names is better than none. */
function readInfo(read: () => KestruneInfo): KestruneInfo | null {
  try {
    return read()
  } catch {
    return null
  }
}
