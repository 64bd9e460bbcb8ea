/*
 * Runs matingPatternOf on lessons of the first featured collection, found by how their titles
 * begin, and on positions given as FEN with coordinate moves.
 */
import { expect, it } from 'vitest'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import { featuredCollections } from '../../server/featured/featuredCollections'
import { matingPatternOf } from './matingPattern'

const [{ games: basics }] = featuredCollections

it.each([
  ['铁门栓', 'ironBolt'],
  ['重炮', 'doubleCannon'],
  ['闷宫', 'smotheredByCannon'],
  ['马后炮', 'cannonBehindHorse'],
  ['八角马', 'elbowHorse'],
  ['双车错', 'twoRooks'],
  ['卧槽马', 'troughHorse'],
])('knows the lesson %s', (name, pattern) => {
  const game = basics.find(({ title }) => title.startsWith(name))
  // The list begins with the starting position, which matingPatternOf takes apart from the moves.
  const [fen, ...moves] = stepList2nodeList(game?.moves.split(' ') ?? [], game?.fen)
  expect(matingPatternOf(fen, moves)).toBe(pattern)
})

// In the seabed line the king steps to f7, point 23, and the rook checks from f9, point 5: same
// file, lower index.
it.each([
  ['heartBlade', '2r1kab2/3Ra4/4b4/4C4/9/6R2/9/9/3cp4/3K5 w', 'd8e8 f9e8 g4g9'],
  ['pawnEscort', '2bak4/4aPN1C/4b4/9/9/9/9/9/4rr3/3K5 w', 'f8e8 e9f9 e8e9'],
  ['fishingHorse', '2bak4/4a4/4b1N2/9/9/8R/9/2n6/1r1p5/4K4 w', 'i4i9 e8f9 i9f9'],
  ['bareKing', '4ka3/3Pa4/9/6R2/9/9/9/2nA5/7r1/4KA3 w', 'd8e8 f9e8 g6g9'],
  ['seabed', '3R2b2/4nk3/4b4/9/9/9/9/3C1p3/4p1r2/5K3 w', 'd2d8 f8f7 d9f9'],
])('knows %s', (pattern, fen, moves) => {
  expect(matingPatternOf(fen, moves.split(' '))).toBe(pattern)
})
