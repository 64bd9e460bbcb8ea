import { showFailToast, showSuccessToast, showToast } from 'vant'
import { computed, onScopeDispose, ref } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import type { GameRecord, RecordContent, ServerRecordPatch } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { within } from '@/core/within'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { requestFailureText } from '@/services/records/apiData'
import { type ServerReply, errorCodeOf } from '@/services/serverReply'
import { useAuthStore } from '@/stores/auth'
import { createSaveTimer } from '../saving/createSaveTimer'
import type { GameMark, LastKept } from '../saving/useLastKept'
import type { RecordInfo } from './recordInfo'
import type { StoredCloudRecord } from './storedRecord'
import type { ManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'
import { readSnapshot, useUnsavedWork } from './useUnsavedWork'

const AUTOSAVE_PAUSE_MS = 3000
const AUTOSAVE_MAX_DELAY_MS = 30_000
/** After a save that found no server. */
const RETRY_MS = 15_000
/** The next game doesn't wait longer than this for the last one. */
const FLUSH_TIMEOUT_MS = 5000

export type CloudSaveStatus = 'idle' | 'saving' | 'saved' | 'error'

/** What a save sends, and the game as it was then. */
interface BoardState {
  parts: MoveTreeParts
  content: RecordContent
  mark: GameMark
}

export type RecordSaving = ReturnType<typeof useRecordSaving>

export interface RecordSavingOptions {
  identity: RecordIdentity
  manual: ManualSave
  lastKept: LastKept
  /** Writes what waits for the device. Done late, it would count as a change of the next record. */
  flushLocalSave: () => void
  /** Renews the copy on the device. */
  persist: (parts?: MoveTreeParts) => void
  /** The server may have a newer state of the game. Answers whether the board builds on that now. */
  catchUp: () => Promise<boolean>
  /** Each answer of the server tells what is said about the game by now. */
  takeInfo: (record: GameRecord, knownBefore: RecordInfo | null) => void
}

/**
 * Saves the record on the board: by itself some seconds after a change, or when somebody asks for it.
 * At most one save is under way, and its answer counts only while the same record is on the board.
 */
export function useRecordSaving(options: RecordSavingOptions) {
  const { identity, manual, lastKept, flushLocalSave, persist, catchUp, takeInfo } = options
  const { currentRecordId, currentRecordMeta, identityTicket } = identity
  const auth = useAuthStore()
  const cloudSaveStatus = ref<CloudSaveStatus>('idle')
  const unsaved = useUnsavedWork(lastKept)
  const isDirty = computed(() => currentRecordId.value !== null && unsaved.hasWork.value)
  /** The last save was refused: only opening the record again shows what became of it. */
  const isRefused = ref(false)
  /** Nothing is left of it that could be opened. */
  const isGone = ref(false)
  /** Null when only the server knows it. */
  let savedContent: RecordContent | null = null
  let running: Promise<boolean> | null = null
  let autoSavePending = false

  const write = () => void autoSaveCloud()
  const timer = createSaveTimer({
    write,
    pauseMs: AUTOSAVE_PAUSE_MS,
    maxDelayMs: AUTOSAVE_MAX_DELAY_MS,
  })
  const retry = createSaveTimer({ write, pauseMs: RETRY_MS, maxDelayMs: RETRY_MS })
  onScopeDispose(cancelPendingAutoSave)

  function cancelPendingAutoSave(): void {
    timer.cancel()
    retry.cancel()
  }

  const needsSaving = () => currentRecordId.value !== null && unsaved.hasAny.value

  function mayReach(id: string): boolean {
    return isLocalId(id) || auth.isLoggedIn
  }

  /** The device has all changes of the record. */
  function saveSoon(): void {
    const id = currentRecordId.value
    if (!id || !mayReach(id) || !needsSaving()) return
    if (manual.holdsChanges.value) cancelPendingAutoSave()
    else scheduleSave(id)
  }

  function scheduleSave(id: string): void {
    if (isLocalId(id)) void autoSaveCloud()
    else timer.schedule()
  }

  /** Answers whether the record is saved. A save that is under way is followed by another one. */
  function autoSaveCloud({ immediate = false } = {}): Promise<boolean> {
    if (running) {
      autoSavePending = true
      return running
    }
    running = saveCloudRecord(immediate).finally(() => {
      running = null
      if (!autoSavePending) return
      autoSavePending = false
      if (currentRecordId.value) scheduleSave(currentRecordId.value)
    })
    return running
  }

  async function saveCloudRecord(immediate: boolean): Promise<boolean> {
    const id = currentRecordId.value
    if (!id || !mayReach(id)) return false
    if (!immediate && manual.holdsChanges.value) return false
    if (!needsSaving() && !isRefused.value) {
      cloudSaveStatus.value = 'saved'
      if (immediate) showToast({ message: translate('gui.cloud.upToDate'), position: 'top' })
      return true
    }

    const isSameRecord = identityTicket()
    const sent = readBoard()
    const knownBefore = currentRecordMeta.value
    cloudSaveStatus.value = 'saving'
    try {
      const patch = nextPatch(id, sent)
      const { data: reply } = await libraryRecordsApi.update(patch)
      if (!isSameRecord()) return false
      if (reply.code !== 0 || !reply.data) {
        const isCaughtUp = await catchUp()
        // The return to the page may have caught up while this save was on its way.
        const isOutdated = isSameRecord() && versionHere() !== patch.version
        if (isCaughtUp || isOutdated) return await saveCloudRecord(immediate)
        if (isSameRecord()) refuse(reply, immediate)
        return false
      }
      takeInfo(reply.data, knownBefore)
      identity.changeInfo({ version: reply.data.version })
      unsaved.forgetSaves()
      settle(sent)
      persist(isDirty.value ? undefined : sent.parts)
      if (immediate) tellSaved(id)
      return true
    } catch (error) {
      if (isSameRecord()) {
        cloudSaveStatus.value = 'error'
        retry.schedule()
      }
      if (immediate) fail(requestFailureText(error, translate('gui.cloud.saveFailed')))
      return false
    }
  }

  function readBoard(): BoardState {
    const parts = manual.writeTreeParts()
    return { parts, content: manual.getContentForSave(parts), mark: lastKept.markGame() }
  }

  const versionHere = () => currentRecordMeta.value?.version ?? 0

  /** The device keeps its mark, too: the page may go away before the answer comes. */
  function nextPatch(id: string, { parts, content }: BoardState): ServerRecordPatch {
    const patch = { id, content, version: versionHere() }
    if (isLocalId(id)) return patch
    const marks = unsaved.markSave()
    persist(parts)
    return { ...patch, ...marks }
  }

  /** What changed while the save was on its way stays unsaved. */
  function settle({ content, mark }: Pick<BoardState, 'content' | 'mark'>): void {
    savedContent = content
    unsaved.settle(content, mark)
    isRefused.value = false
    cloudSaveStatus.value = isDirty.value ? 'idle' : 'saved'
  }

  function refuse(reply: ServerReply, immediate: boolean): void {
    cloudSaveStatus.value = 'error'
    isGone.value = errorCodeOf(reply) === 'missing'
    const reason = isGone.value ? translate('recordsUi.errors.uploadedDeleted') : reply.msg
    // Once unasked: who goes on playing must know that nothing is saved any more.
    if (immediate || !isRefused.value) fail(reason || translate('gui.cloud.saveFailed'))
    isRefused.value = true
  }

  /** The board shows what is saved, or has gone on from the given content. */
  function markSaved(content?: RecordContent): void {
    unsaved.giveUpSaves()
    const mark = lastKept.markGame(readSnapshot(content))
    settle({ content: content ?? manual.getContentForSave(), mark })
    saveSoon()
  }

  /** The next save replaces this content. All that the board has beyond it is unsaved, and nothing is refused. */
  function buildOn(content: RecordContent): void {
    const { kept } = lastKept
    const mark = { ...kept.value, tree: readSnapshot(content) ?? kept.value.tree }
    settle({ content, mark })
    unsaved.expectSave({ ofWork: false })
  }

  /** The server has it no more. */
  function markUnsaved(): void {
    unsaved.expectSave({ ofWork: true })
  }

  /** Null when only the server knows it. */
  const getSavedContent = () => (isRefused.value ? null : savedContent)

  /** Another game is to take their place. Where that never comes, the board shows something that is saved nowhere. */
  function giveUpChanges(): void {
    endSaving()
    lastKept.keep()
    disown()
  }

  /** Whatever the server has is newer than this. */
  function disown(): void {
    identity.changeInfo({ version: 0 })
    isRefused.value = true
    cloudSaveStatus.value = 'idle'
  }

  function endSaving(): void {
    cancelPendingAutoSave()
    autoSavePending = false
    unsaved.forgetSaves()
  }

  /** Nothing of the last record reaches the next one. */
  function reset(): void {
    endSaving()
    savedContent = null
    isRefused.value = false
    cloudSaveStatus.value = 'idle'
  }

  /** Answers whether the record is still the same: the saves of the next one aren't waited for. */
  async function waitUntilIdle(): Promise<boolean> {
    const isSameRecord = identityTicket()
    cancelPendingAutoSave()
    for (let save = running; save; save = running) {
      await save
      if (!isSameRecord()) return false
      cancelPendingAutoSave()
    }
    return true
  }

  async function saveImmediately(): Promise<boolean> {
    flushLocalSave()
    return (await waitUntilIdle()) && autoSaveCloud({ immediate: true })
  }

  /** Before another game takes the board, or the user leaves it. */
  async function flushAutoSave(): Promise<void> {
    flushLocalSave()
    if (manual.holdsChanges.value) cancelPendingAutoSave()
    else if (running || needsSaving()) await within(FLUSH_TIMEOUT_MS, finishSaving())
  }

  async function finishSaving(): Promise<void> {
    if ((await waitUntilIdle()) && needsSaving()) await autoSaveCloud()
  }

  function restore(stored: StoredCloudRecord): void {
    unsaved.restore(stored)
    if (stored.dirty) {
      cloudSaveStatus.value = manual.holdsChanges.value ? 'idle' : 'error'
      return
    }
    settle({ content: stored.content, mark: lastKept.kept.value })
    if (!isLocalId(stored.id) && !currentRecordMeta.value?.version) disown()
  }

  return {
    cloudSaveStatus,
    isDirty,
    isRefused,
    isGone,
    getSavedContent,
    needsSaving,
    saveSoon,
    autoSaveCloud,
    cancelPendingAutoSave,
    saveImmediately,
    saveNow: () => void saveImmediately(),
    flushAutoSave,
    waitForCloudSaveIdle: (ms = FLUSH_TIMEOUT_MS) => within(ms, waitUntilIdle()),
    readBoard,
    nextPatch,
    markSaved,
    buildOn,
    markUnsaved,
    giveUpChanges,
    reset,
    restore,
    store: unsaved.store,
  }
}

function fail(message: string): void {
  showFailToast({ message, position: 'top' })
}

function tellSaved(id: string): void {
  const text = isLocalId(id) ? 'library.savedLocal' : 'gui.cloud.savedToCloud'
  showSuccessToast({ message: translate(text), position: 'top' })
}
