import { computed, nextTick, type Ref, ref, watch } from 'vue'
import type { GameRecord, RecordContent } from '@/core/records/gameRecord'
import { forgetSent } from '@/library/saving/sendOnce'
import { translate } from '@/locales'
import type { ManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'

export interface SaveDialogOptions {
  identity: RecordIdentity
  manual: ManualSave
  /** Another one when another game takes the board. */
  gameOnBoard: Readonly<Ref<unknown>>
  /** The record is saved and on the board. */
  onCloudSaved: (record: GameRecord) => void
}

/** The dialog that makes a record of the board, or changes what is said about one. */
export function useSaveDialog(options: SaveDialogOptions) {
  const { identity, manual, gameOnBoard, onCloudSaved } = options
  const { currentRecordId, currentRecordTitle, currentRecordMeta, draftRecordMeta } = identity
  const showSaveDialog = ref(false)
  /** The record stays as it is, and the board becomes another one. */
  const isCopying = ref(false)
  let afterSave: (() => void) | undefined
  /** Whether the board still has the game that was read from it. */
  const tickets = new WeakMap<RecordContent, () => boolean>()

  const saveDialogProps = computed(() => {
    const title = currentRecordTitle.value
    const meta = currentRecordMeta.value ?? draftRecordMeta.value
    const shared = { initialTitle: title, getContent: getContentForSaveDialog }
    if (!isCopying.value) {
      const afterLogin = 'saveRecord'
      return { ...shared, recordId: currentRecordId.value, initialMeta: meta, afterLogin }
    }
    const copyTitle = translate('gui.cloud.copyTitle', { title })
    return {
      ...shared,
      recordId: null,
      initialMeta: { ...meta, title: copyTitle, visibility: 'private' as const },
    }
  })

  watch(showSaveDialog, (isOpen) => {
    if (isOpen) return
    isCopying.value = false
    afterSave = undefined
  })

  // The browser's "back" can bring another game under the dialog, which would be saved by the name of this one.
  watch(gameOnBoard, () => {
    showSaveDialog.value = false
    forgetSent()
  })

  /** `next` runs once the game is saved; who closes the dialog doesn't want it any more. */
  function openSaveDialog(next?: () => void): void {
    afterSave = next
    showSaveDialog.value = true
  }

  function saveAsNewRecord(next?: () => void): void {
    isCopying.value = true
    openSaveDialog(next)
  }

  /** The moves of a record have ways of their own to be saved. Here only what is said about it changes. */
  function getContentForSaveDialog(): RecordContent | null {
    if (saveDialogProps.value.recordId !== null) return null
    const content = manual.getContentForSave()
    tickets.set(content, identity.identityTicket())
    return content
  }

  /** The answer may be slow, and another game that has come onto the board would be saved over this one. */
  function onSaveDialogSaved(record: GameRecord): void {
    const isSameGame = record.content && tickets.get(record.content)
    if (isSameGame ? !isSameGame() : record.id !== currentRecordId.value) return
    const next = afterSave
    onCloudSaved(record)
    if (next) void nextTick(next)
  }

  return {
    showSaveDialog,
    saveDialogProps,
    openSaveDialog,
    saveAsNewRecord,
    onSaveDialogSaved,
  }
}
