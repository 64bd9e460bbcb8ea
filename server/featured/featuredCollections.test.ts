import { expect, it } from 'vitest'
import { isMoveText } from '@/core/board/moves'
import { fenToBoard, fenToTurn } from '@/core/board/position'
import { isInCheck, isKingPosValid, isStalemated } from '@/core/game/rules'
import { legalMoveList } from '@/core/kestrune/rules/rules'
import { fenMovePiece } from '@/core/kestrune/position/position'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import type { FeaturedCollection, FeaturedGame } from './featuredCollection'
import { featuredCollections } from './featuredCollections'

function gamesOf({ games, chapters = [] }: FeaturedCollection): FeaturedGame[] {
  return [...games, ...chapters.flatMap(gamesOf)]
}

function isSound({ fen, moves, result }: FeaturedGame): boolean {
  const names = moves.split(' ')
  const line = isMoveText(names[0]) ? names : stepList2nodeList(names, fen).slice(1)
  let position = fen
  for (const move of line) {
    if (!legalMoveList(position).includes(move)) return false
    position = fenMovePiece(position, move)
  }
  const start = fenToBoard(fen)
  const isOver = isStalemated(fenToBoard(position), fenToTurn(position))
  return (
    line.length === names.length &&
    isKingPosValid(start) &&
    !isInCheck(start, 'b') &&
    isOver === (result === '1-0')
  )
}

it('holds sound games only', () => {
  const games = featuredCollections.flatMap(gamesOf)
  expect(games.filter((game) => !isSound(game)).map(({ title }) => title)).toEqual([])
})
