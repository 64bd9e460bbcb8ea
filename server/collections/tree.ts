/*
 * Judges from a flat list of ids and parents whether a collection may stand under a given parent.
 * checkPlace climbs from that parent to the root, then adds the levels that levelsFrom counts
 * downwards. Nothing is locked or written here, so a verdict holds only for the list passed in.
 */
import { MAX_COLLECTION_DEPTH } from '@/core/records/collectionTree'
import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'

export interface TreeNode {
  id: string
  parent_id: string | null
}

export function readTree(connection: Connection, { userId }: Viewer): Promise<TreeNode[]> {
  return connection.rows<TreeNode>(
    sql`SELECT id, parent_id FROM collections WHERE owner_id = ${userId}`,
  )
}

/** Refuses a place in which the tree would close a circle or grow too deep. */
export function checkPlace(tree: TreeNode[], parentId: string | null, ownId: string | null) {
  const parents = new Map(tree.map((node) => [node.id, node.parent_id]))
  if (parentId !== null && !parents.has(parentId)) throw new Refusal('collectionMissing')
  const above: string[] = []
  for (let id = parentId; id !== null; id = parents.get(id) ?? null) {
    if (id === ownId) throw new Refusal('moveIntoSelf')
    above.push(id)
  }
  // A new collection counts as one level, a moved one with its whole subtree: two collections
  // above and one child below make 2 + 2 = 4.
  if (above.length + (ownId ? levelsFrom(tree, ownId) : 1) > MAX_COLLECTION_DEPTH) {
    throw new Refusal('collectionTooDeep', { values: { max: String(MAX_COLLECTION_DEPTH) } })
  }
}

/** How many levels a collection spans with everything below it. */
function levelsFrom(tree: TreeNode[], id: string): number {
  let levels = 0
  let level = new Set([id])
  // Stops one level past the maximum, which is enough for a refusal and ends the count even if the
  // rows already hold a circle.
  while (level.size > 0 && levels <= MAX_COLLECTION_DEPTH) {
    levels += 1
    const below = tree.filter((node) => node.parent_id !== null && level.has(node.parent_id))
    level = new Set(below.map((node) => node.id))
  }
  return levels
}
