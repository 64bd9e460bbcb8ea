import { computed, ref } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { RecordContent } from '@/core/records/gameRecord'
import type { LastKept } from '../saving/useLastKept'
import { getContentForCloud, treePartsOf } from './recordContent'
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

  const writeTreeParts = () => treePartsOf(game, manualSave.value)

  function getContentForSave(parts?: MoveTreeParts): RecordContent {
    // The main line of a new record is the game, whatever variation was looked at last.
    const isNew = currentRecordId.value === null
    return getContentForCloud(game, parts ?? treePartsOf(game, isNew || manualSave.value))
  }

  return { manualSave, holdsChanges, writeTreeParts, getContentForSave }
}
