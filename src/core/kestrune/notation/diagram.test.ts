/*
 * Compares chosen lines of one drawn position with their exact text.
 */
import { expect, test } from 'vitest'
import { textBoard } from './diagram'

test('the diagram shows pieces, river and palaces', () => {
  const lines = textBoard('4k4/9/9/9/9/4p4/9/9/9/3K5 b').split('\n')
  expect([0, 2, 3, 4, 11, 12, 20, 22].map((line) => lines[line])).toEqual([
    '黑方 走棋方',
    ' ┌─┬─┬─┬-[将]-┬─┬─┬─┐ ',
    ' │  │  │  │＼│／│  │  │  │ ',
    ' ├─┼─┼─┼─※─┼─┼─┼─┤ ',
    ' │    楚  河          汉  界    │ ',
    ' ├─┬─┬─┬-[卒]-┬─┬─┬─┤ ',
    ' └─┴─┴-(帅)-┴─┴─┴─┴─┘ ',
    '红方',
  ])
})
