import { snapshotTree, treeDiffers } from '@/core/tree/treeSnapshot'
import type { GameState } from './useGameState'

/** Remembers how the game began on this board, to tell work that would be missed from moves tried out. */
export function useEditBaseline({ game }: GameState, opened: { edited: boolean }) {
  let baseline = snapshotTree(game.moveTree.getRoot())
  let isEdited = opened.edited

  /** Takes the game as it stands for the beginning; `edited` when its position was set up by hand. */
  function captureEditBaseline({ edited = false } = {}): void {
    baseline = snapshotTree(game.moveTree.getRoot())
    isEdited = edited
  }

  function hasEdits(): boolean {
    return isEdited || treeDiffers(baseline, game.moveTree.getRoot())
  }

  return { captureEditBaseline, hasEdits }
}
