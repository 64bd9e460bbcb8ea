/*
 * Carries out selecting all, deleting, removing from a collection and adding for the records of
 * one selection. Each of these does nothing while busyAction is set, so they can't overlap.
 * Deleting and removing ask the user first and then go through run, which shows a failure and
 * lists the records anew whatever happened. Adding only hands a copy of the choice to a picker,
 * and onAdded ends the selection afterwards.
 */
import { showFailToast, showSuccessToast } from 'vant'
import {
  type MaybeRefOrGetter,
  computed,
  getCurrentInstance,
  onBeforeUnmount,
  onDeactivated,
  ref,
  shallowRef,
  toValue,
} from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { showFailure } from '@/services/records/showFailure'
import { useLibraryStore } from '@/stores/library'
import { confirmed } from '@/ui/popups/confirmed'
import type { RecordSelection } from './useRecordSelection'

export type BatchAction = '' | 'select-all' | 'delete' | 'remove'

export interface BatchRecordOptions {
  selection: RecordSelection
  /** The collection that the list shows, if it shows one. */
  collectionId?: MaybeRefOrGetter<string | null>
  /** A text that is another one as soon as the list is filtered otherwise. */
  filterKey?: MaybeRefOrGetter<string>
  /** The list holds position cards. */
  cards?: MaybeRefOrGetter<boolean>
  /** Every record that the filter lets through. */
  loadAll: () => Promise<readonly GameRecord[]>
  /** Shows the list anew. */
  onChanged: () => unknown
}

/** What can be done with many chosen records at once. */
export function useBatchRecordActions({
  selection,
  collectionId = null,
  filterKey = '',
  cards = false,
  loadAll,
  onChanged,
}: BatchRecordOptions) {
  const library = useLibraryStore()
  const busyAction = ref<BatchAction>('')
  const busyText = ref('')
  const showAddPicker = ref(false)
  const addingRecords = shallowRef<GameRecord[]>([])
  /** What is chosen must stay as it is. */
  const isLocked = computed(() => busyAction.value === 'delete' || busyAction.value === 'remove')
  // Tells a running selectAll whether it is still the newest one.
  const loads = latestOnly()

  // The hooks need a component, and a test may call this without one. A page that is kept alive is
  // only deactivated, not unmounted, so both ways of leaving it must end the selection.
  if (getCurrentInstance()) {
    onDeactivated(selection.exit)
    onBeforeUnmount(selection.exit)
  }

  const text = (key: string, named?: Record<string, unknown>) =>
    translate(`recordsUi.batch.${key}`, named)
  const cardText = (key: string, named?: Record<string, unknown>) =>
    text(`${toValue(cards) ? 'cards' : 'games'}.${key}`, named)

  // A load that was cancelled no longer clears busyAction itself, so it is cleared here. Otherwise
  // it would stay at 'select-all' and block every other action.
  function startSelecting(): void {
    loads.cancel()
    if (busyAction.value === 'select-all') busyAction.value = ''
    selection.enter()
  }

  /** Choosing everything can be left. */
  function stopSelecting(): void {
    if (!isLocked.value) selection.exit()
  }

  async function selectAll(): Promise<void> {
    if (busyAction.value) return
    const isCurrent = loads.begin()
    const isSameSelection = selection.ticket()
    const filter = toValue(filterKey)
    // The records count only if no newer load began, the selection wasn't left or started again,
    // and the filter is the one that was read before the wait.
    const isWanted = () => isCurrent() && isSameSelection() && toValue(filterKey) === filter

    busyAction.value = 'select-all'
    try {
      const records = await loadAll()
      if (isWanted()) selection.selectMany(records)
    } catch (error) {
      if (isWanted()) showFailure(error, text('selectAllFailed'))
    } finally {
      // This asks less than isWanted: after a change of filter the records are dropped, but the
      // action is over all the same and must free the others.
      if (isCurrent()) busyAction.value = ''
    }
  }

  async function deleteSelected(): Promise<void> {
    // Taken before the question, so that the number the user agrees to and the records that are
    // deleted are the same.
    const records = selection.selected.value
    if (busyAction.value || records.length === 0) return
    const isAgreed = await confirmed({
      title: cardText('deleteTitle', { count: records.length }),
      message: cardText('deleteMessage'),
      confirmText: translate('records.delete'),
      danger: true,
    })
    if (isAgreed) await run('delete', () => deleteRecords(records))
  }

  async function deleteRecords(records: readonly GameRecord[]): Promise<void> {
    const showProgress = (done: number, total: number) => {
      busyText.value = text('deleteProgress', { done, total })
    }
    showProgress(0, records.length)
    // Whoever chose a game from an older list doesn't know that it was kept elsewhere, or went on.
    const changed = await library.findChanged(records)
    // One changed record stops the whole deletion. Of five chosen with one changed, nothing is
    // deleted and four stay chosen, so the user can look again and repeat it.
    if (changed.length > 0) {
      selection.deselect(changed)
      showFailToast(cardText('changedElsewhere', { count: changed.length }))
      return
    }
    const { deleted, failed } = await library.deleteRecords(records, showProgress)
    // Only what is gone leaves the selection. With two deleted and one failed, the failed one
    // stays chosen and deletePartial is said; with none deleted it is deleteFailed.
    selection.deselect(deleted)
    if (failed.length > 0) {
      const key = deleted.length > 0 ? 'deletePartial' : 'deleteFailed'
      showFailToast(cardText(key, { failed: failed.length, deleted: deleted.length }))
      return
    }
    selection.exit()
    showSuccessToast(cardText('deleted', { count: deleted.length }))
  }

  // The selection ends only after the store has removed the records. If that throws, run shows the
  // failure and they all stay chosen.
  async function removeSelected(): Promise<void> {
    const records = selection.selected.value
    const collection = toValue(collectionId)
    if (busyAction.value || records.length === 0 || !collection) return
    const count = records.length
    const isAgreed = await confirmed({
      title: text('removeTitle', { count }),
      message: text('removeMessage'),
      confirmText: translate('records.removeFromCollection'),
    })
    if (!isAgreed) return
    await run('remove', async () => {
      await library.removeFromCollection(collection, records)
      selection.exit()
      showSuccessToast(text('removed', { count }))
    })
  }

  // The action is freed before the list is refreshed, so a slow list locks nothing. The refresh
  // also follows a failure or an early return of the work, since the list may be out of date then
  // too.
  async function run(action: 'delete' | 'remove', work: () => Promise<void>): Promise<void> {
    busyAction.value = action
    try {
      await work()
    } catch (error) {
      showFailure(error, text(`${action}Failed`))
    } finally {
      busyAction.value = ''
      busyText.value = ''
      await refresh()
    }
  }

  function addSelected(): void {
    if (busyAction.value || selection.selected.value.length === 0) return
    // A copy, so the picker keeps its records when the selection changes.
    addingRecords.value = [...selection.selected.value]
    showAddPicker.value = true
  }

  async function onAdded(): Promise<void> {
    selection.exit()
    await refresh()
  }

  /** The list words its own failures. */
  async function refresh(): Promise<void> {
    try {
      await onChanged()
    } catch {
      // What was done is done.
    }
  }

  return {
    busyAction,
    busyText,
    isLocked,
    showAddPicker,
    addingRecords,
    startSelecting,
    stopSelecting,
    selectAll,
    deleteSelected,
    removeSelected,
    addSelected,
    onAdded,
  }
}
