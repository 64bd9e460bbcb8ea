/*
 * Checks reading, updating and writing of CBL books of version 3 against files assembled here byte
 * by byte. `bookFile` lays out header, directory and payload blocks from a list of slots, and the
 * tests compare what comes back either with a second such file or with the games it should hold.
 * The damage tests start from the same `file` and change or cut single bytes of it. Books of
 * version 2 and files that are no book at all come last.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nodeToBinary_CBR } from '@/core/kestrune/binary/cbr'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { mutateBytes } from '../../../tests/support/mutate'
import { isWritableCbl, readCbl, updateCblBook, writeCbl } from './cbl'
import type { CblBook } from './cblBook'

/**
 * These sizes are written out as numbers, not imported from the layout, so a wrong size there
 * fails a test instead of shifting both sides alike.
 */
const HEADER = 66_624
const REMARK = 1088
const ENTRY = 276
const BLOCK = 4096

const utf16 = (text: string) => Buffer.from(text, 'utf16le')
const game = (comment = '') => stepListToNode('', ['h2e2'], ['', comment])

/**
 * The fills stand for bytes that no reader interprets. An update has to carry them over, which is
 * why the expected payload of the update test gets the same two fills.
 */
function record(title: string, comment = ''): Uint8Array {
  const bytes = nodeToBinary_CBR(game(comment), { title, red: '甲' })
  // What other programs keep in a record and nobody describes.
  bytes.fill(7, 20, 60)
  bytes.fill(9, 1850, 1860)
  return bytes
}

interface Slot {
  flags: number
  order: number
  payload: Uint8Array
  name: string
}

/**
 * The capacity equals the number of slots, so the directory has no spare entries and the first
 * payload follows the last slot directly.
 */
function bookFile(slots: Slot[], version = 3): Uint8Array {
  // Three bytes still take one whole block of 4096, while an empty payload takes none.
  const blocks = slots.map(({ payload }) => Math.ceil(payload.length / BLOCK))
  const size = HEADER + slots.length * ENTRY + blocks.reduce((sum, count) => sum + count, 0) * BLOCK
  const file = new Uint8Array(size)
  const view = new DataView(file.buffer)
  file.set(Buffer.from('CCBridgeLibrary'))
  view.setUint32(16, version, true)
  view.setUint32(60, slots.length, true)
  file.set(utf16('书'), 64)
  file.set(utf16('about'), REMARK)
  let at = HEADER + slots.length * ENTRY
  for (const [index, { flags, order, payload, name }] of slots.entries()) {
    const entry = HEADER + index * ENTRY
    view.setUint32(entry, flags, true)
    view.setUint32(entry + 4, order, true)
    view.setUint32(entry + 8, blocks[index], true)
    view.setUint32(entry + 12, payload.length, true)
    // A game has its title at byte 100 of the entry, an attachment its name at byte 20.
    file.set(utf16(name), entry + (flags & 4 ? 100 : 20))
    file.set(payload, at)
    at += blocks[index] * BLOCK
  }
  return file
}

/**
 * The directory order differs from the book's order on purpose: the game of order 0 stands in slot
 * 3 and that of order 1 in slot 0. The first slot has the bits of a game and of an attachment
 * together (5 = 4 + 1) and must count as a game. The third is empty, and must neither be listed
 * nor shift the others.
 */
const slots: Slot[] = [
  { flags: 5, order: 1, payload: record('second', 'x'.repeat(1500)), name: 'second' },
  { flags: 1, order: 0, payload: Uint8Array.of(1, 2, 3), name: 'photo.jpg' },
  { flags: 0, order: 0, payload: new Uint8Array(), name: '' },
  { flags: 4, order: 0, payload: record('first'), name: 'first' },
]
const file = bookFile(slots)

function read(bytes: Uint8Array): CblBook {
  const book = readCbl(bytes)
  if (!book) throw new Error('No book')
  return book
}

// An update stamps the header with the current time, so the clock has to stand still for a
// comparison of whole files.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-09-08T17:30:00Z') }))
afterEach(() => void vi.useRealTimers())

