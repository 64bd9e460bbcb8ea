import { MAX_COLLECTION_DEPTH } from '@/core/records/collectionTree'
import { type Translate, fallbackTranslate, libraryError } from './libraryError'

/** Stands for a collection that has no id yet. */
const NEW_COLLECTION = ''

/** Throws unless a collection, or a new one without an id, may stand below the parent. */
export function checkCollectionParent(
  collections: readonly { id: string; parent_id: string | null }[],
  parentId: string | null | undefined,
  ownId: string | null = null,
  t: Translate = fallbackTranslate,
): void {
  const parents = new Map(collections.map(({ id, parent_id }) => [id, parent_id]))
  if (parentId && !parents.has(parentId)) throw libraryError('parentMissing', t)
  parents.set(ownId ?? NEW_COLLECTION, parentId || null)
  for (const id of parents.keys()) checkChain(parents, id, t)
}

function checkChain(
  parents: ReadonlyMap<string, string | null>,
  start: string,
  t: Translate,
): void {
  const seen = new Set<string>()
  for (let id: string | null = start; id !== null; id = parents.get(id) ?? null) {
    if (!parents.has(id)) return
    if (seen.has(id)) throw libraryError('moveIntoSelf', t)
    seen.add(id)
    if (seen.size > MAX_COLLECTION_DEPTH) {
      throw libraryError('maxDepth', t, { max: MAX_COLLECTION_DEPTH })
    }
  }
}
