/*
 * Checks that blank or default titles, compared after trimming, give way to whichever player names
 * exist, then to the untitled text.
 */
import { expect, it } from 'vitest'
import { recordTitle } from './recordTitle'

it.each([
  ['Final', 'Lin', 'Xu', 'Final'],
  ['', 'Lin', 'Xu', 'Lin vs Xu'],
  [' 未命名棋譜 ', 'Lin', 'Xu', 'Lin vs Xu'],
  ['Untitled game', null, 'Xu', 'Xu'],
  [null, '', ' ', '未命名棋谱'],
])('calls a game %j of %j and %j %s', (title, red_player, black_player, name) => {
  expect(recordTitle({ title, red_player, black_player })).toBe(name)
})
