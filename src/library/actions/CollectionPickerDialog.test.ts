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
  vi.spyOn(library, 'refresh').mockReturnValue(loads)
  const setMembership = vi.spyOn(library, 'setMembership').mockResolvedValue()
  const answer = (ids: string[]) => {
    const reply = { code: 0, msg: '', data: { items: { game: ids }, move_counts: { game: 0 } } }
    vi.spyOn(gameRecordsApi, 'memberships').mockResolvedValue({ status: 200, data: reply })
  }
  answer(collectionIds)
  await update({ show: true })
  const confirm = () => document.querySelector('form')?.dispatchEvent(new Event('submit'))
  return { confirm, setMembership, fileElsewhere: answer }
}

test('a game stays in the collections that are not offered, and where another device files it', async () => {
  const { confirm, setMembership, fileElsewhere } = await openFor(['openings', 'cards', 'unknown'])
  const boxes = () => [...document.querySelectorAll<HTMLInputElement>('[type=checkbox]')]
  await vi.waitFor(() => expect(boxes().map((box) => box.checked)).toEqual([true, false]))
  for (const box of boxes()) box.click()
  fileElsewhere(['openings', 'cards', 'unknown', 'new'])
  confirm()
  await vi.waitFor(() => expect(setMembership).toHaveBeenCalled())
  const ids = setMembership.mock.lastCall?.[1].toSorted()
  expect(ids).toEqual(['cards', 'endings', 'new', 'unknown'])
})

test('nothing is saved while it is unknown where the game stands', async () => {
  const { confirm, setMembership } = await openFor([], Promise.reject(new Error('offline')))
  await vi.waitFor(() => expect(document.querySelector('.failed')).not.toBeNull())
  confirm()
  expect(setMembership).not.toHaveBeenCalled()
})
