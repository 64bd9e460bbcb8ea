/*
 * Reads a version 2 book into a `CblBook` and writes it back with as many of its original bytes as
 * possible. Reading checks the header, unpacks the data, takes the book's own fields and then
 * hands each game's bytes to `readCblV2Game`. What is needed to repeat the packing and the texts
 * is kept in a `WeakMap` under the book object, so a copy of a book counts as new. Both ways of
 * writing end in `writeCblV2`, which expects finished games with their lengths in front.
 */
import { deflateSync, zlibSync } from 'fflate'
import { inflate } from '@/core/archive/inflate'
import { readU32, writeU32 } from '@/core/littleEndian'
import type { Steps } from '@/core/longWork'
import { writeMagic } from '@/core/magic'
import type { PlainMoveNode } from '@/core/types'
import type { CblBook, CblBookInfo, CblGame, CblGameInfo } from './cblBook'
import {
  CblV2FieldWriter,
  CblV2Reader,
  joinLines,
  splitLines,
  type StoredTexts,
} from './cblV2Fields'
import { cblV2GameBytes, readCblV2Game, withLength, writeCblV2Game } from './cblV2Game'
import { utcTimestamp } from './utcTimestamp'

export const CBL_V2_MAGIC = 'CCBridge'
const VERSION = 21
/**
 * Byte offsets: eight bytes of magic, then three 32-bit numbers, then the data from byte 20.
 */
const HEADER = { version: 8, compression: 12, size: 16, end: 20 }
const ZLIB_START = 0x78
const ZLIB_HEADER_SIZE = 2

/** Move trees of more data than this would not fit into a page's memory. */
const MAX_DATA_SIZE = 128 * 1024 * 1024

/** 0 stores the data as it is. */
type CblCompression = 0 | 1 | 2 | 3

/**
 * The compression level for each code other than 0.
 */
const LEVELS = { 1: 1, 2: 6, 3: 9 } as const

/** How a book's file was packed, and the texts of its first part. */
interface BookSource {
  compression: CblCompression
  isZlib: boolean
  texts: StoredTexts
}

const sources = new WeakMap<CblBook, BookSource>()

export function isCblV2Book(book: CblBook): boolean {
  return sources.has(book)
}

/**
 * Yields after each game so that the caller can spread a long book over several steps. The book is
 * registered in `sources` only once everything has been read.
 */
export function* readCblV2(file: Uint8Array): Steps<CblBook> {
  if (file.length < HEADER.end) throw new Error('Truncated CBL v2 data')
  if (readU32(file, HEADER.version) !== VERSION) throw new Error('Unsupported CBL v2 version')
  const compression = toCompression(readU32(file, HEADER.compression))
  const packed = file.subarray(HEADER.end)
  // Stored data counts as zlib, so that such a book gets a zlib stream if it is later written with
  // compression.
  const isZlib = compression === 0 || packed[0] === ZLIB_START
  const data = compression === 0 ? packed : unpack(packed, isZlib, readU32(file, HEADER.size))
  if (data.length !== readU32(file, HEADER.size)) throw new Error('Invalid CBL v2 data size')

  const reader = new CblV2Reader(data)
  // The properties are evaluated from top to bottom, which makes their order the order of the
  // fields in the file.
  const header = {
    name: reader.readText('name'),
    from: reader.readText('from'),
    other: reader.readText('other'),
    creator: reader.readText('creator'),
    creatoremail: reader.readText('creatoremail'),
    createtime: reader.readTime('createtime'),
    modifytime: reader.readTime('modifytime'),
  }
  const count = reader.readU32()
  const info = { ...header, remark: splitLines(reader.readText('remark')) }
  const books: CblGame[] = []
  while (books.length < count) {
    books.push(readCblV2Game(takeGame(reader)))
    yield
  }
  if (reader.takeRest().length > 0) throw new Error('Unexpected CBL v2 trailing data')

  const book: CblBook = { info, books, attachments: [] }
  sources.set(book, { compression, isZlib, texts: reader.texts })
  return book
}

/** Writes a whole book, packed like its source unless told otherwise. */
export function writeCblV2Book(
  book: CblBook,
  { compression }: { compression?: number } = {},
): Uint8Array<ArrayBuffer> {
  if (book.attachments?.length) throw new Error('CBL v2 does not support attachments')
  const source = sources.get(book)
  // A game that was read passes its old bytes along, so its unchanged parts are copied; a new one
  // is written from its fields alone.
  const games = book.books.map((game) => writeCblV2Game(game, cblV2GameBytes(game)))
  // An explicit option wins over the source's code, and a book with neither is stored unpacked.
  // The check also covers numbers from the caller.
  const chosen = toCompression(compression ?? source?.compression ?? 0)
  return writeCblV2(book.info, games, source, chosen)
}

