// @vitest-environment happy-dom
import { nextTick } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { confirmed } from '@/ui/popups/confirmed'
import { memoryRecordFiles } from '../../../tests/support/memoryRecordFiles'
import { showComponent } from '../../../tests/support/showComponent'
import LocalRecordActions from './LocalRecordActions.vue'

// The spy keeps the real module but lets each test set the answer, here a yes to every question.
vi.mock('@/ui/popups/confirmed', { spy: true })

beforeEach(() => {
  // Fresh files in memory for each test. They are taken away afterwards because the platform
  // object is shared.
  platform.nativeRecordFiles = memoryRecordFiles()
  vi.mocked(confirmed).mockResolvedValue(true)
})
afterEach(() => {
  platform.nativeRecordFiles = null
})

const ptr = { fen: '', move: '', flipBoard: false, flipHorizontal: false }
const content = { v: 2, moveTree: '[DhtmlXQ]\n[/DhtmlXQ]', ptr }

test('a record of this device is taken out of its collection, and then deleted', async () => {
  let menu: InstanceType<typeof LocalRecordActions> | null = null
  const ref = (instance: typeof menu) => (menu = instance)
  const onChanged = vi.fn()
  // The collection doesn't exist yet, so its id is empty here and is passed on by the update
  // below.
  const { update } = showComponent(LocalRecordActions, { ref, collectionId: '', onChanged })
  const local = useLocalLibraryStore()
  const { id: collectionId } = await local.createCollection({ title: 'Mine' })
  await local.reload()
  const record = await local.create({ title: 'Game', content, collection_id: collectionId })

  async function choose(action: string) {
    menu?.open(record, new MouseEvent('click'))
    // Until then the menu before may still be on its way out.
    await nextTick()
    // Retried until the item is there. The last match is taken because an older menu may still
    // stand earlier in the document with the same label.
    const item = await vi.waitUntil(() =>
      [...document.querySelectorAll<HTMLElement>('.action')].findLast(
        ({ textContent }) => textContent?.trim() === translate(action),
      ),
    )
    item.click()
  }
  // One list of collections for each record, so [[]] means a record that is in no collection, and
  // [] means that no record is left.
  const filed = () => local.records.map(({ collection_ids }) => collection_ids)

  await update({ collectionId })
  await choose('library.removeFromThis')
  await vi.waitFor(() => expect(onChanged).toHaveBeenCalledTimes(1))
  expect(filed()).toEqual([[]])
  await choose('records.delete')
  // The count goes on from the first action, so 2 means that deleting has called onChanged once
  // more.
  await vi.waitFor(() => expect(onChanged).toHaveBeenCalledTimes(2))
  expect(filed()).toEqual([])
})
