/*
 * Reads a CBL book of version 3 into games and attachments, and remembers the bytes they came
 * from. `readCblV3` first has `readSlots` check the whole directory against the file's length,
 * then reads one slot between two yields, so a long book can be read in pieces. Two weak maps link
 * the book to its file parts and each game to its record. The writer looks there to keep bytes
 * that the parsed objects don't hold.
 */
import {
  binaryToInfo_CBR,
  binaryToNode_CBR,
  CBR_MAGIC,
  minCbrSize,
  readStr_CBR,
} from '@/core/kestrune/binary/cbr'
import { readCblInfo } from '@/core/kestrune/binary/cbl'
import { readU32 } from '@/core/littleEndian'
import type { Steps } from '@/core/longWork'
import { hasMagic } from '@/core/magic'
import { readUnlessTooLong } from '@/core/tree/gameSize'
import type { CblAttachment, CblBook, CblGame } from './cblBook'
import {
  attachmentEntry,
  BLOCK_SIZE,
  CAPACITY,
  type CblSlot,
  ENTRY_SIZE,
  HEADER_SIZE,
  IS_ATTACHMENT,
  IS_GAME,
  readEntry,
} from './cblV3Layout'

/** What a book's file held. The bytes are views of the file. */
export interface CblV3Source {
  header: Uint8Array
  /**
   * Every directory entry in its place, empty ones included, so that an update can put each back
   * at the same index.
   */
  slots: readonly CblSlot[]
  /** The slot of each game, in the book's order. */
  gameSlots: readonly number[]
}

/**
 * Both maps go by identity: a copy of a book or a game, even with equal contents, has no bytes
 * here. The bytes can be freed together with the object.
 */
const sources = new WeakMap<CblBook, CblV3Source>()
const records = new WeakMap<CblGame, Uint8Array>()

export function cblV3Source(book: CblBook): CblV3Source | undefined {
  return sources.get(book)
}

/** The record from which a game was read. */
export function cblV3Record(game: CblGame): Uint8Array | undefined {
  return records.get(game)
}

export function* readCblV3(file: Uint8Array): Steps<CblBook> {
  const slots = readSlots(file)
  const games: { game: CblGame; order: number; slot: number }[] = []
  const attachments: CblAttachment[] = []
  for (const [slot, { entry, payload }] of slots.entries()) {
    const { flags, order, length } = readEntry(entry)
    // The payload covers whole blocks; `length` cuts off the padding.
    const content = payload.subarray(0, length)
    // The game bit is tested first, so flags 5 give a game. An entry with neither bit adds nothing
    // here but stays in `slots`.
    if (flags & IS_GAME) games.push({ game: readGame(content), order, slot })
    else if (flags & IS_ATTACHMENT) attachments.push(readAttachment(entry, content))
    yield
  }
  // The sort is stable, so games of equal order keep their directory order. It must come before
  // `gameSlots` is built: games of order 1 in slot 0 and order 0 in slot 3 give `[3, 0]`.
  games.sort((a, b) => a.order - b.order)

  const book = { info: readCblInfo(file), books: games.map(({ game }) => game), attachments }
  const header = file.subarray(0, HEADER_SIZE)
  sources.set(book, { header, slots, gameSlots: games.map(({ slot }) => slot) })
  return book
}

/**
 * Entries hold no offsets: a payload begins where the blocks of the one before end. One wrong
 * block count would shift all that follow, so anything that doesn't add up to the exact file
 * length is refused.
 */
function readSlots(file: Uint8Array): CblSlot[] {
  const directoryEnd = HEADER_SIZE + readU32(file, CAPACITY) * ENTRY_SIZE
  if (directoryEnd > file.length) throw new Error('Truncated CBL directory')
  const slots: CblSlot[] = []
  let payloadStart = directoryEnd
  for (let at = HEADER_SIZE; at < directoryEnd; at += ENTRY_SIZE) {
    const entry = file.subarray(at, at + ENTRY_SIZE)
    const { blocks, length } = readEntry(entry)
    const payloadEnd = payloadStart + blocks * BLOCK_SIZE
    // A length of 5000 fits in two blocks (8192) but not in one (4096).
    if (length > blocks * BLOCK_SIZE || payloadEnd > file.length) {
      throw new Error('Truncated CBL record')
    }
    slots.push({ entry, payload: file.subarray(payloadStart, payloadEnd) })
    payloadStart = payloadEnd
  }
  if (payloadStart !== file.length) throw new Error('Unexpected CBL trailing data')
  return slots
}

function readGame(record: Uint8Array): CblGame {
  if (!hasMagic(record, CBR_MAGIC) || record.length < minCbrSize(record)) {
    throw new Error('Invalid CBL record')
  }
  const node = readUnlessTooLong(() => {
    const tree = binaryToNode_CBR(record)
    if (!tree) throw new Error('Unsupported CBR version')
    return tree
  })
  const game = { info: binaryToInfo_CBR(record), node }
  // This also happens for a game that is too long to get a tree, so it can still be written back
  // from its record.
  records.set(game, record)
  return game
}

function readAttachment(directory: Uint8Array, bytes: Uint8Array): CblAttachment {
  const name = readStr_CBR(directory, attachmentEntry.name, attachmentEntry.nameSize)
  // The entry goes along because the writer takes the attachment's flags and name from it.
  return { name, bytes, directory }
}
