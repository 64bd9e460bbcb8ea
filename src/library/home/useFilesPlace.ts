/*
 * Ties the folder on screen to the address, so that moving between folders is ordinary navigation.
 * The root and path come from the query, while the folder's display name travels in the history
 * state. A watcher notes the latest place in a module variable, which outlives the component and
 * lets the tab open there again.
 */
import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { textOf } from '@/core/records/jsonValue'
import { goUp } from '@/services/backNavigation'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import {
  type NamedFolder,
  filesLocationOf,
  isAncestorFolder,
  parentFilesLocation,
  recordsTabOf,
} from '../files/filesLocation'
import { filesTabQuery } from '../filesTabQuery'
import { useScreenQuery } from '../lists/useScreenQuery'

/** Where the tab of the device's files was left. It opens there again. */
let lastPlace: NamedFolder = { root: '', path: '', name: '' }

/** The folder of this device that the library's address names. */
export function useFilesPlace() {
  const router = useRouter()
  const query = useScreenQuery()
  const local = useLocalLibraryStore()

  const place = computed((): NamedFolder => {
    // The history state isn't reactive; the name is read anew when the query changes.
    const { folderName } = router.options.history.state
    return {
      ...filesLocationOf(query.value),
      name: textOf(folderName),
    }
  })
  watch(
    place,
    (now) => {
      // Other tabs share this address, and their queries must not overwrite the remembered folder.
      if (recordsTabOf(query.value) === 'files') lastPlace = now
    },
    { immediate: true },
  )

  function navigate({ name, ...folder }: NamedFolder, { replace = false } = {}): void {
    const state = { folderName: folder.path ? name : '' }
    void router.push({ path: '/records', query: filesTabQuery(folder), state, replace })
  }

  function reopen(): void {
    // The remembered root may have been removed since; then the list of roots opens instead.
    const isThere = local.folderRoots.some(({ id }) => id === lastPlace.root)
    navigate(isThere ? lastPlace : { root: '', path: '', name: '' }, { replace: true })
  }

  /** Up to the folder around this one, through the history where it leads there. */
  function leaveFolder(): void {
    if (!place.value.root) {
      goUp(router)
      return
    }
    const { back } = router.options.history.state
    const before = typeof back === 'string' ? router.resolve(back) : null
    // Going back restores the earlier address with its page. When the entry before isn't a folder
    // around this one, the parent replaces the current entry.
    const isAround =
      before?.path === '/records' &&
      recordsTabOf(before.query) === 'files' &&
      isAncestorFolder(filesLocationOf(before.query), place.value)
    if (isAround) router.back()
    else navigate({ ...parentFilesLocation(place.value), name: '' }, { replace: true })
  }

  return { place, navigate, reopen, leaveFolder }
}
