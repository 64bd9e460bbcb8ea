import { showFailToast } from 'vant'
import type { BoardSound } from '@/board/sounds/boardSound'
import { fenToBoard, fenToTurn } from '@/core/board/position'
import { judgeMove } from '@/core/game/rules'
import type { PlayedMove } from '@/core/game/xiangqi'
import { type MoveCord, MoveType, type Point } from '@/core/types'
import { translate } from '@/locales'
import { moveSoundKinds } from './moveSounds'
import type { GameState } from './useGameState'

const REFUSAL_TOAST_MS = 1000

const REFUSALS: Partial<Record<MoveType, string>> = {
  [MoveType.INVALID]: 'gui.moveError.invalid',
  [MoveType.SUICIDE]: 'gui.moveError.suicide',
  [MoveType.NO_RESPOND_TO_CHECK]: 'gui.moveError.mustRespondCheck',
}

/** Why a move can't be played in a position; nothing when it can. */
function refusalOf(fen: string, move: MoveCord): string | undefined {
  return REFUSALS[judgeMove(fenToBoard(fen), fenToTurn(fen), move)]
}

export interface MovesOptions {
  state: GameState
  playMoveSounds: (kinds: BoardSound[]) => void
  saveGameState: () => void
}

/** Moves onto the board, by hand or from whoever plays beside the user. */
export function useMoves({ state, playMoveSounds, saveGameState }: MovesOptions) {
  const { game } = state

  function onMakeMoveEvent(from: Point, to: Point): void {
    const refusal = refusalOf(game.getFen(), [from, to])
    if (refusal) showFailToast({ message: translate(refusal), duration: REFUSAL_TOAST_MS })
    else finishMove(game.makeMove(from, to))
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
    saveGameState()
  }

  return { onMakeMoveEvent, makeMoveByString, playInstead, playLine }
}
