import { computed, shallowRef } from 'vue'
import type { RecordContent } from '@/core/records/gameRecord'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { snapshotTree, type TreeSnapshot } from '@/core/tree/treeSnapshot'
import type { GameMark, LastKept } from '../saving/useLastKept'
import type { StoredCloudRecord } from './storedRecord'

/** What the server may have by now, and the board may have changed back since. */
interface Unsettled {
  /** Of the saves since the last answer. The server may have got any of them. */
  marks: readonly string[]
  /** They are about more than the engine's scores. */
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

  return { unsettled, hasWork, hasAny, settle, restore, store }
}

export function readSnapshot(
  content: Parameters<typeof moveTreeFromContent>[0],
): TreeSnapshot | undefined {
  const root = moveTreeFromContent(content)
  return root ? snapshotTree(root) : undefined
}
