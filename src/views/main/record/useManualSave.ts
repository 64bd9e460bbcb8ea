import { ref } from 'vue'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { RecordContent } from '@/core/records/gameRecord'
import { MoveTreeNode, withDefaultIndexZero } from '@/core/tree/moveTreeNode'
import { type TreeSnapshot, snapshotTree, treeDiffers } from '@/core/tree/treeSnapshot'
import type { MoveTreeParts } from '@/core/game/storedGame'
import { baselineDiffers, manualSaveBaseline, manualSaveDecision } from './manualSave'
import { getContentForCloud } from './recordContent'
import type { StoredCloudRecord } from './storedRecord'
import type { RecordIdentity } from './useRecordIdentity'

export type ManualSave = ReturnType<typeof useManualSave>

/**
 * A game from the library or from a file is read more often than changed: moves that are tried out on
 * it wait for the user to save them. Texts are compared here with the variations in their own order,
 * or looking at one would count as a change.
 */
export function useManualSave(game: Xiangqi, { currentRecordId }: RecordIdentity) {
  const manualSave = ref(false)
  const manualTreeChanged = ref(false)
  const savedMoveCount = ref(0)
  let baseline: string | null = null
  /** Of the baseline, once somebody has asked for it. */
  let snapshot: TreeSnapshot | null = null
  /** What the last visit knew of its changes, in case the baseline is gone. */
  let restoredEdit = false

  const isActive = () => manualSave.value && currentRecordId.value !== null
  const countMoves = () => game.moveTree.getRoot().countNodes() - 1

  /**
   * The texts of a record that saves itself begin with the variation that was looked at last. All others
   * are compared with an earlier state, and keep their variations in order.
   */
  function writeTreeParts(): MoveTreeParts {
    const isSelfSaving = currentRecordId.value !== null && !manualSave.value
    if (isSelfSaving) return game.serializeMoveTreeParts()
    return withDefaultIndexZero(game.moveTree.getRoot(), () => game.serializeMoveTreeParts())
  }

  function getContentForSave(parts = writeTreeParts()): RecordContent {
    return getContentForCloud(game, parts)
  }

  function setManualMode(isManual: boolean): void {
    manualSave.value = isManual
    setState(null, 0)
  }

  function setState(tree: string | null, moves: number): void {
    baseline = tree
    savedMoveCount.value = moves
    manualTreeChanged.value = false
    snapshot = null
    restoredEdit = false
  }

  function setBaseline({ moveTree }: RecordContent, moves: number): void {
    if (manualSave.value) setState(moveTree, moves)
  }

  /** Whether the board holds anything that only the user may save. Who has its text at hand gives it. */
  function refreshTreeChanged(tree?: string): boolean {
    manualTreeChanged.value =
      isActive() &&
      baselineDiffers(baseline, tree ?? writeTreeParts().moveTree, manualTreeChanged.value)
    return manualTreeChanged.value
  }

  function holdsChanges(tree?: string): boolean {
    const treeChanged = refreshTreeChanged(tree)
    return manualSaveDecision({ manualSave: manualSave.value, treeChanged }) === 'hold'
  }

  /** Whether more than moves that were tried out would be lost. */
  function refreshProtectiveEdit(): boolean {
    if (!isActive()) return false
    if (baseline === null) return restoredEdit
    snapshot ??= snapshotTree(MoveTreeNode.deserialize(baseline))
    return treeDiffers(snapshot, game.moveTree.getRoot())
  }

  function restore(stored: StoredCloudRecord): void {
    const state = manualSaveBaseline(stored, {
      text: stored.content.moveTree,
      count: countMoves(),
    })
    manualSave.value = state.manualSave
    setState(state.baseline, state.count)
    manualTreeChanged.value = state.treeChanged
    restoredEdit = state.treeChanged && stored.editDirty !== false
  }

  /** What the device keeps of it. */
  function store({ moveTree }: RecordContent) {
    const treeDirty = refreshTreeChanged(moveTree)
    return {
      manual: manualSave.value,
      treeDirty,
      baseMoves: savedMoveCount.value,
      baseTree: treeDirty ? baseline : null,
      editDirty: refreshProtectiveEdit(),
    }
  }

  return {
    manualSave,
    manualTreeChanged,
    savedMoveCount,
    countMoves,
    writeTreeParts,
    getContentForSave,
    setManualMode,
    setBaseline,
    refreshTreeChanged,
    refreshProtectiveEdit,
    holdsChanges,
    restore,
    store,
  }
}
