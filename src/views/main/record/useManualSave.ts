import { computed, ref } from 'vue'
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

  function getContentForSave(parts = writeTreeParts()): RecordContent {
    return getContentForCloud(game, parts)
  }

  return { manualSave, holdsChanges, writeTreeParts, getContentForSave }
}
