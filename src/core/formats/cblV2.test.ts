/*
 * Builds small version 2 books byte by byte and checks how `readCbl`, `writeCbl` and
 * `updateCblBook` treat them. `gameBytes` feeds `bookData`, whose result `bookFile` puts behind a
 * header, so a test can damage or change one layer and leave the others valid. `tree` is the
 * expected reading of `moves` and `comments`, and these three must change together. Most
 * comparisons are of exact bytes, which is why the clock is held still and the compression levels
 * match those of the writer.
 */
import { deflateSync, unzlibSync, zlibSync } from 'fflate'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { defaultFen } from '@/core/kestrune/position/position'
import type { PlainMoveNode } from '@/core/types'
import { mutateBytes } from '../../../tests/support/mutate'
import { isWritableCbl, readCbl, updateCblBook, writeCbl } from './cbl'
import type { CblBook } from './cblBook'

/**
 * Lowest byte first. The last part uses `>>>` so that a value with its top bit set does not turn
 * negative.
 */
const u32 = (value: number) => [value & 255, (value >> 8) & 255, (value >> 16) & 255, value >>> 24]
const ascii = (text: string) => [...Buffer.from(text, 'latin1')]
/**
 * The length counts bytes, not characters. Raw bytes are accepted too, for GBK text that `ascii`
 * could not produce.
 */
const text = (bytes: number[] | string) => {
  const content = typeof bytes === 'string' ? ascii(bytes) : bytes
  return [...u32(content.length), ...content]
}

/** Files 1 to 9 from red's left, rows 1 to 10 from black's back rank. */
const startSquares = [
  [0x1a, 0x2a, 0x3a, 0x4a, 0x5a, 0x6a, 0x7a, 0x8a, 0x9a, 0x28, 0x88, 0x17, 0x37, 0x57, 0x77, 0x97],
  [0x11, 0x21, 0x31, 0x41, 0x51, 0x61, 0x71, 0x81, 0x91, 0x23, 0x83, 0x14, 0x34, 0x54, 0x74, 0x94],
].flat()

/** The last two bytes say 炮二平五, 马8进7, 马2进3 and 炮八平五. */
const moves = [
  [3, 0, 0x77, 0x47, 0x51, 0x24],
  [4, 0, 0x70, 0x62, 0x17, 0x06],
  [4, 0, 0x10, 0x22, 0x11, 0x02],
  [3, 0, 0x17, 0x47, 0x57, 0x24],
]
/**
 * The GBK bytes of 中.
 */
const zhong = [0xd6, 0xd0]
/**
 * Four lines, one for each record in `moves`: `a||b`, 中 and two empty ones. An empty comment still
 * needs its line break.
 */
const comments = [...ascii('a||b\r\n'), ...zhong, ...ascii('\r\n\r\n\r\n')]

const moveSection = [...u32(4), ...moves.flat(), ...comments]

/**
 * The fields stand in the order in which the reader takes them. Start ply 3 gives move number 2 in
 * the FEN, result code 2 means 0-1, and the 1 after the start comment gives red the first turn.
 * The creation time is padded with three spaces to fill its 19 bytes.
 */
function gameBytes(
  title: string,
  section = moveSection,
  modified = '2020-01-02 03:04:05',
): number[] {
  return [
    ...startSquares,
    ...u32(2),
    ...text('event'),
    ...u32(3),
    ...text(title),
    // Another program cut this text in the middle of a character.
    ...text([...zhong, 0xbe]),
    ...[text('other'), text('place'), text('date'), text([...zhong]), text('black')].flat(),
    ...u32(2),
    ...[text('remark'), text(''), text('author'), text('')].flat(),
    ...text('start||x'),
    1,
    ...ascii('2020-01-02 03:04   '),
    ...ascii(modified),
    ...section,
  ]
}

/**
 * Each game's length includes its own four bytes, hence the `+ 4`.
 */
function bookData(games: number[][], modified = '2020-01-01 00:00:00'): Uint8Array {
  return Uint8Array.from([
    ...[text('name'), text('from'), text(''), text('me'), text('')].flat(),
    ...ascii('2020-01-01 00:00:00'),
    ...ascii(modified),
    ...u32(games.length),
    ...text('r1||r2'),
    ...games.flatMap((game) => [...u32(game.length + 4), ...game]),
  ])
}

/**
 * The size field holds the length of the unpacked data, even when `packed` is shorter.
 */
