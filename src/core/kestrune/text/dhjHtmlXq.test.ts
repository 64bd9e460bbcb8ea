/*
 * Sends games through the numbered-field text and back, and reads hand-made fields with odd or
 * unreadable numbers. What the form can't hold, such as variations, must drop out without
 * disturbing the rest.
 */
import { expect, it } from 'vitest'
import type { PlainMoveNode } from '@/core/types'
import { defaultFen } from '../position/position'
import {
  dataToInfo_DHJHtmlXQ,
  dataToNode_DHJHtmlXQ,
  nodeToData_DHJHtmlXQ,
  turn_DHJHtmlXQ,
} from './dhjHtmlXq'

function node(move: string, comment = '', ...next: PlainMoveNode[]): PlainMoveNode {
  return { move, comment, next, defaultIndex: 0 }
}

const blackStarts = defaultFen.replace('w - - 0 1', 'b - - 0 3')

it('carries the line of first moves, the comments and the information', () => {
  // The first comment quotes field 10, which must stay comment text and not reach the information
  // read back.
  const line = node('h9g7', 'A [DHJHtmlXQ_10]no title[/DHJHtmlXQ_10]', node('h2e2', 'two\nlines'))
  const top = { fen: blackStarts, comment: 'S', next: [line, node('b9c7')], defaultIndex: 1 }
  const info = { title: 'T', result: '1-0', record: 'R', judge: 'no field' }

  const data = nodeToData_DHJHtmlXQ(top, info)
  // h9g7 is 7967 and h2e2 is 7242 here, with rows counted from the bottom; DhtmlXQ writes 7062 and
  // 7747.
  expect(data).toContain('[DHJHtmlXQ_34]79677242[/DHJHtmlXQ_34]')
  expect(dataToNode_DHJHtmlXQ(data)).toEqual({ ...top, next: [line], defaultIndex: 0 })
  expect(dataToInfo_DHJHtmlXQ(data)).toEqual({ title: 'T', result: '1-0', record: 'R' })
})

// Step 3 is one and a half moves: rounded up for Black it leads to move 3, rounded down for Red to
// move 2. The question mark falls back to 1.
it.each([
  ['[DHJHtmlXQ_32]1[/DHJHtmlXQ_32][DHJHtmlXQ_33]3[/DHJHtmlXQ_33]', 'b - - 0 3'],
  ['[DHJHtmlXQ_32]0[/DHJHtmlXQ_32][DHJHtmlXQ_33]3[/DHJHtmlXQ_33]', 'w - - 0 2'],
  ['[DHJHtmlXQ_33]?[/DHJHtmlXQ_33]', 'w - - 0 1'],
])('reads side and move number from %s', (fields, expected) => {
  const board = `[DHJHtmlXQ_31]${'*'.repeat(4)}k${'*'.repeat(79)}K${'*'.repeat(5)}[/DHJHtmlXQ_31]`
  expect(dataToNode_DHJHtmlXQ(board + fields).fen).toBe(`4k4/9/9/9/9/9/9/9/9/3K5 ${expected}`)
  expect(dataToNode_DHJHtmlXQ(`[DHJHtmlXQ_31][/DHJHtmlXQ_31]${fields}`).fen).toBe(defaultFen)
})

it('mirrors board and moves', () => {
  const top = {
    fen: '4k4/9/9/9/9/9/9/9/9/3K5 w - - 0 1',
    comment: '',
    next: [node('d0d1')],
    defaultIndex: 0,
  }
  expect(dataToNode_DHJHtmlXQ(turn_DHJHtmlXQ(nodeToData_DHJHtmlXQ(top, {})))).toEqual({
    ...top,
    fen: '4k4/9/9/9/9/9/9/9/9/5K3 w - - 0 1',
    next: [node('f0f1')],
  })
})
