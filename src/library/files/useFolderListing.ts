/*
 * Keeps the entries of one folder in step with a place that may change while a listing is under
 * way. A new place empties the entries and starts a listing, and only the latest listing may write
 * its result.
 */
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { NativeFolderEntry } from '@/services/platform/adapter'
import { folderAccess } from './folderRoots'

/** What is in a folder of this device. */
export function useFolderListing(place: () => { root: string; path: string }) {
  const entries = shallowRef<readonly NativeFolderEntry[]>([])
  const state = ref<'loading' | 'failed' | 'shown'>('loading')
  const listings = latestOnly()
  onScopeDispose(listings.cancel)

  watch(
    () => Object.values(place()).join('\n'),
    () => {
      // Calling list() directly skips this, so a repeated listing leaves the old entries on screen
      // until the answer comes.
      entries.value = []
      void list()
    },
    { immediate: true },
  )

  async function list(): Promise<void> {
    const isCurrent = listings.begin()
    state.value = 'loading'
    const found = await folderAccess()
      .list(place())
      .catch(() => null)
    if (!isCurrent()) return
    entries.value = found?.items ?? []
    state.value = found ? 'shown' : 'failed'
  }

  return { entries, state, list }
}
