/*
 * Reads XQF bytes laid out by hand, then reads back what the writer makes. One small tree is what
 * both the plain and the keyed file must open to, though their flags, comment lengths and shifts
 * differ. Shortened and altered copies show where reading stops and what stays of the tree. The
 * writer's output is checked through the reader, so a change to either can fail the later cases.
 */
import { describe, expect, it } from 'vitest'
import { writeXqf } from '@/core/formats/xqfWriter'
import { TooManyMovesError } from '@/core/tree/gameSize'
import { plainToMoveTree } from '@/core/tree/moveTreeNode'
import type { PlainMoveNode } from '@/core/types'
import { mutateBytes } from '../../../../tests/support/mutate'
import { defaultFen } from '../position/position'
import { binaryToInfo_XQF, binaryToNode_XQF, nodeToBinary_XQF } from './xqf'

function node(move: string, comment = '', ...next: PlainMoveNode[]): PlainMoveNode {
  return { move, comment, next, defaultIndex: 0 }
}

const game: PlainMoveNode = {
  fen: defaultFen,
  comment: '好',
  next: [node('h2e2', '', node('h9g7', '中'), node('b9c7')), node('b2e2')],
  defaultIndex: 0,
}

/** Red's pieces from the left rook to the pawns, then black's: file × 10 + rank. */
const startSquares = [
  0, 10, 20, 30, 40, 50, 60, 70, 80, 12, 72, 3, 23, 43, 63, 83, 9, 19, 29, 39, 49, 59, 69, 79, 89,
  17, 77, 6, 26, 46, 66, 86,
]

function header(...fields: [offset: number, ...bytes: number[]][]): Uint8Array {
  const bytes = new Uint8Array(1024)
  bytes.set([0x58, 0x51])
  for (const [offset, ...field] of fields) bytes.set(field, offset)
  return bytes
}

/**
 * Version 10 is below 11, so no key applies and each record carries a comment length, even a zero
 * one. The high half of the flags means a continuation, the low half a sibling. Square 72 is file
 * 7, rank 2, so 72 and 42 read as h2e2.
 */
const plainFile = Uint8Array.from([
  ...header(
    [2, 10],
    [16, ...startSquares],
    [48, 0, 40, 0, 2],
    [80, 4, 0xd6, 0xd0, 0xbe, 0xd6],
    [304, 1, 0x41],
  ),
  ...[
    [0x58, 0x51, 0xf0, 0, 2, 0, 0, 0, 0xba, 0xc3],
    [72 + 24, 42 + 32, 0xff, 0, 0, 0, 0, 0],
    [79 + 24, 67 + 32, 0x0f, 0, 2, 0, 0, 0, 0xd6, 0xd0],
    [19 + 24, 27 + 32, 0, 0, 0, 0, 0, 0],
    [12 + 24, 42 + 32, 0, 0, 0, 0, 0, 0],
  ].flat(),
])

/** What the key bytes in the header below amount to. */
const keys = {
  pieces: 127,
  from: 29,
  to: 65,
  comment: 29748,
  bytes: [
    83, 40, 67, 32, 32, 2, 67, 96, 113, 34, 65, 98, 96, 32, 0, 64, 114, 42, 0, 64, 99, 42, 67, 32,
    83, 40, 65, 98, 97, 40, 2, 64,
  ],
}

function keyedFile(version: number, slotShift: number): Uint8Array {
  // The key is added before the split into bytes: length 2 becomes 29750, stored as 0x36, 0x74.
  const length = (count: number) => [
    (count + keys.comment) & 255,
    (count + keys.comment) >> 8,
    0,
    0,
  ]
  const move = (from: number, to: number, flags: number) => [
    from + 24 + keys.from,
    to + 32 + keys.to,
    flags,
    0,
  ]
  // Only records with flag 0x20 carry a length here. The bits 0x1F and 0x05 must be ignored,
  // though in a plain file they would mean a sibling.
  const records = [
    [0x58, 0x51, 0x80 | 0x20, 0, ...length(2), 0xba, 0xc3],
    move(72, 42, 0x80 | 0x40 | 0x1f),
    [...move(79, 67, 0x40 | 0x20), ...length(2), 0xd6, 0xd0],
    move(19, 27, 0),
    move(12, 42, 0x05),
  ].flat()
  const squares = startSquares.map(
    (_, index) => startSquares[(index + slotShift) % 32] + keys.pieces,
  )
  // Sums past 255 wrap in the byte array, and the reader's subtraction wraps them back. It picks
  // keys by place in the file; 1024 is a multiple of 32, so counting from the first record gives
  // the same ones.
  return Uint8Array.from([
    ...header(
      [2, version, 0xe2],
      [8, 0x13, 0x2a, 0x41, 0x82, 0x71, 0x35, 0x0b, 0x66],
      [16, ...squares],
      [51, 3],
    ),
    ...records.map((byte, index) => byte + keys.bytes[index % 32]),
  ])
}

