/*
 * Writes the game to the device when the page is hidden or goes, as long as nothing else follows
 * it yet. Both events lead to one routine, which does nothing before a move was played, renews the
 * stored copy of the record if there is one, and then writes the board with its marks. Once
 * isFollowed answers true, the handlers that write do nothing, so two keepers never write the same
 * game.
 */
import { onBeforeUnmount, onMounted } from 'vue'
import { keepBoard, leaveBoard, stayWithBoard } from '@/services/keptBoards'
import { useAuthStore } from '@/stores/auth'
import type { FirstBoard } from '../game/openFirstBoard'
import type { GameState } from '../game/useGameState'
import { WORTH_ASKING_MOVES } from '../guard/boardRisk'
import { getContentForCloud, treePartsOf } from '../record/recordContent'
import { writeStoredRecord } from '../record/storedRecord'
import { useUnsavedWork } from '../record/useUnsavedWork'
import { describeBoard, writeSavedBoard } from './savedBoard'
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
  const unsaved = useUnsavedWork(lastKept)
  const auth = useAuthStore()

  onMounted(() => {
    window.addEventListener('pagehide', leave)
    window.addEventListener('pageshow', stayWithBoard)
    document.addEventListener('visibilitychange', keepWhenHidden)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('pagehide', leave)
    window.removeEventListener('pageshow', stayWithBoard)
    document.removeEventListener('visibilitychange', keepWhenHidden)
  })

  // The moves are written before leaveBoard, so whatever takes the board over afterwards finds
  // them.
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
    // The signed-in user stands in only for an owner that is undefined; an owner of null stays
    // null.
    const { record, draft, owner = auth.user?.id } = opened
    const parts = treePartsOf(game, record?.manual ?? false)
    if (record) unsaved.restore(record)
    // Later spreads win: what unsaved.store() returns replaces the record's own fields, and the
    // content is taken from the board as it is now. Without a record this stays null.
    const changed = record && {
      ...record,
      ...unsaved.store(),
      content: getContentForCloud(game, parts),
    }
    // First: a copy that has no room makes some.
    const homeless = writeStoredRecord(changed, keepTexts)
    const marks = describeBoard(record?.id, draft, lastKept, owner)
    writeSavedBoard(game, { ...parts, ...marks, record: homeless }, keepTexts)
  }

  function keepTexts(texts: Parameters<typeof keepBoard>[0]): boolean {
    // Unsaved work counts only for a board that was opened with a record.
    const isUnsaved = opened.record !== null && unsaved.hasAny.value
    const isLong = state.game.moveTree.getRoot().countNodes() > WORTH_ASKING_MOVES
    return keepBoard(texts, opened.isAtStake || isUnsaved || isLong)
  }
}
