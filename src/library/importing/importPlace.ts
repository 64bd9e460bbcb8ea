import type { Ref } from 'vue'
import type { useLibraryStore } from '@/stores/library'

type Library = Pick<ReturnType<typeof useLibraryStore>, 'collections' | 'catchUp'>

/** After an import that failed: its collection may have been deleted on another device, and then another place is due. */
export async function dropLostPlace(library: Library, place: Ref<string | null>): Promise<void> {
  await library.catchUp()
  if (!library.collections.some(({ id }) => id === place.value)) place.value = null
}
