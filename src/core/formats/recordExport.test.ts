/*
 * Exports small games, reads them back and compares the result with what went in. The cases about
 * files share one tree, `root`, and one information record, `info`, which pass through an exporter
 * and then through the reader for that format. Further cases take information to a library record
 * and back, and open stored content as a tree.
 */
import { describe, expect, it, vi } from 'vitest'
import { binaryToInfo, binaryToNode } from '@/core/kestrune/binary/recordBinary'
import { dataToInfo, dataToNode } from '@/core/kestrune/text/recordText'
import { defaultFen } from '@/core/kestrune/position/position'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { infoToRecord, recordToInfo } from '@/core/records/fileInfo'
import { plainToMoveTree } from '@/core/tree/moveTreeNode'
import type { PlainMoveNode } from '@/core/types'
import { exportMoveListText } from './moveListText'
import {
  exportCbrBlob,
  exportDhtmlXQ,
  exportPgnText,
  exportRecordBytes,
  exportXqfBlob,
} from './recordExport'

function node(move: string, comment = '', ...next: PlainMoveNode[]): PlainMoveNode {
  return { move, comment, next, defaultIndex: 0 }
}

const game: PlainMoveNode = {
  fen: defaultFen,
  comment: '开始',
  next: [node('b2e2'), node('h2e2', '中炮', node('h9g7', '', node('h0g2')), node('b9c7'))],
  defaultIndex: 1,
}
const root = plainToMoveTree(game)
const info = { title: '对局', red: '甲', black: '乙', result: '1-0' }
/**
 * The readers put the main move first: h2e2, at index 1 in `game`, comes back at index 0 with b2e2
 * behind it.
 */
const mainFirst = { ...game, next: game.next.toReversed(), defaultIndex: 0 }
const bytesOf = async (blob: Blob) => new Uint8Array(await blob.arrayBuffer())

describe('an exported game', () => {
  it('is read back from every format, whichever of its nodes was asked', async () => {
    // The h2e2 node instead of the root. An exporter that didn't climb to the root would lose b2e2
    // and the start comment.
    const [, last] = root.next
    expect(dataToNode(exportDhtmlXQ(last, info))).toEqual(mainFirst)
    expect(binaryToNode(await bytesOf(exportCbrBlob(last, info)))).toEqual(mainFirst)
    expect(binaryToNode(await bytesOf(exportXqfBlob(last)))).toEqual(mainFirst)

    const pgn = new TextDecoder().decode(exportRecordBytes('pgn', last, info))
    expect(dataToInfo(pgn)).toEqual(info)
    // PGN carries the main line alone, so the b2e2 and b9c7 branches are gone while the comments
    // stay.
    expect(dataToNode(pgn)).toEqual({
      ...mainFirst,
      next: [node('h2e2', '中炮', node('h9g7', '', node('h0g2')))],
    })
  })

  it('names its players in an XQF file', async () => {
    const given = { ...info, blackname: '丙' }
    // The two calls use different XQF writers, which must agree: `blackname` 丙 wins over `black`
    // 乙, and the absent `redname` falls back on `red`.
    const files = [exportRecordBytes('xqf', root, given), await bytesOf(exportXqfBlob(root, given))]
    for (const xqf of files) {
      expect(binaryToInfo(xqf)).toEqual({
        title: '对局',
        redname: '甲',
        blackname: '丙',
        result: '1-0',
      })
    }
    expect(binaryToInfo(exportRecordBytes('cbr', root, info))).toEqual(info)
  })

  it('needs neither moves nor information', () => {
    const start = plainToMoveTree({ fen: defaultFen, comment: '', next: [], defaultIndex: 0 })
    expect(exportPgnText(start)).toBe('[Game "Chinese Chess"]\n[Result "*"]\n *')
  })

  it('is a list of moves to pass on', () => {
    expect(exportMoveListText(root, { origin: 'https://example.org' })).toBe(
      [
        `开始局面: ${defaultFen}`,
        '着法: ',
        '1. 炮二平五 马８进７',
        '2. 马二进三 ',
        '使用Qivora分析: https://example.org',
      ].join('\r\n'),
    )
  })
})

describe('the information of a library record', () => {
  it.each([
    [
      { title: ' T ', red: '甲', redname: '张三', blackname: '乙', result: '红先胜', event: 'E' },
      {
        title: 'T',
        red_player: '甲',
        black_player: '乙',
        result: '红胜',
        meta: { event: 'E', redname: '张三', source_file: 'a.xqf' },
      },
    ],
    [{ result: '*', title: ' ' }, null],
  ])('comes from %j', (given, record) => {
    // A filled `red` beats `redname`, which then moves into `meta`; `blackname` steps in because
    // `black` is absent. A blank title and the result `*` say nothing, so a file name alone makes
    // no record.
    expect(infoToRecord(given, 'a.xqf')).toEqual(record)
  })

  it('goes back into a file', () => {
    const meta = { event: ' E ', round: 3, source_file: 'a.xqf', red: 'old', result: '1-0' }
    const record = { title: 'T', red_player: '甲', black_player: '', result: '黑胜', meta }
    // The record's own fields win over `meta`: 甲 over "old", 黑胜 as 0-1 over 1-0. The empty player,
    // the numeric round and the source file are left out.
    expect(recordToInfo(record)).toEqual({ title: 'T', red: '甲', event: 'E', result: '0-1' })
  })
})

it('opens no content that holds no game', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(moveTreeFromContent(null)).toBeNull()
  expect(moveTreeFromContent({ moveTree: 'nothing' })).toBeNull()
  expect(report).toHaveBeenCalledOnce()
  // Six nodes with the root counted: b2e2, h2e2, h9g7, h0g2 and b9c7 are the other five.
  expect(moveTreeFromContent({ moveTree: exportDhtmlXQ(root) })?.countNodes()).toBe(6)
})
