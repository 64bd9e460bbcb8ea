import { onScopeDispose } from 'vue'
import { isLocalId } from '@/core/records/localId'
import { type RecentEntry, recentApi } from '@/services/records/recentApi'
import { useAuthStore } from '@/stores/auth'
import { useLibraryHomeStore } from '@/stores/libraryHome'
import type { ReadingContext } from '@/stores/reading/readingContext'

/** Whoever only leafs through doesn't read. */
const READ_AFTER_MS = 1500

/** Puts what is read on the account's list of recent games, a collection with the place in it. */
export function useRecentView(getReading: () => ReadingContext | null) {
  const auth = useAuthStore()
  const home = useLibraryHomeStore()
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(forgetRecentView)

  function noteRecentView(recordId: string): void {
    forgetRecentView()
    if (!auth.isLoggedIn || isLocalId(recordId)) return
    timer = setTimeout(() => {
      recentApi.touch(entryOf(recordId)).then(home.noteRead, () => {})
    }, READ_AFTER_MS)
  }

  /** The place is known only once the game is shown, some time after it was noted. */
  function entryOf(recordId: string): RecentEntry {
    const { collectionId, recursive, index, items } = getReading() ?? {}
    const isInReading = index !== undefined && items?.[index]?.id === recordId
    return isInReading && collectionId && !recursive && !isLocalId(collectionId)
      ? { collection_id: collectionId, resume_index: index, resume_record_id: recordId }
      : { record_id: recordId }
  }

  function forgetRecentView(): void {
    clearTimeout(timer)
  }

  return { noteRecentView, forgetRecentView }
}
