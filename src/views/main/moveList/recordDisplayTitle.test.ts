/*
 * Checks when a game's title gives way to its players, with placeholder titles in more than one
 * language.
 */
import { expect, it } from 'vitest'
import { recordDisplayTitle } from './recordDisplayTitle'

it('names a game by its players as long as it has no title in any language', () => {
  const players = { red_player: 'Lin', black_player: 'Xu' }
  const titles = ['Final', '', ' 未命名棋譜 ', 'Untitled game']
  const named = titles.map((title) =>
    recordDisplayTitle({ ...players, title }, (red, black) => `${red}/${black}`),
  )
  expect(named).toEqual(['Final', 'Lin/Xu', 'Lin/Xu', 'Lin/Xu'])
  // With a single player `versus` is not asked; its empty string would show up here.
  expect(recordDisplayTitle({ title: 'Untitled game', black_player: 'Xu' }, () => '')).toBe('Xu')
})
