/*
 * Keeps all collections in one JSON file: each change reads the whole list, builds a new one and
 * writes it back. Two changes that overlapped would start from the same list, and the later write
 * would drop the earlier change. Values pass through `normalizeCollection` both when they are read
 * and when one is created or updated.
 */
import { type Collection, normalizeCollection } from '@/core/records/collection'
import { trimText } from '@/core/records/jsonValue'
import type { NativeRecordFiles } from '../../platform/adapter'

const COLLECTIONS_FILE = 'collections.json'

/** What a collection is made from or changed by. No description may come as null. */
export type LocalCollectionFields = Partial<Omit<Collection, 'description'>> & {
  description?: string | null
}

export type LocalCollectionPatch = LocalCollectionFields & { id: string }

/** The collections of this device, of all its accounts. Changes must run one after another. */
export function createLocalCollections(files: NativeRecordFiles) {
  async function read(): Promise<Collection[]> {
    const stored = await files.read(COLLECTIONS_FILE)
    // A file that doesn't exist yet and one that holds no array both count as an empty library.
    if (!Array.isArray(stored)) return []
    // Entries that can't be normalized are dropped here, so the next write leaves them out of the
    // file.
    return stored.flatMap((value) => normalizeCollection(value) ?? [])
  }

  function write(collections: readonly Collection[]): Promise<void> {
    return files.write(COLLECTIONS_FILE, collections)
  }

  async function create(fields: LocalCollectionFields, id: string): Promise<Collection> {
    const title = trimText(fields.title)
    const now = new Date().toISOString()
    const times = { created_at: now, updated_at: now }
    // The fixed values stand after `fields` and win over them: a collection given as a 'study' is
    // stored as a 'folder'.
    const collection = normalizeCollection({ ...fields, id, title, kind: 'folder', ...times })
    if (!collection?.title) throw new Error('Missing collection title')
    await write([...(await read()), collection])
    return collection
  }

  async function update(patch: LocalCollectionPatch): Promise<Collection> {
    const collections = await read()
    const current = find(collections, patch.id)
    const updated_at = new Date().toISOString()
    const updated = normalizeCollection({ ...current, ...patch, kind: current.kind, updated_at })
    if (!updated?.title) throw new Error('Missing collection title')
    await write(collections.map((collection) => (collection === current ? updated : collection)))
    return updated
  }

  /** What stood inside moves up to where the collection stood. */
  async function remove(id: string): Promise<void> {
    const collections = await read()
    // With a > b > c, removing b puts c under a. Removing a puts b at the top.
    const { parent_id } = find(collections, id)
    await write(
      collections
        .filter((collection) => collection.id !== id)
        .map((collection) =>
          collection.parent_id === id ? { ...collection, parent_id } : collection,
        ),
    )
  }

  return { read, write, create, update, remove }
}

function find(collections: readonly Collection[], id: string): Collection {
  const found = collections.find((collection) => collection.id === id)
  if (!found) throw new Error('Local collection not found')
  return found
}
