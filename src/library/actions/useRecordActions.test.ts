// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { useLibraryStore } from '@/stores/library'
import { confirmed } from '@/ui/popups/confirmed'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { useRecordActions } from './useRecordActions'

// With spy: true the module keeps its real exports and only wraps them, so calls can be watched or
// given another answer.
vi.mock('vant', { spy: true })
vi.mock('@/ui/popups/confirmed', { spy: true })

it('shows a game anew, instead of deleting it, that went on since it was listed', async () => {
  setActivePinia(createPinia())
  vi.mocked(confirmed).mockResolvedValue(true)
  const library = useLibraryStore()
  const findChanged = vi.spyOn(library, 'findChanged').mockResolvedValue(['game'])
  const deleteRecords = vi.spyOn(library, 'deleteRecords')
  // Answers as if the deletion had worked. A deletion would then call reload once too, so only the
  // check that this spy stayed unused tells the two outcomes apart.
  deleteRecords.mockResolvedValue({ deleted: ['game'], failed: [] })
  const reload = vi.fn()
  const { deleteRecord } = useRecordActions({ onDeleted: reload })
  await deleteRecord(sampleRecord({ id: 'game' }))
  expect(reload).toHaveBeenCalledOnce()
  expect(deleteRecords).not.toHaveBeenCalled()

  // An empty list means that nothing has changed, so the same call now gets through to the
  // deletion.
  findChanged.mockResolvedValue([])
  await deleteRecord(sampleRecord({ id: 'game' }))
  expect(deleteRecords).toHaveBeenCalledOnce()
})
