import { describe, expect, it } from 'vitest'
import type { PlainMoveNode } from '@/core/types'
import { defaultFen } from '../position/position'
import { dataToInfo_DhtmlXQ, dataToNode_DhtmlXQ, nodeToData_DhtmlXQ, turn_DhtmlXQ } from './dhtmlXq'

function node(move: string, comment = '', ...next: PlainMoveNode[]): PlainMoveNode {
  return { move, comment, next, defaultIndex: 0 }
}

function game(comment: string, ...next: PlainMoveNode[]): PlainMoveNode {
  return { fen: defaultFen, comment, next, defaultIndex: 0 }
}

const small = game(
  'S',
  node('h2e2', 'A', node('h9g7', '', node('h0g2')), node('b9c7', 'B')),
  node('b2e2'),
)

const smallText = `[DhtmlXQ]
[DhtmlXQ_title]T[/DhtmlXQ_title]
[DhtmlXQ_result]红胜[/DhtmlXQ_result]
[DhtmlXQ_fen]rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w - - 0 1[/DhtmlXQ_fen]
[DhtmlXQ_binit]0919293949596979891777062646668600102030405060708012720323436383[/DhtmlXQ_binit]
[DhtmlXQ_movelist]774770627967[/DhtmlXQ_movelist]
[DhtmlXQ_move_0_2_1]1022[/DhtmlXQ_move_0_2_1]
[DhtmlXQ_move_0_1_2]1747[/DhtmlXQ_move_0_1_2]
[DhtmlXQ_comment0]S[/DhtmlXQ_comment0]
[DhtmlXQ_comment1]A[/DhtmlXQ_comment1]
[DhtmlXQ_comment1_2]B[/DhtmlXQ_comment1_2]
[/DhtmlXQ]`

describe('a written game', () => {
  it('is the text that other programs read', () => {
    expect(nodeToData_DhtmlXQ(small, { title: 'T', result: '1-0' })).toBe(smallText)
  })

  it('comes back whole, with any line ends', () => {
    for (const text of [
      smallText,
      smallText.replaceAll('\n', '\r\n'),
      smallText.replaceAll('\n', ''),
    ]) {
      expect(dataToNode_DhtmlXQ(text)).toEqual(small)
      expect(dataToInfo_DhtmlXQ(text)).toEqual({ title: 'T', result: '1-0' })
    }
  })

  it('keeps variations of variations, and puts every default child first', () => {
    const late = node('a3a4', 'late')
    const deep = node('b9c7', 'x', node('a0a1', '', node('a9a8')), node('i0i1', 'y'), late)
    const tree = game(
      '',
      node('a0a1'),
      node('h2e2', '', node('h9g7'), deep, node('c6c5')),
      node('b2e2'),
    )
    tree.defaultIndex = 1
    tree.next[1].defaultIndex = 1
    deep.defaultIndex = 7

    const expected = game(
      '',
      node('h2e2', '', { ...deep, defaultIndex: 0 }, node('h9g7'), node('c6c5')),
      node('a0a1'),
      node('b2e2'),
    )
    expect(dataToNode_DhtmlXQ(nodeToData_DhtmlXQ(tree))).toEqual(expected)
  })

  it.each([
    'two\nlines\n\nand\r\nthree',
    'a |\nb ||\n| c || d ||| e',
    String.raw`\u0041 \\u005b`,
    '[DhtmlXQ_movelist]1747[/DhtmlXQ_movelist] [/DhtmlXQ_comment1] [/DhtmlXQ]',
    '[DhtmlXQ_comment0_1]x',
    String.raw`C:\users "quoted" 'and' <b>bold</b> & [brackets] \u12 \uzzzz`,
    '炮二平五 😀 \u0000',
    ']',
  ])('keeps the comment %j', (comment) => {
    const tree = game(comment, node('h2e2', comment, node('h9g7', comment), node('b9c7', comment)))
    expect(dataToNode_DhtmlXQ(nodeToData_DhtmlXQ(tree))).toEqual(tree)
  })

  it('keeps a game of thousands of moves with thousands of variations', () => {
    const tree = game('')
    let last = tree
    for (let ply = 0; ply < 5000; ply++) {
      last.next = [node(ply % 2 ? 'a9a8' : 'a0a1', `main ${ply}`), node('i0i1', `other ${ply}`)]
      last = last.next[0]
    }

    const comments: string[] = []
    let read = dataToNode_DhtmlXQ(nodeToData_DhtmlXQ(tree))
    for (; read.next.length > 0; read = read.next[0]) {
      comments.push(...read.next.map(({ comment }) => comment))
    }
    expect(comments).toHaveLength(10_000)
    expect(comments.slice(-2)).toEqual(['main 4999', 'other 4999'])
  })
})

