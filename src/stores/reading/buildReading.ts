/*
 * Turns a route's list specification into a reading context. With a collection id it takes the
 * user's own collection from the library, or else asks the server for somebody else's. Without one
 * it describes a list whose pages are fetched later through the library. The library's cache is
 * restored before either path looks at it.
 */
import { isLocalId } from '@/core/records/localId'
import { useLibraryStore } from '../library'
import { loadCollectionReading } from './loadCollectionReading'
import { type ReadingContext, collectionReading, listReading } from './readingContext'
import type { ReadingListSpec } from './readingRoutes'

/** Opens the list that a route asks for. */
export async function buildReading(spec: ReadingListSpec): Promise<ReadingContext> {
  await useLibraryStore().restoreCache()
  return spec.collectionId ? readCollection(spec.collectionId, spec) : readList(spec)
}

async function readCollection(
  id: string,
  { recursive, sort }: ReadingListSpec,
): Promise<ReadingContext> {
  const library = useLibraryStore()
  await library.ensureCollectionsLoaded()
  // The route may carry another id for the same collection, so the search goes by the canonical
  // one.
  const ownId = library.canonicalId(id)
  const own = library.collections.find((collection) => collection.id === ownId)
  if (own) {
    const order = sort || 'manual'
    const items = await library.readingItems(ownId, recursive, order)
    return { ...collectionReading(own, items), recursive, sort: order }
  }
  // The server can't know a collection that exists on a device alone, so asking it would be
  // pointless.
  if (isLocalId(ownId)) throw new Error('local collection not found')
  // Other people's collections are read in the order that they gave them.
  return loadCollectionReading(ownId, { readonly: true, recursive })
}

function readList({ source, query, sort, tag }: ReadingListSpec): ReadingContext {
  const library = useLibraryStore()
  const order = sort || 'created_at_desc'
  const uncategorized = source === 'uncategorized'
  return listReading(uncategorized ? 'uncategorized' : 'all', {
    query,
    sort: order,
    tag,
    // Nothing is loaded here; the closure keeps search, tag and order the same for each page.
    fetchPage: (page, pageSize) =>
      library.list({ page, pageSize, search: query, tag, sort: order, uncategorized }),
  })
}
