import { isRefused, refusalOf } from '@/board/rules/moveRefusal'
import type { BoardSound } from '@/board/sounds/boardSound'
import type { PlayedMove } from '@/core/game/xiangqi'
import type { Point } from '@/core/types'
import { moveSoundKinds } from './moveSounds'
import type { GameState } from './useGameState'

export interface MovesOptions {
  state: GameState
  playMoveSounds: (kinds: BoardSound[]) => void
}

/** Moves onto the board, by hand or from whoever plays beside the user. */
export function useMoves({ state, playMoveSounds }: MovesOptions) {
  const { game } = state

  function onMakeMoveEvent(from: Point, to: Point): void {
    if (!isRefused(game.getFen(), [from, to])) finishMove(game.makeMove(from, to))
  }

  /** Answers whether the move was legal. Nobody made it by hand, so that a refusal is silent. */
  function makeMoveByString(move: string): boolean {
    if (refusalOf(game.getFen(), game.moveStringToPos(move))) return false
    finishMove(game.makeMoveByString(move))
    return true
  }

  /** Plays another move from the position before the current one; false, and nothing else, when it's illegal. */
  function playInstead(move: string): boolean {
    const before = game.moveTree.parent?.getFen()
    if (!before || refusalOf(before, game.moveStringToPos(move))) return false
    game.undoMove()
    return makeMoveByString(move)
  }

  /** Plays a line up to its first illegal move, with one sound for all. */
  function playLine(moves: readonly string[]): void {
    let played: PlayedMove | null = null
    for (const move of moves) {
      if (refusalOf(game.getFen(), game.moveStringToPos(move))) break
      played = game.makeMoveByString(move)
    }
    if (played) finishMove(played)
  }

  function finishMove({ isCapture, moveType }: PlayedMove): void {
    playMoveSounds(moveSoundKinds(isCapture, moveType))
  }

  return { onMakeMoveEvent, makeMoveByString, playInstead, playLine }
}
