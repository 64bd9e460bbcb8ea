// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { showComponent } from '../../../tests/support/showComponent'
import RenameCollectionDialog from './RenameCollectionDialog.vue'

it('takes over the name that another device gives while somebody writes the description', async () => {
  const collection = { title: 'Cup', description: '' }
  const source = { update: vi.fn(async () => {}) }
  const { find, update } = showComponent(RenameCollectionDialog, {
    show: false,
    collection,
    source,
  })
  await update({ show: true })
  // Arrives while the dialog is open and the title is still untouched, so the field has to follow.
  await update({ collection: { ...collection, title: 'World Cup' } })
  expect(find('input')).toHaveProperty('value', 'World Cup')
  const description = find('textarea')
  // The check narrows the type, as a plain element has no value. Setting the value fires no event,
  // hence the input event that follows.
  if (description instanceof HTMLTextAreaElement) description.value = 'All rounds'
  description.dispatchEvent(new Event('input'))
  find('form').dispatchEvent(new Event('submit'))
  await nextTick()
  // The title is left out: it equals the collection's present one, and sending it could overwrite
  // a later name.
  expect(source.update).toHaveBeenCalledWith({ description: 'All rounds' })
})
