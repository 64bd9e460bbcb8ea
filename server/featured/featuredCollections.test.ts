import { expect, it } from 'vitest'
import { makeMoveByUci } from '@/core/board/moves'
import { fenToBoard } from '@/core/board/position'
import { isInCheck, isKingPosValid, isStalemated } from '@/core/game/rules'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import { featuredCollections } from './featuredCollections'

const games = featuredCollections.flatMap((collection) => collection.games)

it.each(games)('is a sound game: $title', ({ fen, moves, result }) => {
  const start = fenToBoard(fen)
  expect(isKingPosValid(start) && !isInCheck(start, 'b')).toBe(true)
  const names = moves.split(' ')
  const line = stepList2nodeList(names, fen).slice(1)
  expect(line).toHaveLength(names.length)
  const end = line.reduce(makeMoveByUci, start)
  expect(isStalemated(end, 'b')).toBe(result === '1-0')
})
