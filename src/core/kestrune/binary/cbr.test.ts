/*
 * Checks the CBR reader and writer against files built byte by byte, then the reading of CCM files
 * and the refusal of bytes that are no game. One tree, `game`, is what both versions of the file
 * must give, and the version 2 file is also what the writer must produce from it, save for one
 * byte.
 */
import { describe, expect, it, vi } from 'vitest'
import { plainToMoveTree } from '@/core/tree/moveTreeNode'
import type { PlainMoveNode } from '@/core/types'
import { mutateBytes } from '../../../../tests/support/mutate'
import { defaultFen } from '../position/position'
import { binaryToInfo_CBR, binaryToNode_CBR, nodeToBinary_CBR } from './cbr'
import { binaryToInfo, binaryToNode } from './recordBinary'

function node(move: string, comment = '', ...next: PlainMoveNode[]): PlainMoveNode {
  return { move, comment, next, defaultIndex: 0 }
}

/**
 * Move number 300 needs both bytes of its field, and the two branchings test the sibling flags.
 */
const game: PlainMoveNode = {
  fen: defaultFen.replace(/1$/, '300'),
  comment: '好',
  next: [node('h2e2', '', node('h9g7', '中'), node('b9c7')), node('b2e2')],
  defaultIndex: 0,
}

const utf16 = (text: string) => [...Buffer.from(text, 'utf16le')]

const board = [
  [33, 34, 35, 36, 37, 36, 35, 34, 33],
  [0, 0, 0, 0, 0, 0, 0, 0, 0],
  [0, 38, 0, 0, 0, 0, 0, 38, 0],
  [39, 0, 39, 0, 39, 0, 39, 0, 39],
  [0, 0, 0, 0, 0, 0, 0, 0, 0],
  [0, 0, 0, 0, 0, 0, 0, 0, 0],
  [23, 0, 23, 0, 23, 0, 23, 0, 23],
  [0, 22, 0, 0, 0, 0, 0, 22, 0],
  [0, 0, 0, 0, 0, 0, 0, 0, 0],
  [17, 18, 19, 20, 21, 20, 19, 18, 17],
].flat()

/** Black is to move by the header, red by the first move. */
function cbrFile(
  version: number,
  base: number,
  fields: [offset: number, text: string][],
  squares: number[],
): Uint8Array {
  // The squares are passed in because the versions number them differently: h2 is 0x77 in version
  // 1, for file 7 and row 7 from the top, and 70 in version 2, for 7 * 9 + 7.
  const [h2, e2, h9, g7, b9, c7, b2] = squares
  // The first byte holds flags: 1 for a line's last move, 2 for a sibling to come, 4 for a
  // comment, whose length in bytes follows the squares. A move's whole subtree stands before its
  // sibling, so b2e2 comes last.
  const records = [
    [4, 0, 0, 0, 2, 0, 0, 0, ...utf16('好')],
    [2, 0, h2, e2],
    [1 | 2 | 4, 0, h9, g7, 2, 0, 0, 0, ...utf16('中')],
    [1, 0, b9, c7],
    [1, 0, b2, e2],
  ].flat()
  const bytes = new Uint8Array(base + 102 + records.length)
  bytes.set(Buffer.from('CCBridge Record'))
  bytes[19] = version
  for (const [offset, text] of fields) bytes.set(utf16(text), offset)
  // In both layouts the result stands 36 bytes before the position block: 1856 - 36 = 1820 and
  // 2112 - 36 = 2076.
  bytes[base - 36] = 2
  bytes.set([2, 0, 0, 0, 300 & 255, 1], base)
  bytes.set(board, base + 8)
  bytes.set([0xff, 0xff, 0xff, 0xff], base + 98)
  bytes.set(records, base + 102)
  return bytes
}

const version1 = cbrFile(
  1,
  1856,
  [
    [52, '中局'],
    [948, '甲'],
    [1524, '乙'],
  ],
  [0x77, 0x47, 0x70, 0x62, 0x10, 0x22, 0x17],
)
const version2 = cbrFile(
  2,
  2112,
  [
    [180, '中局'],
    [1076, '甲'],
    [1780, '乙'],
  ],
  [70, 67, 7, 24, 1, 20, 64],
)

