// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { showFailToast } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { useLibraryStore } from '@/stores/library'
import { confirmed } from '@/ui/popups/confirmed'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { useBatchRecordActions } from './useBatchRecordActions'
import { useRecordSelection } from './useRecordSelection'

// With spy the modules keep their real behaviour and their calls are recorded, so one test can
// answer the question in place of the user while the others go untouched.
vi.mock('vant', { spy: true })
vi.mock('@/ui/popups/confirmed', { spy: true })

const [a, b, c] = ['a', 'b', 'c'].map((id) => sampleRecord({ id }))

beforeEach(() => setActivePinia(createPinia()))

/**
 * loadAll stays pending until the returned answer() is called, which lets a test act while a load
 * is under way. answer() looks up the stored resolver only when it is called, so it settles the
 * newest load, and does nothing before the first one.
 */
function setUp() {
  const selection = useRecordSelection()
  const filterKey = ref('')
  let answer: (records: GameRecord[]) => void = () => {}
  const loadAll = () => new Promise<GameRecord[]>((resolve) => (answer = resolve))
  const onChanged = vi.fn()
  const batch = useBatchRecordActions({ selection, filterKey, loadAll, onChanged })
  const chosen = () => selection.selected.value.map(({ id }) => id)
  return { selection, filterKey, batch, chosen, onChanged, answer: () => answer([a, b, c]) }
}

test('a page joins what was chosen on others, and leaves it alone', () => {
  const { selection, chosen } = setUp()
  selection.enter()
  selection.toggle(a)
  selection.togglePage([b, c])
  expect([chosen(), selection.allSelected([b, c])]).toEqual([['a', 'b', 'c'], true])
  selection.togglePage([b, c])
  expect(chosen()).toEqual(['a'])
  expect(selection.allSelected([])).toBe(false)
})

test('choosing everything counts only for the selection and the filter that it was asked for', async () => {
  const { selection, filterKey, batch, chosen, answer } = setUp()
  // The filter stays 'other' after the second case, so in the later cases it no longer changes
  // during the load and can't be what empties the selection there.
  const cases = [
    { change: () => {}, left: ['a', 'b', 'c'] },
    { change: () => (filterKey.value = 'other'), left: [] },
    { change: () => batch.startSelecting(), left: [] },
    { change: () => selection.exit(), left: [] },
  ]
  for (const { change, left } of cases) {
    batch.startSelecting()
    const done = batch.selectAll()
    // selectAll runs up to its await of loadAll before it returns, so the change below falls
    // between question and answer.
    expect(batch.busyAction.value).toBe('select-all')
    change()
    answer()
    await done
    expect([chosen(), batch.busyAction.value]).toEqual([left, ''])
  }
})

test('what could not be deleted stays chosen', async () => {
  const { selection, batch, chosen, onChanged } = setUp()
  vi.mocked(confirmed).mockResolvedValue(true)
  vi.spyOn(useLibraryStore(), 'findChanged').mockResolvedValue([])
  vi.spyOn(useLibraryStore(), 'deleteRecords').mockResolvedValue({
    deleted: ['a', 'b'],
    failed: ['c'],
  })
  selection.enter()
  selection.selectMany([a, b, c])
  await batch.deleteSelected()
  // One failure keeps the selection open, so that c can be tried again, and two successes make the
  // message deletePartial rather than deleteFailed.
  expect([selection.active.value, chosen()]).toEqual([true, ['c']])
  const said = translate('recordsUi.batch.games.deletePartial', { failed: 1, deleted: 2 })
  expect(showFailToast).toHaveBeenLastCalledWith(said)
  expect(onChanged).toHaveBeenCalledOnce()
})