describe('a book of version 3', () => {
  it('opens with its games in their order, and its attachments', () => {
    const book = read(file)
    expect(isWritableCbl(book)).toBe(true)
    expect(book.info).toMatchObject({ name: '书', remark: 'about', creator: '' })
    expect(book.books.map(({ info }) => info.title)).toEqual(['first', 'second'])
    expect(book.books[0].node?.next[0].move).toBe('h2e2')
    expect(book.attachments).toMatchObject([{ name: 'photo.jpg', bytes: Uint8Array.of(1, 2, 3) }])
  })

  it('changes in one game only', () => {
    const book = read(file)
    // Game 0 of the book is `first`, in slot 3, so the slots before it must come out unchanged.
    const changed = updateCblBook(book, 0, game('好'.repeat(1500)), { title: '新', red: '甲' })

    const payload = nodeToBinary_CBR(game('好'.repeat(1500)), { title: '新', red: '甲' })
    payload.fill(7, 20, 60)
    payload.fill(9, 1850, 1860)
    // Flags 6 are the old 4 with the bit for a changed game, 2, added.
    const expected = bookFile([...slots.slice(0, 3), { flags: 6, order: 0, payload, name: '新' }])
    // The old title was longer, and nothing of it is left.
    expected.set(utf16('2026-09-08 17:30:00'), 1024)
    // The long comment makes the record need one more block, and nothing else may grow.
    expect(changed.length).toBe(file.length + BLOCK)
    expect(changed).toEqual(expected)
    // The update gives new bytes and leaves the book that was read as it was.
    expect(book.books[0].info.title).toBe('first')
  })

  // The capacity is a power of two and at least 128: 3 games get 128 entries, and 200 get 256.
  it.each([
    [3, 128],
    [200, 256],
  ])('is written from nothing: %i games', (count, capacity) => {
    const books = Array.from({ length: count }, (_, index) => ({
      info: { title: `game ${index}` },
      node: game(),
    }))
    const written = writeCbl({ info: { name: 'N', remark: 'r' }, books })
    expect(new DataView(written.buffer).getUint32(60, true)).toBe(capacity)
    // Payloads begin after the whole directory, unused entries included.
    const first = HEADER + capacity * ENTRY
    expect(Buffer.from(written.subarray(first, first + 15)).toString()).toBe('CCBridge Record')
    const copy = read(written)
    expect(copy.info).toMatchObject({ name: 'N', remark: 'r' })
    expect(copy.books).toMatchObject(books)
  })

  it('keeps the records and attachments of the games that are written anew', () => {
    const { info, books, attachments } = read(file)
    // `toReversed` makes a new array of the same game objects, and by those objects the writer
    // finds the stored records.
    const copy = writeCbl({ info, books: books.toReversed(), attachments })
    expect(read(copy).books).toEqual(books.toReversed())
    expect(read(copy).attachments?.map(({ name, bytes }) => [name, [...bytes]])).toEqual([
      ['photo.jpg', [1, 2, 3]],
    ])
    for (const { payload } of slots)
      expect(Buffer.from(copy).includes(Buffer.from(payload))).toBe(true)
  })

  // The offset in the file of a byte within a slot's directory entry.
  const entry = (slot: number, field: number) => HEADER + slot * ENTRY + field
  // Byte 63 is the highest of the capacity, so 255 there puts the directory's end far beyond the
  // file. Byte 13 of an entry belongs to the payload's length, which then exceeds its blocks.
  // Flags 4 on the photo's slot make its three bytes pass for a game.
  it.each([
    ['Truncated CBL header', file.subarray(0, HEADER - 1)],
    ['Truncated CBL directory', file.with(63, 255)],
    ['Truncated CBL record', file.subarray(0, -1)],
    ['Truncated CBL record', file.with(entry(0, 13), 255)],
    ['Invalid CBL record', file.with(entry(1, 0), 4)],
    ['Invalid CBL record', bookFile([{ ...slots[3], payload: record('').subarray(0, 2217) }])],
    ['Unsupported CBR version', bookFile([{ ...slots[3], payload: record('').with(19, 3) }])],
    ['Unexpected CBL trailing data', Uint8Array.from([...file, 0])],
  ])('is refused when it is damaged: %s', (message, bytes) => {
    expect(() => readCbl(bytes)).toThrow(message)
  })

  it('is read or refused in its own words, however damaged', () => {
    // Without the remark, whose 64 KB would catch most of the damage.
    const sample = Uint8Array.from([...file.subarray(0, REMARK), ...file.subarray(HEADER)])
    // The mutated sample lacks the bytes from `REMARK` to `HEADER`, and each result gets them back
    // as zeros. `Math.max` keeps the header whole even when a mutation leaves fewer than `REMARK`
    // bytes, so the damage reaches the checks behind the header's length.
    mutateBytes([sample], (bytes) => {
      const damaged = new Uint8Array(Math.max(REMARK, bytes.length) + HEADER - REMARK)
      damaged.set(bytes.subarray(0, REMARK))
      damaged.set(bytes.subarray(REMARK), HEADER)
      try {
        readCbl(damaged)
      } catch (error) {
        // A `RangeError` or `TypeError` from a stray offset names neither format and fails here.
        expect(String(error)).toMatch(/CBL|CBR/)
      }
    })
  })
})

it('finds the games of an older book wherever they stand', () => {
  // In version 2 a record of an unsupported version stays in the list without title or moves,
  // where version 3 refuses the whole book. Flags and order don't count either: the record with
  // flags 0 is found, and `second` stays in front of `first`.
  const unknown = record('third').with(19, 3)
  const old = read(bookFile([...slots, { flags: 0, order: 9, payload: unknown, name: '' }], 2))
  expect(old.books.map(({ info, node }) => [info.title, node?.next.length])).toEqual([
    ['second', 1],
    ['first', 1],
    [undefined, undefined],
  ])
  expect(isWritableCbl(old)).toBe(false)
  expect(() => updateCblBook(old, 0, game(), {})).toThrow('CBL is not writable')
})

// Even the magic of a single game's record gives null and not an error, so a caller can go on to
// try other formats.
it.each(['', 'CCBridge Record', 'something else'])(
  'takes no other file for a book: "%s"',
  (text) => {
    expect(readCbl(Buffer.from(text))).toBeNull()
  },
)
