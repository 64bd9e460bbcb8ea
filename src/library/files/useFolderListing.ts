import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import type { NativeFolderEntry } from '@/services/platform/adapter'
import { folderAccess } from './folderRoots'

/** What is in a folder of this device. */
export function useFolderListing(place: () => { root: string; path: string }) {
  const entries = shallowRef<readonly NativeFolderEntry[]>([])
  const state = ref<'loading' | 'failed' | 'shown'>('loading')
  let latest = 0
  onScopeDispose(() => (latest += 1))

  watch(
    () => Object.values(place()).join('\n'),
    () => {
      entries.value = []
      void list()
    },
    { immediate: true },
  )

  async function list(): Promise<void> {
    latest += 1
    const ticket = latest
    state.value = 'loading'
    const found = await folderAccess()
      .list(place())
      .catch(() => null)
    if (ticket !== latest) return
    entries.value = found?.items ?? []
    state.value = found ? 'shown' : 'failed'
  }

  return { entries, state, list }
}
