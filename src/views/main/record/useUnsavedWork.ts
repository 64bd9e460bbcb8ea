import { computed, shallowRef } from 'vue'
import type { RecordContent, ServerRecordPatch } from '@/core/records/gameRecord'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { MOST_SAVE_MARKS } from '@/core/records/recordLimits'
import { snapshotTree, type TreeSnapshot } from '@/core/tree/treeSnapshot'
import { randomRef } from '@/services/randomRef'
import type { GameMark, LastKept } from '../saving/useLastKept'
import type { StoredCloudRecord } from './storedRecord'

const MARK_LENGTH = 24

/** The server has something else than the board, or may have: what the board shows doesn't tell. */
interface Unsettled {
  /** Of the saves since the last answer. The server may have got any of them. */
  marks: readonly string[]
  /** It is about more than the engine's scores. */
  hasWork: boolean
}

type SavedTree = Pick<RecordContent, 'moveTree' | 'order'>

type StoredWork = Pick<
  StoredCloudRecord,
  'dirty' | 'scoresOnly' | 'baseTree' | 'baseOrder' | 'saveMarks'
>

/** What of the record on the board isn't saved yet, and the saved game that it goes on from. */
export function useUnsavedWork(lastKept: LastKept) {
  const unsettled = shallowRef<Unsettled | null>(null)
  /** Somebody changed the game since it was saved. */
  const hasWork = computed(
    () => lastKept.change.value !== 'same' || Boolean(unsettled.value?.hasWork),
  )
  /** The engine's scores are nobody's work, but are saved as well. */
  const hasAny = computed(
    () => hasWork.value || lastKept.hasNewScores.value || unsettled.value !== null,
  )
  /** The saved tree, also one that the last visit saved. */
  let saved: SavedTree | null = null

  /** The game is saved as it was at that moment. */
  function settle({ moveTree, order }: SavedTree, mark: GameMark): void {
    saved = { moveTree, order }
    lastKept.keep(mark)
  }

  /**
   * The answer to a save may get lost: the connection breaks, or the page goes away. Its mark then lets
   * a later one build on it. Where there are too many, one of the first or the last got through.
   */
  function markSave(): Pick<ServerRecordPatch, 'after_marks' | 'save_mark'> {
    const after_marks = unsettled.value?.marks ?? []
    const save_mark = randomRef(MARK_LENGTH)
    const marks = [...after_marks.slice(0, MOST_SAVE_MARKS - 1), save_mark]
    unsettled.value = { marks, hasWork: hasWork.value }
    return { after_marks, save_mark }
  }

  /** The server has answered the last save, or another record is on the board. */
  function forgetSaves(): void {
    unsettled.value = null
  }

  /** Nobody works on what was sent any more, but the server may have got it. */
  function giveUpSaves(): void {
    if (unsettled.value?.marks.length) expectSave({ ofWork: false })
    else forgetSaves()
  }

  /** The server is known to have something else than the board. */
  function expectSave({ ofWork }: { ofWork: boolean }): void {
    unsettled.value = { marks: unsettled.value?.marks ?? [], hasWork: ofWork }
  }

  /** From what the device kept. The board may have gone on since it was opened. */
  function restore(stored: StoredCloudRecord): void {
    const { dirty, scoresOnly, baseTree, baseOrder, content, saveMarks } = stored
    const base = dirty && baseTree ? { moveTree: baseTree, order: baseOrder } : null
    settle(base ?? content, lastKept.markGame(readSnapshot(base) ?? lastKept.kept.value.tree))
    if (!dirty) return
    const isLost = saveMarks.length > 0 || !baseTree
    unsettled.value = { marks: saveMarks, hasWork: !scoresOnly && isLost }
  }

  /** What the device keeps of it. */
  function store(): StoredWork {
    const base = lastKept.change.value === 'same' ? null : saved
    return {
      dirty: hasAny.value,
      scoresOnly: hasAny.value && !hasWork.value,
      baseTree: base?.moveTree ?? null,
      baseOrder: base?.order,
      saveMarks: [...(unsettled.value?.marks ?? [])],
    }
  }

  return {
    hasWork,
    hasAny,
    settle,
    markSave,
    forgetSaves,
    giveUpSaves,
    expectSave,
    restore,
    store,
  }
}

export function readSnapshot(
  content: Parameters<typeof moveTreeFromContent>[0],
): TreeSnapshot | undefined {
  const root = moveTreeFromContent(content)
  return root ? snapshotTree(root) : undefined
}
