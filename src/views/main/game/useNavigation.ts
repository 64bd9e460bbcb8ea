import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { GameState } from './useGameState'

export type GotoTarget = 'root' | 'start' | 'prev' | 'next' | 'end'

export interface NavigationOptions {
  state: GameState
  saveMoveTreePtr: () => void
}

/** Steps through the game. */
export function useNavigation({ state, saveMoveTreePtr }: NavigationOptions) {
  const { game } = state

  function gotoMove(target: GotoTarget): void {
    if (target === 'root' || target === 'start') game.gotoStart()
    if (target === 'prev') game.undoMove()
    if (target === 'next') game.redoMove()
    if (target === 'end') game.restoreHistory()
    saveMoveTreePtr()
  }

  function jumpToMove(node: MoveTreeNode): void {
    game.gotoHistoryByMoveId(node.moveId)
    saveMoveTreePtr()
  }

  return { gotoMove, jumpToMove }
}
