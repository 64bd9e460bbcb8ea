/*
 * Keeps the state behind the edit dialog of one record and runs its deletion, for a list that
 * shows the records. Editing holds on to the list's own record object and fills a separate set of
 * form values; saving writes the result back into that object. Deleting asks the user, then looks
 * for newer changes, and only then deletes. The list is told to load anew after a deletion or a
 * found change, but not after a failure.
 */
import { showFailToast, showToast } from 'vant'
import { ref, shallowRef } from 'vue'
import type { GameRecord } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { translate } from '@/locales'
import { recordTitle } from '@/services/records/recordTitle'
import { useLibraryStore } from '@/stores/library'
import { confirmed } from '@/ui/popups/confirmed'
import type { RecordInfo } from '../saving/recordForm'
import { useShareSheet } from '../sharing/useShareSheet'

export interface RecordActionOptions {
  t?: typeof translate
  /** Also where the list turned out to be an older one: it has to be loaded anew. */
  onDeleted?: () => unknown
}

/** What every list offers for one of its records: to edit, share, export and delete it. */
export function useRecordActions({ t = translate, onDeleted }: RecordActionOptions = {}) {
  const showEditDialog = ref(false)
  // Shallow, so that it holds the very object that was passed in: onRecordSaved writes into it,
  // and the list shows the result.
  const editingRecord = shallowRef<GameRecord | null>(null)
  const editingMeta = shallowRef<RecordInfo | null>(null)

  function editRecord(record: GameRecord): void {
    const { version, title, red_player, black_player, result, tags, visibility, meta } = record
    editingRecord.value = record
    // The form gets blanks for missing values, and a copy of meta, so that setting a key there
    // leaves the record as it was.
    editingMeta.value = {
      version,
      title: title || '',
      red_player: red_player || '',
      black_player: black_player || '',
      result: result || '',
      tags: tags ?? [],
      visibility: visibility || 'private',
      meta: isJsonObject(meta) ? { ...meta } : undefined,
    }
    showEditDialog.value = true
  }

  /** The list shows what was saved without loading anew. */
  function onRecordSaved(saved: GameRecord): void {
    const record = editingRecord.value
    if (record) {
      const { version, title, red_player, black_player, result, tags } = saved
      // An answer without updated_at keeps the earlier time. The other fields are overwritten even
      // where the answer leaves them undefined.
      const { visibility, share_token, meta, updated_at = record.updated_at } = saved
      const names = { title, red_player, black_player, result, tags, meta }
      Object.assign(record, names, { version, visibility, share_token, updated_at })
    }
    editingRecord.value = null
    editingMeta.value = null
  }

  async function deleteRecord(record: GameRecord): Promise<void> {
    const isAgreed = await confirmed({
      title: t('records.deleteRecordTitle'),
      message: t('records.deleteRecordConfirm', { title: recordTitle(record) }),
      confirmText: t('records.delete'),
      danger: true,
    })
    if (!isAgreed) return
    const library = useLibraryStore()
    // What looks like an empty game here may have been played on another device.
    const changed = await library.findChanged([record]).catch(() => null)
    // A failed check gives null, which passes here but stops the deletion below and ends in the
    // failure message. An empty list is truthy and lets the deletion go on.
    if (changed?.length) {
      showFailToast(t('recordsUi.actions.changedElsewhere'))
      await onDeleted?.()
      return
    }
    const deletion = changed && (await library.deleteRecords([record]).catch(() => null))
    // An answer that lists the record as failed has nothing under deleted, so it counts as a
    // failure just like a rejected call.
    if (!deletion?.deleted.length) {
      showFailToast(t('records.opFailed'))
      return
    }
    showToast(t('records.deleted'))
    await onDeleted?.()
  }

  return {
    showEditDialog,
    editingRecord,
    editingMeta,
    editRecord,
    onRecordSaved,
    ...useShareSheet(t),
    deleteRecord,
  }
}
