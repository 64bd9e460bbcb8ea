import { showFailToast } from 'vant'
import { type MoveCord, MoveType, type Point } from '@/core/types'
import { translate } from '@/locales'
import type { GameState } from './useGameState'

const REFUSAL_TOAST_MS = 1000

const REFUSALS: Partial<Record<MoveType, string>> = {
  [MoveType.INVALID]: 'gui.moveError.invalid',
  [MoveType.SUICIDE]: 'gui.moveError.suicide',
  [MoveType.NO_RESPOND_TO_CHECK]: 'gui.moveError.mustRespondCheck',
}

export interface MovesOptions {
  state: GameState
  saveGameState: () => void
  clearUrlFen: () => void
}

/** Moves onto the board, from the user and from whoever plays beside them. */
export function useMoves({ state, saveGameState, clearUrlFen }: MovesOptions) {
  const { game } = state

  function onMakeMoveEvent(from: Point, to: Point): void {
    const refusal = REFUSALS[game.getMoveType(game.board, [from, to])]
    if (refusal) {
      showFailToast({ message: translate(refusal), duration: REFUSAL_TOAST_MS })
      return
    }
    makeMove([from, to])
    clearUrlFen()
  }

  /** Refuses in silence: nobody made this move by hand. */
  function makeMoveByString(move: string): boolean {
    const moveCord = game.moveStringToPos(move)
    const isLegal =
      game.getSideByMoveString(move) === game.turn &&
      !REFUSALS[game.getMoveType(game.board, moveCord)]
    if (isLegal) makeMove(moveCord)
    return isLegal
  }

  function makeMove([from, to]: MoveCord): void {
    game.makeMove(from, to)
    saveGameState()
  }

  return { onMakeMoveEvent, makeMoveByString }
}
