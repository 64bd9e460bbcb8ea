/*
 * Works out which ways of saving and sharing fit the state of the board, and runs the one that is
 * picked. The state of the record and of the file gives a computed list of choices, which is
 * turned into translated menu entries. A selection is looked up in that same list and started
 * through a table of actions, some of which ask for a login first.
 */
import { type Ref, computed } from 'vue'
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { requireLogin } from '@/stores/requireLogin'
import type { ToolOption } from '../bars/boardTool'
import type { CloudRecord } from '../record/useCloudRecord'
import type { ExternalWriteBack } from './useExternalWriteBack'

export interface SaveMenuOptions {
  record: Pick<
    CloudRecord,
    | 'currentRecordId'
    | 'cloudSaveStatus'
    | 'isRefused'
    | 'isGone'
    | 'openSaveDialog'
    | 'saveAsNewRecord'
    | 'saveNow'
    | 'forkReadonlyRecord'
  > & { isDirty: Readonly<Ref<boolean>>; readonlyRecord: Readonly<Ref<object | null>> }
  writeBack: ExternalWriteBack
  reopenRecord: () => Promise<void>
  openShareSheet: () => void
}

/**
 * The keys are the choices themselves and the values their translation keys. A new entry here also
 * has to get an action, or the table below no longer type-checks.
 */
const TEXTS = {
  writeBack: 'library.writeBack',
  saveRecord: 'gui.cloud.save',
  forkRecord: 'gui.readonly.saveToMine',
  retrySave: 'gui.cloud.retrySave',
  saveNow: 'gui.cloud.saveNow',
  editRecordInfo: 'gui.cloud.editInfo',
  saveAsNew: 'gui.cloud.saveAsNew',
  reopen: 'gui.cloud.reopen',
  openShareSheet: 'gui.share.menuEntry',
} as const

type Choice = keyof typeof TEXTS

/** What the toolbar's save button offers for the game on the board. */
export function useSaveMenu(options: SaveMenuOptions) {
  const { record, writeBack, openShareSheet } = options
  const choices = computed((): Choice[] => [
    ...(writeBack.canSaveExternal.value ? (['writeBack'] as const) : []),
    ...listWaysToSave(),
    'openShareSheet',
  ])
  const sharePopoverOptions = computed((): ToolOption[] =>
    choices.value.map((value) => ({ value, text: translate(textOf(value)) })),
  )

  /** A game that has a file is saved there, and a record of it is a copy. */
  function textOf(choice: Choice): string {
    // Asks for a file of any kind, not just a writable one: a game from a readonly file also reads
    // "library.saveAsMine", though it can't be written back.
    const isCopy = choice === 'saveRecord' && writeBack.hasExternal.value
    return isCopy ? 'library.saveAsMine' : TEXTS[choice]
  }

  function listWaysToSave(): Choice[] {
    // The order of these checks decides. A readonly record comes before the id, and a refusal
    // before the error status, so a game that was refused is never offered a retry.
    if (record.readonlyRecord.value) return ['forkRecord']
    if (!record.currentRecordId.value) return ['saveRecord']
    // To try again could only fail.
    if (record.isRefused.value) {
      return record.isGone.value ? ['saveAsNew'] : ['saveAsNew', 'reopen', 'editRecordInfo']
    }
    const changeOfRecord: Choice[] = ['editRecordInfo', 'saveAsNew']
    // Comes before the check for changes: a failed save leaves the game dirty too, and would
    // otherwise show the plain saveNow.
    if (record.cloudSaveStatus.value === 'error') return ['retrySave', ...changeOfRecord]
    return record.isDirty.value ? ['saveNow', ...changeOfRecord] : changeOfRecord
  }

  const actions: Record<Choice, () => unknown> = {
    writeBack: writeBack.saveExternal,
    // The part after && runs only when the user may go on; otherwise the pending action names what
    // to return to.
    saveRecord: () => mayChangeRecord('saveRecord') && record.openSaveDialog(),
    editRecordInfo: () => mayChangeRecord('saveRecord') && record.openSaveDialog(),
    saveAsNew: () => mayChangeRecord() && record.saveAsNewRecord(),
    saveNow: () => mayChangeRecord('saveNow') && record.saveNow(),
    retrySave: () => mayChangeRecord('saveNow') && record.saveNow(),
    reopen: options.reopenRecord,
    forkRecord: record.forkReadonlyRecord,
    openShareSheet,
  }

  /** Whoever isn't signed in goes to do so, and comes back to what was chosen. */
  function mayChangeRecord(pendingAction?: string): boolean {
    // A record with a local id needs no account, so the login is not even asked for.
    return isLocalId(record.currentRecordId.value) || requireLogin({ pendingAction })
  }

  function onSharePopoverSelect({ value }: ToolOption): void {
    // Searched among the choices of this moment: an entry that has gone since the menu was opened
    // does nothing.
    const choice = choices.value.find((name) => name === value)
    if (choice) void actions[choice]()
  }

  return { sharePopoverOptions, onSharePopoverSelect }
}
