import { classifyMoveTree } from '@/core/evaluation/classifyMoveTree'
import { restoreSavedBoard } from '../saving/savedBoard'
import { loadFen } from './boardAddress'
import type { GameState } from './useGameState'

/** Shows what the address names, else the game of the last visit. Answers whether that was set up by hand. */
export function openFirstBoard(state: GameState, addressFen: string): { edited: boolean } {
  const { game } = state
  if (addressFen && loadFen(game, addressFen)) return { edited: false }
  const edited = restoreSavedBoard(game)
  classifyMoveTree(game.moveTree.getRoot())
  state.onMoveTreeChange()
  return { edited }
}
