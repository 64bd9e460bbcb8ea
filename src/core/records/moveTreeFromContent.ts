import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { restoreSiblingOrder } from '@/core/tree/siblingOrder'
import type { RecordContent } from './gameRecord'

type StoredTree = Partial<Pick<RecordContent, 'moveTree' | 'analysis' | 'order'>>

/** The root of a saved game's tree; null when there is none or it can't be read. */
export function moveTreeFromContent(content: StoredTree | null | undefined): MoveTreeNode | null {
  if (!content?.moveTree) return null
  try {
    const root = MoveTreeNode.deserialize(content.moveTree, content.analysis ?? null)
    restoreSiblingOrder(root, content.order)
    return root
  } catch (error) {
    console.error('moveTreeFromContent failed', error)
    return null
  }
}
