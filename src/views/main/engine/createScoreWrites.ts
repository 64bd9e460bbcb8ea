/*
 * Holds back engine output per tree node until apply is called, then writes it to the tree and
 * reports each score that came of it.
 */
import { applyEngineInfo } from '@/core/evaluation/engineInfo'
import type { ScoreInfo, ScoreType } from '@/core/evaluation/score'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { UciInfo } from '@/engine/output/uciInfo'

export interface ScoreWritesOptions {
  getScoreType: () => ScoreType
  onWritten: (node: MoveTreeNode, scoreInfo: ScoreInfo) => void
}

/** Gathers the engine's scores, so that the tree gets only the deepest one for each position. */
export function createScoreWrites({ getScoreType, onWritten }: ScoreWritesOptions) {
  const pending = new Map<MoveTreeNode, UciInfo>()

  function queue(node: MoveTreeNode, info: UciInfo): void {
    const { depth = 0 } = pending.get(node) ?? {}
    // At equal depth the later info wins. One without a score never replaces one that has it.
    if (info.score && (info.depth ?? 0) >= depth) pending.set(node, info)
  }

  function apply(): void {
    // Copied and emptied first, so whatever is queued during the writing waits for the next apply.
    const writes = [...pending]
    pending.clear()
    for (const [node, info] of writes) {
      const scoreInfo = applyEngineInfo(node, info, getScoreType(), { recordEngineMove: true })
      if (scoreInfo) onWritten(node, scoreInfo)
    }
  }

  return { queue, apply }
}
