import { type Ref, computed, ref } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { GameRecord } from '@/core/records/gameRecord'
import { collectionTitle } from '@/services/records/collectionTitle'
import { useLibraryStore } from '@/stores/library'

/**
 * The shared collection by whose link others can read a game: a record that exists, or a new one that
 * goes into a folder.
 */
export function useSharedIn(recordId: Ref<string | null>, folderId: Ref<string | null>) {
  const library = useLibraryStore()
  /** The collections that hold the record; null until the server has told, as for all that is shared. */
  const filedIn = ref<readonly string[] | null>(null)
  const questions = latestOnly()

  /** Its title; null where there is none, nothing until that is known. */
  const sharedIn = computed(() => {
    if (!filedIn.value) return undefined
    const shared = library.findShared(recordId.value ? filedIn.value : [folderId.value ?? ''])
    return shared ? collectionTitle(shared) : null
  })

  /** Learns it anew, since it may have changed on another device. A new record is nowhere yet. */
  async function askWhoReads(record: Promise<GameRecord> | null): Promise<void> {
    const isCurrent = questions.begin()
    filedIn.value = null
    try {
      const [present] = await Promise.all([record, library.refresh()])
      if (isCurrent()) filedIn.value = present?.collection_ids ?? []
    } catch {
      // Then the dialog says nothing about it.
    }
  }

  return { sharedIn, askWhoReads }
}
