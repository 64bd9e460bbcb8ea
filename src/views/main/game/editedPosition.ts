import { fenToBoard, fenToTurn } from '@/core/board/position'
import { oppositeSide } from '@/core/board/pieces'
import type { Xiangqi } from '@/core/game/xiangqi'

/** Both kings alone, with the side to move of another position. */
export function clearedPosition(fen: string): string {
  return `3k5/9/9/9/9/9/9/9/9/4K4 ${fenToTurn(fen)}`
}

/** Every piece changes its colour and its side of the board. */
export function swapPositionSides(fen: string): string {
  const [placement] = fen.split(' ')
  const swapped = placement
    .split('/')
    .toReversed()
    .join('/')
    .replace(/[a-z]/gi, (letter) =>
      letter === letter.toUpperCase() ? letter.toLowerCase() : letter.toUpperCase(),
    )
  return `${swapped} ${oppositeSide(fenToTurn(fen))}`
}

export function isPlayable(game: Xiangqi, fen: string): boolean {
  return game.isPositionValid(fenToBoard(fen), fenToTurn(fen))
}
