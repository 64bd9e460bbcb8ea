import { computed, ref } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { RecordContent } from '@/core/records/gameRecord'
import { withDefaultIndexZero } from '@/core/tree/moveTreeNode'
import type { LastKept } from '../saving/useLastKept'
import { getContentForCloud } from './recordContent'
import type { RecordIdentity } from './useRecordIdentity'

export type ManualSave = ReturnType<typeof useManualSave>

/**
 * A game from the library or from a file is read more often than changed: moves that are tried out on
 * it wait for the user to save them.
 */
export function useManualSave(
  game: Xiangqi,
  { currentRecordId }: RecordIdentity,
  { change }: Pick<LastKept, 'change'>,
) {
  const manualSave = ref(false)
  /** The board has something that only the user may save. */
  const holdsChanges = computed(
    () => manualSave.value && currentRecordId.value !== null && change.value !== 'same',
  )

  /**
   * The texts of a record that saves itself begin with the variation that was looked at last. All others
   * keep their variations in order.
   */
  function writeTreeParts(): MoveTreeParts {
    const isSelfSaving = currentRecordId.value !== null && !manualSave.value
    if (isSelfSaving) return game.serializeMoveTreeParts()
    return withDefaultIndexZero(game.moveTree.getRoot(), () => game.serializeMoveTreeParts())
  }

  function getContentForSave(parts = writeTreeParts()): RecordContent {
    return getContentForCloud(game, parts)
  }

  return { manualSave, holdsChanges, writeTreeParts, getContentForSave }
}