describe('an XQF file', () => {
  it('opens when it is plain', () => {
    // The header's step number 40 is halved, which gives move 20.
    expect(binaryToNode_XQF(plainFile)).toEqual({
      ...game,
      fen: defaultFen.replace(/1$/, '20'),
    })
    expect(binaryToInfo_XQF(plainFile)).toEqual({ title: '中局', redname: 'A', result: '0-1' })
  })

  it.each([
    ['with moved pieces', 18, keys.pieces + 1],
    ['of version 11 with moved pieces', 11, keys.pieces + 1],
    ['of version 11 with pieces in their places', 11, 0],
  ])('opens when it is keyed, %s', (_, version, slotShift) => {
    const file = keyedFile(version, slotShift)
    expect(binaryToNode_XQF(file)).toEqual(game)
    expect(binaryToInfo_XQF(file)).toEqual({ result: '1/2-1/2' })
  })

  it('ends in the part that could be read', () => {
    const cut = (bytes: number) => binaryToNode_XQF(plainFile.slice(0, bytes))
    expect(cut(1023)).toBeNull()
    expect(cut(1024)).toMatchObject({ comment: '', next: [] })
    expect(cut(1033)).toMatchObject({ comment: '', next: [] })
    // One byte of the reply's comment is left: the half character is dropped, the move stays.
    expect(cut(1034 + 8 + 9)?.next).toEqual([node('h2e2', '', node('h9g7'))])
    for (const missing of [1, 8, 9, 18]) expect(cut(plainFile.length - missing)?.isCut).toBe(true)
    // Square 95 reads as j5, which is off the board, so this reply is left out while its sibling
    // stays.
    const offBoard = plainFile.with(1034 + 8, 95 + 24)
    expect(binaryToNode_XQF(offBoard)?.next).toEqual([node('h2e2', '', node('b9c7')), node('b2e2')])
  })

  it('is refused when its tree is too large to work with', () => {
    const file = new Uint8Array(1_000_000)
    file.set(keyedFile(18, 0).subarray(0, 1024))
    // Flag 0x80 alone makes each record lead to the next: one line of nearly 250,000 moves.
    const move = [72 + 24 + keys.from, 42 + 32 + keys.to, 0x80, 0]
    const moves = keys.bytes.map((key, index) => move[index % 4] + key)
    for (let at = 1024; at + moves.length <= file.length; at += moves.length) file.set(moves, at)
    expect(() => binaryToNode_XQF(file)).toThrow(TooManyMovesError)
  })

  it('is never more than a reader can take', () => {
    mutateBytes([plainFile, keyedFile(18, 0)], (bytes) => {
      const tree = binaryToNode_XQF(bytes)
      if (tree) plainToMoveTree(tree).serialize()
      binaryToInfo_XQF(bytes)
    })
  })
})

describe('a written XQF file', () => {
  it('comes back whole', () => {
    const info = { title: '中局', redname: '甲', result: '1-0' }
    const file = nodeToBinary_XQF(game, info)
    expect(binaryToNode_XQF(file)).toEqual(game)
    expect(binaryToInfo_XQF(file)).toEqual(info)
    expect(binaryToNode_XQF(writeXqf(game))).toEqual(game)
  })

  it('keeps each text inside its field, in whole characters that the format has', () => {
    const info = {
      title: '局'.repeat(80),
      event: 'x'.repeat(80),
      blackname: '😀a\u0e01甲乙丙丁戊己庚',
      author: `Đỗ ${'Nước'.normalize('NFD')} ½`,
    }
    // The title has room for 127 bytes: 63 characters take 126, and a 64th would be split. Black's
    // name fills its 15 bytes with three single bytes and six pairs, so 庚 falls away.
    expect(binaryToInfo_XQF(nodeToBinary_XQF(game, info))).toEqual({
      title: '局'.repeat(63),
      event: 'x'.repeat(63),
      blackname: '?a?甲乙丙丁戊己',
      author: 'Do Nuoc ?',
      result: '*',
    })
  })

  it('may be mirrored, and leaves the tree alone', () => {
    const before = structuredClone(game)
    const mirrored = binaryToNode_XQF(nodeToBinary_XQF(game, {}, true))
    // Mirroring turns each first move into the other, so their order shows that it took place.
    expect(mirrored?.next.map(({ move }) => move)).toEqual(['b2e2', 'h2e2'])
    expect(game).toEqual(before)
  })
})
