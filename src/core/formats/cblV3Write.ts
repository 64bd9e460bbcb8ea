/*
 * Writes CBL books of version 3, either whole or with one game replaced. `writeCblV3` builds a new
 * header and directory, while `updateCblV3` starts from the parts that the reader remembered and
 * changes one slot and the header's time. Both leave the layout of the file to `assembleCblV3`,
 * which works out each payload's place from the block counts in the entries. So an entry must
 * always be made for the very payload it is paired with.
 */
import { CBR_ID, nodeToBinary_CBR } from '@/core/kestrune/binary/cbr'
import { CBL_MAGIC, cblHeaderTexts, cblModifyTime } from '@/core/kestrune/binary/cbl'
import type { KestruneInfo } from '@/core/kestrune/info'
import { writeU32 } from '@/core/littleEndian'
import { writeMagic } from '@/core/magic'
import type { PlainMoveNode } from '@/core/types'
import type { CblBook, CblBookInfo, CblGame } from './cblBook'
import {
  assembleCblV3,
  BOOK_ID,
  CAPACITY,
  type CblSlot,
  changeEntry,
  ENTRY_SIZE,
  gameEntry,
  HEADER_SIZE,
  IS_CHANGED,
  NEW_GAME,
  readEntry,
  VERSION,
  writeUtf16Field,
} from './cblV3Layout'
import { cblV3Record, cblV3Source } from './cblV3Read'
import { GUID_SIZE, guidText, randomGuidBytes } from './guid'
import { updateCbr } from './updateCbr'
import { utcTimestamp } from './utcTimestamp'

/**
 * The smallest number of directory entries in a new book; the unused ones stay zero, which marks
 * them as empty.
 */
const MIN_CAPACITY = 128

/** Writes a whole book. A game that came from such a book keeps the bytes of its record. */
export function writeCblV3({ info, books, attachments = [] }: CblBook): Uint8Array<ArrayBuffer> {
  const slots = [
    ...books.map(writeGame),
    ...attachments.map(({ bytes, directory }, index) => {
      const { flags } = readEntry(directory)
      // Attachments go on counting after the games: behind two games, the first gets order 2.
      const order = books.length + index
      return { entry: changeEntry(directory, { flags, order, payload: bytes }), payload: bytes }
    }),
  ]
  return assembleCblV3(writeHeader(info, slots.length), slots)
}

/** The book's file with one game replaced. Every other payload, and every other entry, stays as it was. */
export function updateCblV3(
  book: CblBook,
  index: number,
  root: PlainMoveNode,
  info: KestruneInfo,
): Uint8Array<ArrayBuffer> {
  const source = cblV3Source(book)
  const stored = book.books[index] && cblV3Record(book.books[index])
  // The book and the game must both be the objects that the reader made. An index beyond the last
  // game ends here as well.
  if (!source || !stored) throw new Error('CBL is not writable')

  // `index` counts in the book's order and `changed` in the directory's.
  const changed = source.gameSlots[index]
  const oldEntry = source.slots[changed].entry
  const { flags, order } = readEntry(oldEntry)
  const payload = updateCbr(stored, root, info)
  // The order stays, so the game keeps its place in the book; flags 4 become 6.
  const entry = changeEntry(oldEntry, { flags: flags | IS_CHANGED, order, payload })
  writeUtf16Field(entry, gameEntry.title, gameEntry.titleSize, info.title ?? '')

  // The stored header is a view of the file that was read, and the book still relies on it, so the
  // new time goes into a copy.
  const header = source.header.slice()
  writeUtf16Field(header, cblModifyTime.offset, cblModifyTime.size, utcTimestamp())
  // `with` leaves the source's own list alone. If the new record needs more or fewer blocks, the
  // payloads behind it move, but their entries need no change.
  return assembleCblV3(header, source.slots.with(changed, { entry, payload }))
}

function writeGame(game: CblGame, index: number): CblSlot {
  // A stored record wins over the game's `node`, so a tree changed in place would not be written.
  // A changed game has to come as a new object.
  const payload = cblV3Record(game) ?? writeRecord(game, index)
  const fields = { flags: NEW_GAME, order: index, payload }
  const entry = changeEntry(new Uint8Array(ENTRY_SIZE), fields)
  // The entry repeats the id within the record. Its text has 38 characters, or 76 bytes, and fits
  // the 80 of the field with its closing zero.
  const id = guidText(payload.subarray(CBR_ID, CBR_ID + GUID_SIZE))
  writeUtf16Field(entry, gameEntry.id, gameEntry.idSize, id)
  writeUtf16Field(entry, gameEntry.title, gameEntry.titleSize, game.info.title ?? '')
  return { entry, payload }
}

function writeRecord({ node, info }: CblGame, index: number): Uint8Array {
  // The message counts games from one.
  if (!node) throw new Error(`Missing game ${index + 1}`)
  const record = nodeToBinary_CBR(node, info)
  // Only a new record gets a random id; a stored one keeps its own.
  record.set(randomGuidBytes(), CBR_ID)
  return record
}

function writeHeader(info: CblBookInfo, entries: number): Uint8Array {
  const header = new Uint8Array(HEADER_SIZE)
  writeMagic(header, CBL_MAGIC)
  writeU32(header, VERSION, 3)
  header.set(randomGuidBytes(), BOOK_ID)
  writeU32(header, 52, 0x7fffffff)
  // The next power of two, but at least 128: 129 entries give 256. For no entries the logarithm is
  // minus infinity and the power 0, so the minimum holds.
  writeU32(header, CAPACITY, Math.max(MIN_CAPACITY, 2 ** Math.ceil(Math.log2(entries))))
  for (const { key, offset, size } of cblHeaderTexts) {
    writeUtf16Field(header, offset, size, info[key] ?? '')
  }
  return header
}
