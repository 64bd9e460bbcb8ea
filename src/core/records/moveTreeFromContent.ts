import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { RecordContent } from './gameRecord'

type StoredTree = Partial<Pick<RecordContent, 'moveTree' | 'analysis'>>

/** The root of a saved game's tree; null when there is none or it can't be read. */
export function moveTreeFromContent(content: StoredTree | null | undefined): MoveTreeNode | null {
  if (!content?.moveTree) return null
  try {
    return MoveTreeNode.deserialize(content.moveTree, content.analysis ?? null)
  } catch (error) {
    console.error('moveTreeFromContent failed', error)
    return null
  }
}