/** The book's file with one game replaced; every other game keeps its bytes. */
export function updateCblV2Book(
  book: CblBook,
  index: number,
  node: PlainMoveNode,
  changes: CblGameInfo,
): Uint8Array<ArrayBuffer> {
  const source = sources.get(book)
  const game = book.books[index]
  const stored = game && cblV2GameBytes(game)
  // An index outside the book ends here too, since `game` is then undefined.
  if (!source || !stored) throw new Error('CBL is not writable')

  const games = book.books.map((other) => {
    const bytes = cblV2GameBytes(other)
    return bytes ? withLength(bytes) : writeCblV2Game(other)
  })
  const info = { ...game.info, ...changes }
  // Both sides carry their length in front. If the edit changes no byte of the game, the old
  // modification times stay.
  if (hasSameBytes(writeCblV2Game({ info, node }, stored), games[index])) {
    return writeCblV2(book.info, games, source, source.compression)
  }
  // Game and book get the same time. It is spread in last, so it overrides a `modifytime` from
  // `changes`.
  const modifytime = utcTimestamp()
  games[index] = writeCblV2Game({ info: { ...info, modifytime }, node }, stored)
  return writeCblV2({ ...book.info, modifytime }, games, source, source.compression)
}

/** Takes the games behind their lengths. */
export function writeCblV2(
  info: CblBookInfo,
  games: readonly Uint8Array[],
  source: BookSource | undefined,
  compression: CblCompression,
): Uint8Array<ArrayBuffer> {
  const writer = new CblV2FieldWriter(source?.texts)
  writer.writeText('name', info.name)
  writer.writeText('from', info.from)
  writer.writeText('other', info.other)
  writer.writeText('creator', info.creator)
  writer.writeText('creatoremail', info.creatoremail)
  writer.writeTime('createtime', info.createtime)
  writer.writeTime('modifytime', info.modifytime)
  writer.writeU32(games.length)
  // The stored text still has its `||`, so the remark must be joined before the writer compares
  // the two.
  writer.writeText('remark', joinLines(info.remark ?? ''))
  for (const game of games) writer.writeBytes(game)
  const data = writer.toBytes()
  const packed = pack(data, compression, source?.isZlib ?? true)

  const file = new Uint8Array(HEADER.end + packed.length)
  writeMagic(file, CBL_V2_MAGIC)
  writeU32(file, HEADER.version, VERSION)
  writeU32(file, HEADER.compression, compression)
  // The unpacked length, which the reader needs before it inflates.
  writeU32(file, HEADER.size, data.length)
  file.set(packed, HEADER.end)
  return file
}

function takeGame(reader: CblV2Reader): Uint8Array {
  const length = reader.readU32()
  // The length includes its own four bytes: 104 means that 100 follow. Less than 4 would give a
  // negative count and move the reader backwards.
  if (length < 4) throw new Error('Truncated CBL v2 data')
  return reader.take(length - 4)
}

function toCompression(value: number): CblCompression {
  if (value === 0 || value === 1 || value === 2 || value === 3) return value
  throw new Error('Unsupported CBL v2 compression')
}

function pack(data: Uint8Array, compression: CblCompression, asZlib: boolean): Uint8Array {
  if (compression === 0) return data
  const options = { level: LEVELS[compression] }
  return asZlib ? zlibSync(data, options) : deflateSync(data, options)
}

/** Some programs write a zlib stream, others its bare contents. */
function unpack(packed: Uint8Array, isZlib: boolean, size: number): Uint8Array {
  // The size comes from the file, so it is checked before anything is inflated.
  if (size > MAX_DATA_SIZE) throw new Error('Invalid CBL v2 data size')
  try {
    // `inflate` gets bare deflate data in both cases, so the two header bytes of a zlib stream are
    // skipped.
    return inflate(isZlib ? packed.subarray(ZLIB_HEADER_SIZE) : packed, size)
  } catch (cause) {
    throw new Error('Invalid CBL v2 data size', { cause })
  }
}

function hasSameBytes(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length && a.every((byte, index) => byte === b[index])
}
