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

/** Which collections there are isn't to be learnt anew. */
async function openFor(collectionIds: string[] | null) {
  const record = sampleRecord({ id: 'game' })
  const { update } = showComponent(CollectionPickerDialog, { show: false, record, collections })
  const library = useLibraryStore()
  // The list given as a prop has to be enough, even when the store can't refresh.
  vi.spyOn(library, 'refresh').mockRejectedValue(new Error('offline'))
  const setMembership = vi.spyOn(library, 'setMembership').mockResolvedValue()
  // Sets what the server says of the game from now on. Null leaves the game out of the reply,
  // which is not the same as an empty list: its place is then unknown.
  const answer = (ids: string[] | null) => {
    const items: Record<string, string[]> = ids ? { game: ids } : {}
    const reply = { code: 0, msg: '', data: { items } }
    vi.spyOn(gameRecordsApi, 'memberships').mockResolvedValue({ status: 200, data: reply })
  }
  answer(collectionIds)
  await update({ show: true })
  const confirm = () => document.querySelector('form')?.dispatchEvent(new Event('submit'))
  return { confirm, setMembership, fileElsewhere: answer }
}

test('a game stays in the collections that are not offered, and where another device files it', async () => {
  // Only "openings" and "endings" get a box. The study "cards" isn't offered and "unknown" isn't
  // in the list, so the user can't have meant to change either.
  const { confirm, setMembership, fileElsewhere } = await openFor(['openings', 'cards', 'unknown'])
  const boxes = () => [...document.querySelectorAll<HTMLInputElement>('[type=checkbox]')]
  await vi.waitFor(() => expect(boxes().map((box) => box.checked)).toEqual([true, false]))
  for (const box of boxes()) box.click()
  // The server's answer changes between opening and saving. The expected result keeps "new", so
  // the dialog has to ask again on confirm and apply only the user's own changes: "openings" out,
  // "endings" in.
  fileElsewhere(['openings', 'cards', 'unknown', 'new'])
  confirm()
  await vi.waitFor(() => expect(setMembership).toHaveBeenCalled())
  const ids = setMembership.mock.lastCall?.[1].toSorted()
  expect(ids).toEqual(['cards', 'endings', 'new', 'unknown'])
})

test('nothing is saved while it is unknown where the game stands', async () => {
  const { confirm, setMembership } = await openFor(null)
  // Waits for the failure to show, so that confirm is tried after the reply and not during
  // loading.
  await vi.waitFor(() => expect(document.querySelector('.failed')).not.toBeNull())
  confirm()
  expect(setMembership).not.toHaveBeenCalled()
})
