/*
 * Checks that a slow answer for one folder can't replace the listing of a folder asked for later.
 * Listings from memory are held back until the test releases them by path, so it decides the order
 * in which they arrive.
 */
import { afterEach, expect, it } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { platform } from '@/services/platform'
import { memoryFolders } from '../../../tests/support/memoryFolders'
import { useFolderListing } from './useFolderListing'

afterEach(() => {
  platform.nativeFolderAccess = null
})

it('shows the folder that was asked for last, whichever answers last', async () => {
  const folders = memoryFolders(
    new Map(['a/1.pgn', 'b/2.pgn'].map((path) => [path, new Uint8Array()])),
  )
  const answers = new Map<string, () => void>()
  platform.nativeFolderAccess = {
    ...folders,
    async list(folder) {
      await new Promise<void>((resolve) => answers.set(folder.path, resolve))
      if (folder.path === 'gone') throw new Error('gone')
      return folders.list(folder)
    },
  }
  const path = ref('a')
  // Stands in for a component: the watcher and the dispose hook belong to this scope and end with
  // it.
  const scope = effectScope()
  const listing = scope.run(() => useFolderListing(() => ({ root: 'root', path: path.value })))
  async function answer(folder: string) {
    answers.get(folder)?.()
    // A turn of the timer queue lets the promise steps after the release finish before anything is
    // checked.
    await new Promise((resolve) => setTimeout(resolve))
  }
  path.value = 'b'
  await nextTick()
  await answer('b')
  // The answer for "a" comes after that for "b" and is dropped.
  await answer('a')
  expect(listing?.entries.value.map(({ name }) => name)).toEqual(['2.pgn'])
  path.value = 'gone'
  await nextTick()
  await answer('gone')
  expect([listing?.state.value, listing?.entries.value.length]).toEqual(['failed', 0])
  scope.stop()
})
