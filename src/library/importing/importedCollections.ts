import type { RecordDestination } from '@/core/records/gameRecord'
import { newClientId } from '@/services/randomRef'
import type { useLibraryStore } from '@/stores/library'
import { cutTitle } from './importedFields'
import type { Insist } from './importRequests'
import { forgetUnfinished, noteUnfinished, unfinishedCollections } from './unfinishedImport'

type Library = Pick<
  ReturnType<typeof useLibraryStore>,
  'collections' | 'catchUp' | 'createCollection'
>
type NewCollection = Parameters<Library['createCollection']>[0]

/** The collections that an import makes. Those that an earlier one of the same files left unfinished are gone on with. */
export async function importedCollections(
  library: Library,
  source: string,
  destination: RecordDestination,
  insist: Insist,
) {
  const unfinished = unfinishedCollections(source)
  // An earlier import may have made some without hearing of it.
  if (unfinished.size > 0) await library.catchUp()
  /** By the paths of their folders. */
  const known = new Map<string, string>()
  const clientIds = new Set<string>()

  /** Each folder becomes one collection, however many games it holds. Answers the innermost one. */
  async function makeFolders(
    names: readonly string[],
    collectionId: string | null,
  ): Promise<string | null> {
    let parent_id = collectionId
    let path = ''
    for (const name of names) {
      path += `/${name}`
      parent_id = known.get(path) ?? (await make({ title: cutTitle(name), parent_id }))
      known.set(path, parent_id)
    }
    return parent_id
  }

  async function make(fields: NewCollection): Promise<string> {
    const begun = takeUnfinished(fields)
    if (begun) return begun
    const client_id = newClientId()
    clientIds.add(client_id)
    noteUnfinished(client_id, source)
    const named = { ...fields, client_id }
    const { id } = await insist(() => library.createCollection(named, destination))
    return id
  }

  /** A collection of this name that an earlier import left unfinished at the same place. */
  function takeUnfinished({ title, parent_id = null }: NewCollection): string | null {
    if (unfinished.size === 0) return null
    const begun = library.collections.find(
      (item) =>
        unfinished.has(item.client_id ?? '') &&
        item.parent_id === parent_id &&
        item.title === title.trim(),
    )
    if (!begun?.client_id) return null
    unfinished.delete(begun.client_id)
    clientIds.add(begun.client_id)
    noteUnfinished(begun.client_id, source)
    return begun.id
  }

  return {
    makeFolders,
    make,
    /** Whether the games lie in any, made now or earlier. */
    hasAny: () => clientIds.size > 0,
    /** All of them are filled, so that no later import goes on with them. */
    finish: () => forgetUnfinished(clientIds),
  }
}
