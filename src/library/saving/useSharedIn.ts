import { type Ref, computed, ref } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import { isLocalId } from '@/core/records/localId'
import { apiData } from '@/services/records/apiData'
import { collectionTitle } from '@/services/records/collectionTitle'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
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

  /** Asks anew, since it may have changed on another device. */
  async function askWhoReads(): Promise<void> {
    const isCurrent = questions.begin()
    filedIn.value = null
    const id = recordId.value
    const isOnServer = id !== null && !isLocalId(id)
    try {
      const [reply] = await Promise.all([
        isOnServer ? apiData(gameRecordsApi.memberships([id])) : null,
        library.refresh(),
      ])
      if (isCurrent()) filedIn.value = (id && reply?.items[id]) || []
    } catch {
      // Then the dialog says nothing about it.
    }
  }

  return { sharedIn, askWhoReads }
}