describe('a text from outside', () => {
  it.each([
    ['codes and line feeds', String.raw`a||b\u0041\u4e2d`, 'a\nbA中'],
    ['a comment that nothing closes', 'open', 'open'],
  ])('reads %s', (_, text, comment) => {
    expect(dataToNode_DhtmlXQ(`[DhtmlXQ_comment0]${text}`).comment).toBe(comment)
  })

  it.each([
    ['nothing at all', '', defaultFen],
    ['a first move of black', '[DhtmlXQ_movelist]7062', defaultFen.replace(' w', ' b')],
    [
      'pieces only, red in check',
      `[DhtmlXQ_binit]${'99'.repeat(4)}49${'99'.repeat(11)}45${'99'.repeat(3)}30`,
      '3k5/9/9/9/9/4r4/9/9/9/4K4 w - - 0 1',
    ],
    [
      'pieces only, black in check',
      `[DhtmlXQ_binit]35${'99'.repeat(3)}49${'99'.repeat(15)}30`,
      '3k5/9/9/9/9/3R5/9/9/9/4K4 b - - 0 1',
    ],
  ])('finds the start position from %s', (_, text, fen) => {
    expect(dataToNode_DhtmlXQ(text).fen).toBe(fen)
    expect(dataToNode_DhtmlXQ(text, true)).toBe(fen)
  })

  it.each([
    ['odd digits in front', '[DhtmlXQ_movelist]5 7747\r\n7062', [['h2e2', 'h9g7']]],
    ['a square off the board', '[DhtmlXQ_movelist]774799997062', [['h2e2']]],
    [
      'a variation in front of its parent',
      '[DhtmlXQ_move_1_2_2]1022[DhtmlXQ_move_0_1_1]17477062[DhtmlXQ_movelist]7747',
      [['h2e2'], ['b2e2', 'h9g7'], ['b2e2', 'b9c7']],
    ],
    [
      "a variation at its parent's first move",
      '[DhtmlXQ_movelist]7747[DhtmlXQ_move_0_1_1]1747[DhtmlXQ_move_1_1_2]0908',
      [['h2e2'], ['b2e2'], ['a0a1']],
    ],
    [
      'a variation whose parent never comes',
      '[DhtmlXQ_movelist]7747[DhtmlXQ_move_5_1_6]1747[DhtmlXQ_move_0_1_1]1747[DhtmlXQ_move_x',
      [['h2e2'], ['b2e2']],
    ],
  ])('reads moves with %s', (_, text, lines) => {
    expect(linesOf(dataToNode_DhtmlXQ(text))).toEqual(lines)
  })

  it('takes a record that a comment quotes for its words', () => {
    const quoted =
      'see [DhtmlXQ][DhtmlXQ_title]Q[/DhtmlXQ_title][DhtmlXQ_movelist]1747[/DhtmlXQ_movelist]'
    const text = `[DhtmlXQ_movelist]7747[/DhtmlXQ_movelist][DhtmlXQ_comment1]${quoted}[/DhtmlXQ_comment1]`
    expect(dataToNode_DhtmlXQ(text)).toEqual(game('', node('h2e2', quoted)))
    expect(dataToInfo_DhtmlXQ(text)).toEqual({ result: '*' })
  })

  it('takes information only from outside the comments', () => {
    const text =
      '[DhtmlXQ_title]knight_move <b>1</b>[/DhtmlXQ_title][DhtmlXQ_result]红先胜[/DhtmlXQ_result]' +
      '[DhtmlXQ_comment1]x [DhtmlXQ_event]E[/DhtmlXQ_event] y[/DhtmlXQ_comment1]'
    expect(dataToInfo_DhtmlXQ(text)).toEqual({ title: 'knight_move 1', result: '1-0' })
    expect(dataToInfo_DhtmlXQ('')).toEqual({ result: '*' })
  })
})

it('mirrors a whole text file for file', () => {
  const mirrored = nodeToData_DhtmlXQ(small, {}, true)
  expect(linesOf(dataToNode_DhtmlXQ(mirrored))).toEqual([
    ['b2e2', 'b9c7', 'b0c2'],
    ['b2e2', 'h9g7'],
    ['h2e2'],
  ])
  const endgame = { ...game(''), fen: '4k4/9/9/9/9/9/9/9/9/3K5 w - - 0 7' }
  const text = turn_DhtmlXQ(nodeToData_DhtmlXQ(endgame))
  expect(text).toContain('4k4/9/9/9/9/9/9/9/9/5K3 w - - 0 7')
  expect(text).toContain(
    `[DhtmlXQ_binit]${'99'.repeat(4)}59${'99'.repeat(15)}40${'99'.repeat(11)}[`,
  )
})

function linesOf(top: PlainMoveNode): string[][] {
  if (top.next.length === 0) return [top.move ? [top.move] : []]
  const lines = top.next.flatMap(linesOf)
  return top.move ? lines.map((line) => [top.move ?? '', ...line]) : lines
}
