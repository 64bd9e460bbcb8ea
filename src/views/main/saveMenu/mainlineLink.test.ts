/*
 * Checks which parts of a game a link without an account would lose, and that such a link reopens
 * the line it was made from. One table-driven test builds a game of a given length, changes it and
 * compares the reasons; the other reads a link back into a second game.
 */
import { expect, it } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { type LossReason, mainlineUrl, mainlineUrlLossReasons } from './mainlineLink'

/**
 * Both cannons go to the centre and home again, so every four plies restore the start and the list
 * can be repeated to any length.
 */
const SHUFFLE = ['h2e2', 'h7e7', 'e2h2', 'e7h7']

function play(count: number): Xiangqi {
  const game = new Xiangqi()
  for (let ply = 0; ply < count; ply++) game.makeMoveByString(SHUFFLE[ply % SHUFFLE.length])
  return game
}

it.each<[string, number, (game: Xiangqi) => void, LossReason[]]>([
  ['40 plain moves', 40, () => {}, []],
  ['41 plain moves', 41, () => {}, ['long']],
  ['a note on the start alone', 1, ({ moveTree }) => (moveTree.getRoot().comment = 'x'), []],
  [
    'a variation, a note and a judged move',
    2,
    (game) => {
      // Both marks land on h7e7, the second ply. Going back one ply and playing b9c7 then gives
      // h2e2 two continuations, which is the variation.
      game.moveTree.comment = 'good'
      game.moveTree.classification = 'best'
      game.undoMove()
      game.makeMoveByString('b9c7')
    },
    ['variations', 'comments', 'analysis'],
  ],
])('names what a link without an account loses of %s', (_, count, change, reasons) => {
  const game = play(count)
  change(game)
  expect(mainlineUrlLossReasons(game)).toEqual(reasons)
})

it('links the whole line, also from its middle', () => {
  const game = play(3)
  game.undoMove()
  const [, position] = mainlineUrl(game).split('/#/')
  const opened = new Xiangqi()
  opened.newGame(decodeURI(position))
  expect(opened.getFullMoveList()).toEqual(SHUFFLE.slice(0, 3))
})
