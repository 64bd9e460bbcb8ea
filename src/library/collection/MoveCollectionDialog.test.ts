// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { useLibraryStore } from '@/stores/library'
import { showComponent } from '../../../tests/support/showComponent'
import MoveCollectionDialog from './MoveCollectionDialog.vue'

it('leaves a collection where another device has put it, unless a place is chosen', async () => {
  const collection = { id: 'cup', parent_id: '' }
  // Starts closed, so that opening reaches the dialog as a change of its props.
  const { find, update } = showComponent(MoveCollectionDialog, { show: false, collection })
  const library = useLibraryStore()
  vi.spyOn(library, 'refresh').mockResolvedValue()
  const save = vi.spyOn(library, 'updateCollection').mockResolvedValue()
  await update({ show: true })
  // The collection moves while the dialog is open. Sending the place from the time of opening
  // would move it back from the shelf.
  await update({ collection: { ...collection, parent_id: 'shelf' } })
  find('form').dispatchEvent(new Event('submit'))
  expect(save).not.toHaveBeenCalled()

  // The first option stands for the top level, saved as null. It differs from the shelf, so this
  // time there is something to save.
  find('[role=option]').click()
  find('form').dispatchEvent(new Event('submit'))
  expect(save).toHaveBeenCalledWith({ id: 'cup', parent_id: null })
})