describe('a CBR file', () => {
  it.each([
    ['1', version1],
    ['2', version2],
  ])('of version %s opens', (_, file) => {
    expect(binaryToNode(file)).toEqual(game)
    expect(binaryToInfo(file)).toEqual({ title: '中局', red: '甲', author: '乙', result: '0-1' })
  })

  it('ends in the part that could be read', () => {
    // From the end the records take 4, 4 and 10 bytes. Cutting 4 loses b2e2; cutting 9 also loses
    // b9c7 and half of the only character in the comment on h9g7, which leaves that comment empty.
    const cut = (fromEnd: number) => binaryToNode_CBR(version2.slice(0, -fromEnd))
    expect(cut(4)?.next).toEqual(game.next.slice(0, 1))
    expect(cut(9)?.next).toEqual([node('h2e2', '', node('h9g7'))])
    for (const missing of [1, 4, 9, 20]) expect(cut(missing)?.isCut).toBe(true)
    // The board ends 98 bytes into the block, so one byte less gives no tree at all.
    expect(binaryToNode_CBR(version2.slice(0, 2112 + 97))).toBeNull()
    expect(binaryToNode_CBR(version2.with(19, 3))).toBeNull()
    expect(binaryToInfo_CBR(version2.with(19, 3))).toEqual({})
  })

  it('is never more than a reader can take', () => {
    mutateBytes([version1, version2], (bytes) => {
      // Damaged bytes may give a tree or null, but whatever comes back has to serialize without
      // throwing.
      const tree = binaryToNode_CBR(bytes)
      if (tree) plainToMoveTree(tree).serialize()
      binaryToInfo_CBR(bytes)
    })
  })
})

describe('a written CBR file', () => {
  it('is the file that other programs read', () => {
    const info = { title: '中局', red: '甲', author: '乙', result: '0-1' }
    // The writer takes the side to move from the FEN, hence 1 where the file built by hand has 2.
    expect(nodeToBinary_CBR(game, info)).toEqual(version2.with(2112, 1))
  })

  it('puts the default child first and keeps texts inside their fields', () => {
    const tree = { ...game, defaultIndex: 1 }
    // The title's field has room for 63 units and a closing zero. The emoji's first half would be
    // the 63rd, so the whole pair goes. The round keeps 31 units of its 64 bytes.
    const file = nodeToBinary_CBR(tree, { title: `${'x'.repeat(62)}😀`, round: '9'.repeat(40) })
    expect(binaryToNode_CBR(file)).toEqual({ ...game, next: game.next.toReversed() })
    expect(binaryToInfo_CBR(file)).toEqual({
      title: 'x'.repeat(62),
      round: '9'.repeat(31),
      result: '*',
    })
  })

  it('keeps a note beyond a zero that another format brought into it', () => {
    // The stored length still counts three units; the text closes up to two, and the zero left
    // behind them ends it when read.
    const file = nodeToBinary_CBR({ ...game, comment: 'a\0b' })
    expect(binaryToNode_CBR(file)?.comment).toBe('ab')
  })
})

describe('a CCM file', () => {
  const moves = [
    [0, 0, 1, 4, 2, 2, 0],
    [0, 0, 1, 2, 9, 7, 0],
  ].flat()

  it.each([
    ['whole', [1, ...moves], ['h2e2', 'h9g7']],
    ['cut', [1, ...moves.slice(0, -1)], ['h2e2']],
    ['empty', [1], []],
  ])('opens, %s', (_, bytes, expected) => {
    const tree = binaryToNode(Uint8Array.from(bytes))
    const line: (string | undefined)[] = []
    // Following the first child is enough, as these moves form a single line.
    for (let at = tree?.next[0]; at; at = at.next[0]) line.push(at.move)
    expect([tree?.fen, line]).toEqual([defaultFen, expected])
  })
})

it.each([[[]], [[0x58]], [[2, 3, 4]], [[1, 200, 200, 200, 200, 200, 200, 200]]])(
  'refuses a file that is no game: %j',
  (bytes) => {
    const onFailure = vi.fn()
    expect(binaryToNode(Uint8Array.from(bytes), 'auto', onFailure)).toBeNull()
    // The caller must hear of a refusal once, not once for each format that was tried.
    expect(onFailure).toHaveBeenCalledOnce()
  },
)
