/*
 * Runs WXF2ECCO on short move lists and compares code, name and an empty variation. A first move
 * from files 6 to 9, such as B7+5, is mirrored to B3+5 before it is classified.
 */
import { expect, test } from 'vitest'
import { defaultFen } from '../position/position'
import { WXF2ECCO } from './ecco'

test.each([
  ['A00', '残局', ['4k4/9/9/9/9/9/9/9/9/4K4 w', 'K5+1']],
  ['A00', '其他开局', []],
  ['A10', '飞相局', ['B7+5']],
  ['C00', '中炮对屏风马', ['C8.5', 'N2+3', 'N8+7', 'N8+7']],
  ['B30', '中炮对反宫马', ['C2.5', 'N2+3', 'N2+3', 'C8.6', 'R1.2', 'N8+7']],
  ['B20', '中炮对左三步虎', ['C8.5', 'N2+3', 'N8+7', 'R1.2', 'R9.8', 'C2.1']],
  ['D50', '中炮对列炮', ['C2.5', 'C2.5']],
  ['B00', '中炮局', ['C2.5', 'P7+1']],
  ['E10', '仙人指路对卒底炮', [defaultFen, 'P7+1', 'C2.3']],
])('%s, %s, is recognised from either side of the board', (ecco, opening, moves) => {
  expect(WXF2ECCO(moves)).toEqual({ ecco, opening, variation: '' })
})
