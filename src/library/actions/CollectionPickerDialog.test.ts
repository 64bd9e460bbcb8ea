// @vitest-environment happy-dom
import { beforeAll, expect, test, vi } from 'vitest'
import { normalizeCollection } from '@/core/records/collection'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useLibraryStore } from '@/stores/library'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { showComponent } from '../../../tests/support/showComponent'
import CollectionPickerDialog from './CollectionPickerDialog.vue'

beforeAll(() => vi.stubGlobal('scrollTo', () => {}))

const collections = [
  { id: 'openings', title: 'Openings' },
  { id: 'endings', title: 'Endings' },
  { id: 'cards', title: 'Cards', kind: 'study' },
].flatMap((fields) => normalizeCollection(fields) ?? [])

async function openFor(collectionIds: string[], loads = Promise.resolve()) {
  const record = sampleRecord({ id: 'game' })
  const { update } = showComponent(CollectionPickerDialog, { show: false, record, collections })
  const library = useLibraryStore()
  vi.spyOn(library, 'ensureCollectionsLoaded').mockReturnValue(loads)
  const setMembership = vi.spyOn(library, 'setMembership').mockResolvedValue()
  const reply = { code: 0, msg: '', data: { ...record, collection_ids: collectionIds } }
  vi.spyOn(gameRecordsApi, 'detail').mockResolvedValue({ status: 200, data: reply })
  await update({ show: true })
  const confirm = () => document.querySelector('form')?.dispatchEvent(new Event('submit'))
  return { confirm, setMembership }
}

test('a game stays in the collections that are not offered', async () => {
  const { confirm, setMembership } = await openFor(['openings', 'cards', 'unknown'])
  const boxes = () => [...document.querySelectorAll<HTMLInputElement>('[type=checkbox]')]
  await vi.waitFor(() => expect(boxes().map((box) => box.checked)).toEqual([true, false]))
  for (const box of boxes()) box.click()
  confirm()
  expect(setMembership.mock.lastCall?.[1].toSorted()).toEqual(['cards', 'endings', 'unknown'])
})

test('nothing is saved while it is unknown where the game stands', async () => {
  const { confirm, setMembership } = await openFor([], Promise.reject(new Error('offline')))
  await vi.waitFor(() => expect(document.querySelector('.failed')).not.toBeNull())
  confirm()
  expect(setMembership).not.toHaveBeenCalled()
})
