/*
 * Plays through all featured games by the rules, and searches the basic checkmates for other
 * solutions. Failures show up as titles or moves, not as a bare false.
 */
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
  // Chinese notation is turned into coordinates, with the start as first entry, which is dropped.
  const line = isMoveText(names[0]) ? names : stepList2nodeList(names, fen).slice(1)
  let position = fen
  for (const move of line) {
    if (!legalMoveList(position).includes(move)) return false
    position = fenMovePiece(position, move)
  }
  const start = fenToBoard(fen)
  const isOver = isStalemated(fenToBoard(position), fenToTurn(position))
  // The lengths differ where some notation couldn't be turned into a move. Black can't stand in
  // check at the start, as red moves first. Only a won game may end with no move left.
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

/** Red's moves after which black has lost within so many more of them, whatever the answers. */
function winningMoves(fen: string, count: number): string[] {
  // At a count of 1, black must have no answer. Above that, a move that ends the game at once
  // counts too, as `every` holds for an empty list.
  return legalMoveList(fen).filter((move) => {
    const after = fenMovePiece(fen, move)
    const answers = legalMoveList(after)
    if (count === 1) return answers.length === 0
    return answers.every(
      (answer) => winningMoves(fenMovePiece(after, answer), count - 1).length > 0,
    )
  })
}

it('has one solution to each basic checkmate, and none that is shorter', () => {
  const [{ games }] = featuredCollections
  const solutions = games.map(({ fen, moves }) => {
    // Red makes the first and the last move: 5 moves are 3 of red's, so 2 are tried as shorter.
    const count = Math.ceil(moves.split(' ').length / 2)
    const shorter = count > 1 ? winningMoves(fen, count - 1) : []
    // A second solution or a shorter one makes the text longer than the single first move
    // expected.
    return [...shorter, ...winningMoves(fen, count)].join(' ')
  })
  const firstMoves = games.map(({ fen, moves }) => stepList2nodeList(moves.split(' '), fen)[1])
  expect(solutions).toEqual(firstMoves)
})
