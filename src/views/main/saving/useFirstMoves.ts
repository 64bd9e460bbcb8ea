import { onBeforeUnmount, onMounted } from 'vue'
import { withDefaultIndexZero } from '@/core/tree/moveTreeNode'
import {
  keepBoard,
  leaveBoard,
  OPEN_RECORD_KEY,
  POINTER_KEY,
  TREE_KEY,
} from '@/services/keptBoards'
import type { FirstBoard } from '../game/openFirstBoard'
import type { GameState } from '../game/useGameState'
import { getContentForCloud } from '../record/recordContent'
import type { StoredCloudRecord } from '../record/storedRecord'
import type { LastKept } from './useLastKept'

export interface FirstMovesOptions {
  state: GameState
  opened: FirstBoard
  lastKept: LastKept
  /** Moves were played since it was opened. */
  hasGoneOn: () => boolean
  /** From then on the game is kept with all that belongs to it. */
  isFollowed: () => boolean
}

/** Keeps the moves of a page that goes before there is more than a board. */
export function useFirstMoves(options: FirstMovesOptions): void {
  const { state, opened, lastKept, hasGoneOn, isFollowed } = options

  onMounted(() => {
    window.addEventListener('pagehide', leave)
    document.addEventListener('visibilitychange', keepWhenHidden)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', leave)
    document.removeEventListener('visibilitychange', keepWhenHidden)
  })

  function leave(): void {
    if (isFollowed()) return
    keep()
    leaveBoard()
  }

  function keepWhenHidden(): void {
    if (document.visibilityState === 'hidden' && !isFollowed()) keep()
  }

  function keep(): void {
    if (!hasGoneOn()) return
    const { game } = state
    const { record, draft, isAtStake } = opened
    const write = () => game.serializeMoveTreeParts()
    const isSelfSaving = record && !record.manual
    const parts = isSelfSaving ? write() : withDefaultIndexZero(game.moveTree.getRoot(), write)
    const marks = record ? {} : { draft, boardBaseline: lastKept.kept.value.tree }
    const changed = record && goOn(record, getContentForCloud(game, parts))
    keepBoard(
      {
        [TREE_KEY]: JSON.stringify({ ...parts, ...marks }),
        [POINTER_KEY]: game.serializeMoveTreePtr(),
        ...(changed && { [OPEN_RECORD_KEY]: JSON.stringify(changed) }),
      },
      isAtStake || record !== null,
    )
  }
}

/** The record with moves that aren't saved yet. */
function goOn(record: StoredCloudRecord, content: StoredCloudRecord['content']): StoredCloudRecord {
  const baseTree = record.baseTree ?? record.content.moveTree
  return { ...record, content, baseTree, dirty: true, scoresOnly: false }
}
