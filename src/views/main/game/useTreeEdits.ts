import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { confirmed } from '@/ui/confirmed'
import type { GameState } from './useGameState'

export interface TreeEditsOptions {
  state: GameState
  saveGameState: () => void
}

/** Changes to moves that are there: deleting, ordering, and the notes on them. */
export function useTreeEdits({ state, saveGameState }: TreeEditsOptions) {
  const { game } = state

  /** Takes the current move or one of its alternatives away; asks when further moves go with it. */
  async function deleteMove(moveId: string, name: string): Promise<void> {
    const node = game.findSiblingByMoveId(moveId)
    if (!node || !(await mayDelete(node, name))) return
    if (node.getRoot() !== game.moveTree.getRoot()) return
    // The engine may have played on while the question stood.
    if (!game.findSiblingByMoveId(moveId)) game.gotoNode(node)
    doDeleteMove(node)
  }

  async function mayDelete(node: MoveTreeNode, move: string): Promise<boolean> {
    const count = node.countNodes() - 1
    if (count === 0) return true
    return confirmed({ message: translate('gui.deleteMove.confirm', { move, count }) })
  }

  function doDeleteMove(node: MoveTreeNode): void {
    game.deleteMove(node)
    saveGameState()
  }

  function moveVariantToRank(moveId: string, rank: number): void {
    if (!state.getNodeByMoveId(moveId)?.moveToRank(moveId, rank)) return
    state.onMoveTreeChange()
    saveGameState()
  }

  function onMovePanelComment(text: string): void {
    state.setMoveComment(text)
    saveGameState()
  }

  return { deleteMove, doDeleteMove, moveVariantToRank, onMovePanelComment }
}