function bookFile(data: Uint8Array, compression = 0, packed = data): Uint8Array {
  const header = [...ascii('CCBridge'), ...u32(21), ...u32(compression), ...u32(data.length)]
  return Uint8Array.from([...header, ...packed])
}

function node(move: string, comment = '', ...next: PlainMoveNode[]): PlainMoveNode {
  return { move, comment, next, defaultIndex: 0 }
}

/**
 * Numbers 3, 4, 4, 3 in `moves` become depths 1, 2, 2, 1: two replies below h2e2, then b2e2 as a
 * second first move.
 */
const tree: PlainMoveNode = {
  fen: defaultFen.replace(/1$/, '2'),
  comment: 'start\r\nx',
  next: [node('h2e2', 'a\r\nb', node('h9g7', '中'), node('b9c7')), node('b2e2')],
  defaultIndex: 0,
}

const data = bookData(['one', 'two', 'three'].map((title) => gameBytes(title)))

function read(file: Uint8Array): CblBook {
  const book = readCbl(file)
  if (!book) throw new Error('No book')
  return book
}

// Changed books are stamped with the current UTC time, so the expected bytes need a fixed clock.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-09-08T17:30:00Z') }))
afterEach(() => void vi.useRealTimers())

describe('a book of version 2', () => {
  // The packed cases use the levels that the writer picks for codes 2 and 1; at another level the
  // rewritten file could differ from the original.
  it.each([
    ['stored', bookFile(data)],
    ['in a zlib stream', bookFile(data, 2, zlibSync(data))],
    ['in bare deflate data', bookFile(data, 1, deflateSync(data, { level: 1 }))],
  ])('opens, %s', (_, file) => {
    const book = read(file)
    expect(isWritableCbl(book)).toBe(true)
    expect(book).toMatchObject({ info: { name: 'name', remark: 'r1\r\nr2' }, attachments: [] })
    expect(book.books.map(({ info }) => info.title)).toEqual(['one', 'two', 'three'])
    expect(book.books[1].node).toEqual(tree)
    expect(book.books[1].info).toMatchObject({
      type: 2,
      start: 3,
      from: '中',
      red: '中',
      result: '0-1',
      createtime: '2020-01-02 03:04',
    })
    expect(writeCbl(book)).toEqual(file)
  })

  it('changes in one game only, and keeps the names that its moves had', () => {
    // Flips one bit in the last byte of every name. A name that was encoded anew instead of copied
    // would then show up as a difference.
    const odd = moves.map((move) => [...move.slice(0, 5), move[5] ^ 0x10])
    const section = [...u32(4), ...odd.flat(), ...comments]
    const games = [gameBytes('one'), gameBytes('two', section), gameBytes('three')]
    const book = read(bookFile(bookData(games)))

    const changed = structuredClone(tree)
    changed.next[1].comment = 'new'
    // After b2e2 this move arises in a position that the source doesn't have, so its name is
    // encoded afresh, without the flipped bit.
    changed.next[1].next = [node('h9g7')]
    const file = updateCblBook(book, 1, changed, { title: 'two', round: '3' })

    const now = '2026-09-08 17:30:00'
    const newMoves = [...odd.flat(), 4, 0, 0x70, 0x62, 0x17, 0x06]
    // Cutting the last break removes the empty fourth comment; `new` takes its place and the fifth
    // line belongs to the added move.
    const newComments = [...comments.slice(0, -2), ...ascii('new\r\n\r\n')]
    games[1] = gameBytes('two', [...u32(5), ...newMoves, ...newComments], now)
    expect(file).toEqual(bookFile(bookData(games, now)))
    expect(book.books[1].node).toEqual(tree)
  })

  it('is compressed as a new book when it was not before', () => {
    const file = writeCbl(read(bookFile(data)), { compression: 2 })
    expect(Buffer.from(unzlibSync(file.subarray(20))).equals(data)).toBe(true)
  })

  // The clock stands in 2026, so an unwanted new modification time would change the file.
  it('stays the same when the game is', () => {
    const file = bookFile(data, 3, zlibSync(data, { level: 9 }))
    expect(updateCblBook(read(file), 0, tree, { title: 'one' })).toEqual(file)
  })

  it('is written from nothing, as other programs read it', () => {
    const game = { info: { title: 'T', result: '1-0' }, node: { ...tree, defaultIndex: 1 } }
    const file = writeCbl({ info: { name: 'N' }, books: [game] }, { version: 2, compression: 2 })
    const unpacked = Buffer.from(unzlibSync(file.subarray(20)))
    // The default child is written first, so b2e2 leads. Without a source, numbering begins at 1,
    // so 3 and 4 become 1 and 2.
    const records = [moves[3], moves[0], moves[1], moves[2]].map(([number, ...rest]) => [
      number - 2,
      ...rest,
    ])
    expect(unpacked.includes(Buffer.from(startSquares))).toBe(true)
    expect(unpacked.includes(Buffer.from([...u32(4), ...records.flat()]))).toBe(true)
    const copy = read(file)
    // The file has no field for a default index, only the order, so the former default comes back
    // as the first child.
    expect(copy.books[0].node).toEqual({ ...tree, next: tree.next.toReversed() })
    expect(copy.books[0].info).toMatchObject({ title: 'T', result: '1-0', type: 2, start: 3 })
  })

  const section = (...records: number[][]) => [
    ...u32(records.length),
    ...records.flat(),
    ...records.flatMap(() => [13, 10]),
  ]
  const bookOf = (game: number[]) => bookFile(bookData([game]))

  // The two board cases put the first piece on the second one's square and beyond the ninth file.
  // The two sequence cases jump from number 3 to 5, which skips a parent, and fall to 2, which
  // lies above the first move.
  it.each([
    ['Unsupported CBL v2 version', bookFile(data).with(8, 22)],
    ['Unsupported CBL v2 compression', bookFile(data).with(12, 4)],
    ['Invalid CBL v2 data size', bookFile(data).with(16, 0)],
    ['Invalid CBL v2 data size', bookFile(data, 2, zlibSync(data)).with(19, 255)],
    ['Invalid CBL v2 data size', bookFile(data, 2, zlibSync(new Uint8Array(1e8)))],
    ['Invalid CBL v2 data size', bookFile(data, 2, zlibSync(data).subarray(0, -9))],
    ['Truncated CBL v2 data', bookFile(data.subarray(0, -2))],
    ['Truncated CBL v2 data', bookFile(data).subarray(0, 19)],
    ['Unexpected CBL v2 trailing data', bookFile(Uint8Array.from([...data, 0]))],
    ['Invalid CBL v2 board position', bookOf(gameBytes('').with(0, 0x2a))],
    ['Invalid CBL v2 board position', bookOf(gameBytes('').with(0, 0xb1))],
    ['Invalid CBL v2 move sequence', bookOf(gameBytes('', section(moves[0], moves[1].with(0, 5))))],
    ['Invalid CBL v2 move sequence', bookOf(gameBytes('', section(moves[0], moves[1].with(0, 2))))],
    ['Invalid CBL v2 move coordinate', bookOf(gameBytes('', section(moves[0].with(2, 0x97))))],
    ['Invalid CBL v2 annotation count', bookOf(gameBytes('', section(moves[0]).slice(0, -2)))],
  ])('is refused when it is damaged: %s', (message, file) => {
    expect(() => readCbl(file)).toThrow(message)
  })

  // The timestamp has 20 bytes, e5 is an empty square, and the last board has three red rooks for
  // two slots.
  it.each([
    ['CBL v2 text is not representable in GBK', tree, { red: '😀' }],
    ['CBL v2 timestamp exceeds 19 bytes', tree, { createtime: '2026-09-08 17:30:00Z' }],
    ['Invalid CBL v2 game result', tree, { result: 'won' }],
    ['Unsupported CBL v2 notation', { ...tree, next: [node('e5e6')] }, {}],
    ['CBL v2 board exceeds piece slots', { ...tree, fen: '3k5/9/9/9/9/9/9/9/9/RRR1K4 w' }, {}],
  ])('takes no game that it can’t hold: %s', (message, changed, info) => {
    expect(() => updateCblBook(read(bookFile(data)), 0, changed, info)).toThrow(message)
  })

  // Any damage may be read or refused, but an error from elsewhere, such as a `RangeError` without
  // CBL in its text, fails the test.
  it('is read or refused in its own words, however damaged', () => {
    mutateBytes([bookFile(data), bookFile(data, 2, zlibSync(data))], (bytes) => {
      try {
        readCbl(bytes)
      } catch (error) {
        expect(String(error)).toContain('CBL')
      }
    })
  })
})
