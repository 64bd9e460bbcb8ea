import { ref } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import { type TreeSnapshot, isUntouched, snapshotTree, treeDiffers } from '@/core/tree/treeSnapshot'
import { walkPreOrder } from '@/core/tree/treeWalk'
import type { RecordIdentity } from '../record/useRecordIdentity'
import type { BoardMarks } from '../saving/savedBoard'
import type { GameState } from './useGameState'

export type EditBaseline = ReturnType<typeof useEditBaseline>

/** Remembers how the game began on this board, to tell work that would be missed from moves tried out. */
export function useEditBaseline(
  { game }: GameState,
  { currentRecordId, readonlyRecord, draftRecordMeta }: RecordIdentity,
  opened: BoardMarks,
) {
  let baseline =
    opened.readingBaseline ?? opened.boardBaseline ?? snapshotTree(game.moveTree.getRoot())
  let isEdited = opened.boardEdited
  /** The last visit had taken the game from a list or a file. */
  let isFromReading = opened.readingBaseline !== undefined
  /** Something was tried on a game that is kept elsewhere. */
  const readingTrialDirty = ref(opened.readingDirty ?? false)

  /** Takes the game as it stands for the beginning; `edited` when its position was set up by hand. */
  function captureEditBaseline({ edited = false } = {}): void {
    baseline = snapshotTree(game.moveTree.getRoot())
    isEdited = edited
    isFromReading = false
    readingTrialDirty.value = false
  }

  /** The game is kept as it was then. What was done since is not. */
  function takeSavedBaseline(saved: TreeSnapshot): void {
    baseline = saved
    isEdited = false
    readingTrialDirty.value = !isUntouched(saved, game.moveTree.getRoot())
  }

  /** The answer brings the beginning back, once the game itself is back. */
  function rememberBaseline(): () => void {
    const before = [baseline, isEdited, isFromReading, readingTrialDirty.value] as const
    return () => {
      ;[baseline, isEdited, isFromReading, readingTrialDirty.value] = before
    }
  }

  function hasEdits(): boolean {
    return isEdited || treeDiffers(baseline, game.moveTree.getRoot())
  }

  /** Whether the game is kept elsewhere, and not as one of the user's records. */
  function isTakenOver(): boolean {
    const isImported = Boolean(draftRecordMeta.value?.meta?.source_file)
    return readonlyRecord.value !== null || isImported || isFromReading
  }

  /** How many moves were tried out on a game that is kept elsewhere. */
  function countTries(): number {
    if (!isTakenOver()) return 0
    const known = [...walkPreOrder(baseline)].length
    return Math.max(0, game.moveTree.getRoot().countNodes() - known)
  }

  function noteTrial(): void {
    if (isTakenOver()) readingTrialDirty.value = true
  }

  /** What the device keeps beside the moves. A record on the board knows its beginning itself. */
  function decorateBoardSnapshot(parts: MoveTreeParts): MoveTreeParts & BoardMarks {
    const decorated = { ...parts, boardEdited: isEdited }
    if (currentRecordId.value) return decorated
    const draft = draftRecordMeta.value
    const isChanged = !isUntouched(baseline, game.moveTree.getRoot())
    return {
      ...decorated,
      ...(draft && { draft }),
      ...(isChanged && !readingTrialDirty.value && { boardBaseline: baseline }),
      ...(readingTrialDirty.value && { readingBaseline: baseline, readingDirty: true }),
    }
  }

  return {
    captureEditBaseline,
    takeSavedBaseline,
    rememberBaseline,
    hasEdits,
    countTries,
    readingTrialDirty,
    noteTrial,
    decorateBoardSnapshot,
  }
}
