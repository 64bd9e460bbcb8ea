import { showFailToast, showSuccessToast, showToast } from 'vant'
import { onScopeDispose, ref } from 'vue'
import type { MoveTreeParts } from '@/core/game/storedGame'
import type { RecordContent, ServerRecordPatch } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { MOST_SAVE_MARKS } from '@/core/records/recordLimits'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { randomRef } from '@/services/randomRef'
import { requestFailureText } from '@/services/records/apiData'
import { type ServerReply, errorCodeOf } from '@/services/serverReply'
import { useAuthStore } from '@/stores/auth'
import { createSaveTimer } from '../saving/createSaveTimer'
import type { StoredCloudRecord } from './storedRecord'
import type { ManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'

const AUTOSAVE_PAUSE_MS = 3000
const AUTOSAVE_MAX_DELAY_MS = 30_000
/** After a save that found no server. */
const RETRY_MS = 15_000
/** The next game doesn't wait longer than this for the last one. */
const FLUSH_TIMEOUT_MS = 5000
const MARK_LENGTH = 24

export type CloudSaveStatus = 'idle' | 'saving' | 'saved' | 'error'

/** What a save sends, and how far the changes had come by then. */
interface BoardState {
  parts: MoveTreeParts
  content: RecordContent
  text: string
  moves: number
  changes: number
  work: number
}

export type RecordSaving = ReturnType<typeof useRecordSaving>

export interface RecordSavingOptions {
  identity: RecordIdentity
  manual: ManualSave
  /** Writes what waits for the device. Done late, it would count as a change of the next record. */
  flushLocalSave: () => void
  /** Renews the copy on the device. */
  persist: (parts?: MoveTreeParts) => void
  /** The server may have a newer state of the game. Answers whether the board builds on that now. */
  catchUp: () => Promise<boolean>
}

/**
 * Saves the record on the board: by itself some seconds after a change, or when somebody asks for it.
 * At most one save is under way, and its answer counts only while the same record is on the board.
 */
export function useRecordSaving(options: RecordSavingOptions) {
  const { identity, manual, flushLocalSave, persist, catchUp } = options
  const { currentRecordId, currentRecordMeta, identityTicket } = identity
  const auth = useAuthStore()
  const cloudSaveStatus = ref<CloudSaveStatus>('idle')
  const isDirty = ref(false)
  /** The last save was refused: only opening the record again shows what became of it. */
  const isRefused = ref(false)
  /** Nothing is left of it that could be opened. */
  const isGone = ref(false)
  let lastSaved: Pick<BoardState, 'content' | 'text'> | null = null
  let running: Promise<boolean> | null = null
  let autoSavePending = false
  /** The marks of the saves since the last answer. The server may have got any of them. */
  let unanswered: readonly string[] = []
  /** Counts all that is to be saved, and apart from the engine's scores what somebody did. */
  let changes = 0
  let work = 0
  let savedWork = 0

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

  /** Somebody changed the game. The device hears of it in a moment, and then the server. */
  function noteWork(): void {
    changes += 1
    work += 1
    isDirty.value = true
  }

  /** Whether more than the engine's scores would be lost. */
  const hasUnsavedWork = () => work !== savedWork

  function mayReach(id: string): boolean {
    return isLocalId(id) || auth.isLoggedIn
  }

  /** The device has a change of this record. */
  function markDirty(parts?: MoveTreeParts): void {
    changes += 1
    isDirty.value = true
    const id = currentRecordId.value
    if (!id || !mayReach(id)) return
    if (manual.holdsChanges(parts?.moveTree)) cancelPendingAutoSave()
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
    const sent = readBoard()
    if (!immediate && manual.holdsChanges(sent.parts.moveTree)) return false
    if (sent.text === lastSaved?.text && unanswered.length === 0 && !isRefused.value) {
      settle(sent)
      if (immediate) showToast({ message: translate('gui.cloud.upToDate'), position: 'top' })
      return true
    }

    const isSameRecord = identityTicket()
    cloudSaveStatus.value = 'saving'
    try {
      const { data: reply } = await libraryRecordsApi.update(nextPatch(id, sent))
      if (!isSameRecord()) return false
      if (reply.code !== 0 || !reply.data) {
        if (await catchUp()) return await saveCloudRecord(immediate)
        if (isSameRecord()) refuse(reply, immediate)
        return false
      }
      identity.changeInfo({ version: reply.data.version })
      unanswered = []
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
    const content = manual.getContentForSave(parts)
    const moves = manual.countMoves()
    return { parts, content, text: JSON.stringify(content), moves, changes, work }
  }

  /**
   * The answer to a save may get lost: the connection breaks, or the page goes away. Its mark then lets
   * a later one build on it. Where there are too many, one of the first or the last got through.
   */
  function nextPatch(id: string, { parts, content }: BoardState): ServerRecordPatch {
    const patch = { id, content, version: currentRecordMeta.value?.version ?? 0 }
    if (isLocalId(id)) return patch
    const after_marks = unanswered
    const save_mark = randomRef(MARK_LENGTH)
    unanswered = [...after_marks.slice(0, MOST_SAVE_MARKS - 1), save_mark]
    persist(parts)
    return { ...patch, after_marks, save_mark }
  }

  /** What changed while the save was on its way stays unsaved. */
  function settle(sent: BoardState): void {
    lastSaved = sent
    savedWork = sent.work
    isDirty.value = changes !== sent.changes
    isRefused.value = false
    cloudSaveStatus.value = isDirty.value ? 'idle' : 'saved'
    manual.setBaseline(sent.content, sent.moves)
    manual.refreshTreeChanged(isDirty.value ? undefined : sent.parts.moveTree)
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
    const board = readBoard()
    const text = content ? JSON.stringify(content) : board.text
    settle({ ...board, text, content: content ?? board.content })
    // The server may have got what was given up since.
    if (text !== board.text || unanswered.length > 0) markDirty()
  }

  /** Null when only the server knows it. */
  const getSavedContent = () => (isRefused.value ? null : (lastSaved?.content ?? null))

  /** Another game is to take their place. */
  function giveUpChanges(): void {
    cancelPendingAutoSave()
    autoSavePending = false
    savedWork = work
    isDirty.value = false
  }

  /** Nothing of the last record reaches the next one. */
  function reset(): void {
    giveUpChanges()
    lastSaved = null
    unanswered = []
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
    if (manual.holdsChanges()) cancelPendingAutoSave()
    else if (running || isDirty.value) await within(FLUSH_TIMEOUT_MS, finishSaving())
  }

  async function finishSaving(): Promise<void> {
    if ((await waitUntilIdle()) && isDirty.value) await autoSaveCloud()
  }

  function restore({ dirty, scoresOnly, saveMarks }: StoredCloudRecord): void {
    if (!dirty) return markSaved()
    unanswered = saveMarks
    changes += 1
    isDirty.value = true
    if (!scoresOnly) work += 1
    cloudSaveStatus.value = manual.manualTreeChanged.value ? 'idle' : 'error'
  }

  /** What the device keeps of it. */
  const store = () => ({
    dirty: isDirty.value,
    scoresOnly: isDirty.value && !hasUnsavedWork(),
    saveMarks: [...unanswered],
  })

  return {
    cloudSaveStatus,
    isDirty,
    isRefused,
    isGone,
    getSavedContent,
    noteWork,
    hasUnsavedWork,
    markDirty,
    autoSaveCloud,
    cancelPendingAutoSave,
    saveImmediately,
    saveNow: () => void saveImmediately(),
    flushAutoSave,
    waitForCloudSaveIdle: (ms = FLUSH_TIMEOUT_MS) => within(ms, waitUntilIdle()),
    readBoard,
    nextPatch,
    markSaved,
    giveUpChanges,
    reset,
    restore,
    store,
  }
}

function fail(message: string): void {
  showFailToast({ message, position: 'top' })
}

function tellSaved(id: string): void {
  const text = isLocalId(id) ? 'library.savedLocal' : 'gui.cloud.savedToCloud'
  showSuccessToast({ message: translate(text), position: 'top' })
}

/** Waits for the end of something, but not for ever. */
async function within(ms: number, task: Promise<unknown>): Promise<void> {
  let timeout: ReturnType<typeof setTimeout> | undefined
  const patience = new Promise((resolve) => {
    timeout = setTimeout(resolve, ms)
  })
  await Promise.race([task, patience])
  clearTimeout(timeout)
}
