import { fileExtension } from '@/core/archive/paths'
import { decodeText, mayBeText } from '@/core/decodeText'
import { parseJieqiPgn } from '@/core/jieqi/recordText'
import { binaryToInfo, binaryToNode, isBinaryRecord } from '@/core/kestrune/binary/recordBinary'
import type { KestruneInfo } from '@/core/kestrune/info'
import { nodeToNodeList } from '@/core/kestrune/notation/moveLists'
import { fenToSituation, type Situation, trustedFen } from '@/core/kestrune/position/position'
import { playLegalMove } from '@/core/kestrune/rules/rules'
import { findPosition } from '@/core/kestrune/text/mainLine'
import {
  dataToInfo,
  IllegalMoveError,
  readRecord,
  splitGames,
} from '@/core/kestrune/text/recordText'
import { readTitle } from '@/core/kestrune/text/remarks'
import { finishAtOnce, finishBesides, type Steps } from '@/core/longWork'
import { TooManyMovesError } from '@/core/tree/gameSize'
import type { PlainMoveNode } from '@/core/types'
import { readCblInSteps } from './cbl'
import type { CblBook, CblGame } from './cblBook'
import { positionTextToTree } from './positionCommand'
import { BINARY_RECORD_EXTENSIONS } from './recordExtensions'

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

/** A game of covered pieces, which the application doesn't open. */
export class JieqiRecordError extends Error {
  override readonly name = 'JieqiRecordError'
}

/**
 * Reads a game or a book. What holds neither gives null. A game that can be told but not opened throws, so
 * that the user hears why: `IllegalMoveError`, `JieqiRecordError` or `TooManyMovesError`.
 */
export async function readRecordFile(file: File): Promise<ReadRecord | null> {
  try {
    const bytes = new Uint8Array(await file.arrayBuffer())
    const book = await readCblBook(bytes)
    if (book) return { type: 'cbl', book }
    const extension = fileExtension(file.name)
    const isBinary = BINARY_RECORD_EXTENSIONS.some((known) => known === extension)
    if (isBinary || isBinaryRecord(bytes)) return readBinaryRecord(bytes)
    if (!mayBeText(bytes)) return null
    return await finishBesides(readTextInSteps(decodeText(bytes), file.name))
  } catch (error) {
    if (reasons.some((reason) => error instanceof reason)) throw error
    return null
  }
}

const reasons = [IllegalMoveError, JieqiRecordError, TooManyMovesError]

/** The page stays usable meanwhile: a book may hold thousands of games. A damaged one gives null. */
export async function readCblBook(bytes: Uint8Array): Promise<CblBook | null> {
  return finishBesides(readCblInSteps(bytes)).catch(() => null)
}

/** All games of a pasted text, where `readTextRecord` reads the first. */
export function readTextRecords(text: string): ReadRecord | null {
  return finishAtOnce(readTextInSteps(text.replace(/https?:\/\/\S{1,2000}/g, decodeLink)))
}

/** Links of opening databases hold a position, with its blanks behind a code. */
function decodeLink(link: string): string {
  try {
    const decoded = decodeURIComponent(link.replaceAll('+', ' '))
    return findPosition(decoded) === null ? link : decoded
  } catch {
    return link
  }
}

function* readTextInSteps(written: string, fileName = ''): Steps<ReadRecord | null> {
  const text = withUsualLineEnds(written)
  const books: CblGame[] = []
  let hasGame = false
  for (const game of splitGames(text)) {
    books.push(readWhenNeeded(game))
    // Books of other games than this one hold thousands that can't be read.
    hasGame ||= books[books.length - 1].node !== null
    yield
  }
  if (books.length > 1 && hasGame) return { type: 'games', book: { info: {}, books } }
  const game = readTextRecord(text)
  const isNumbered = /^\d{1,4}\.[^.]*$/.test(fileName)
  return game?.info && isNumbered ? { ...game, info: readInfo(() => describeText(text)) } : game
}

/**
 * Windows has a carriage return in front of each line feed, or of "||", which stands for one in notes; some transfers
 * have added another. Old Macs have nothing else.
 */
function withUsualLineEnds(text: string): string {
  return text.replace(/\r\r?(?=\n|\|\|)/g, '').replaceAll('\r', '\n')
}

/** The moves of a whole book would take minutes and much memory, and few are looked at at a time. */
function readWhenNeeded(text: string): CblGame {
  return {
    info: readInfo(() => describeText(text)) ?? {},
    get node() {
      try {
        return readTextRecord(text)?.node ?? null
      } catch {
        return null
      }
    },
  }
}

/** One of many games without names is known by what stands in front of it: "001.txt" says less. */
function describeText(text: string): KestruneInfo {
  const info = dataToInfo(text)
  const isNamed = Object.keys(info).some((key) => key !== 'result')
  const title = isNamed ? '' : readTitle(text)
  return title ? { ...info, title } : info
}

export function readTextRecord(text: string): ReadGame | null {
  const commanded = positionTextToTree(text)
  if (commanded) return { type: 'game', node: commanded, info: null }
  if (parseJieqiPgn(text)) throw new JieqiRecordError()
  const node = readRecord(text)
  return (
    node && { type: 'game', node: nameIllegalMove(node), info: readInfo(() => dataToInfo(text)) }
  )
}

function readBinaryRecord(bytes: Uint8Array): ReadGame | null {
  const node = binaryToNode(bytes)
  return (
    node && { type: 'game', node: nameIllegalMove(node), info: readInfo(() => binaryToInfo(bytes)) }
  )
}

/** Formats that hold squares are read without playing them. Nothing is taken from such a game. */
function nameIllegalMove(node: PlainMoveNode): PlainMoveNode {
  if (node.unplayed) return node
  const [fen, ...moves] = nodeToNodeList(node)
  let cells: Situation | null = fenToSituation(trustedFen(fen))
  const unplayed = moves.find((move) => {
    cells = cells && playLegalMove(cells, move)
    return !cells
  })
  return unplayed ? { ...node, unplayed } : node
}

/** A game without its names is better than none. */
function readInfo(read: () => KestruneInfo): KestruneInfo | null {
  try {
    return read()
  } catch {
    return null
  }
}
