import { showSuccessToast } from 'vant'
import { computed, watch } from 'vue'
import { useRouter } from 'vue-router'
import { type MoveTreeParts, writeMoveTreeParts } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { GameRecord, RecordContent } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { addMissing } from '@/core/tree/addMissing'
import { changeSince, holdsTree } from '@/core/tree/treeSnapshot'
import { useExternalRecordStore } from '@/library/files/externalRecord'
import { translate } from '@/locales'
import { useAuthStore } from '@/stores/auth'
import { useNetStore } from '@/stores/net'
import { recordRoute } from '@/stores/reading/readingRoutes'
import { useRecordChangesStore } from '@/stores/recordChanges'
import type { CloudState } from '../bars/boardTool'
import type { TreeEdits } from '../game/useTreeEdits'
import type { KeptBoard } from '../saving/useKeptBoard'
import { readTriedMoves } from '../saving/triedMoves'
import type { LastKept } from '../saving/useLastKept'
import { contentTexts } from './recordContent'
import { isManualSaveRecord, readRecordInfo } from './recordInfo'
import { type StoredCloudRecord, type StoredRecordInfo, writeStoredRecord } from './storedRecord'
import { useLeavingSave } from './useLeavingSave'
import { useManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'
import { type ReadingSteps, useRecordLoading } from './useRecordLoading'
import { useRecordSaving } from './useRecordSaving'
import { useRecordSharing } from './useRecordSharing'
import { useSaveDialog } from './useSaveDialog'
import { type SavedStateOptions, useSavedState } from './useSavedState'

export type CloudRecord = ReturnType<typeof useCloudRecord>

export interface CloudRecordOptions {
  game: Xiangqi
  identity: RecordIdentity
  lastKept: LastKept
  kept: KeptBoard
  /** What the device had kept of the record whose game is on the board again. */
  restored: StoredCloudRecord | null
  /** Answers false, and leaves the board alone, where the texts hold no game. */
  applyTree: (treeJson: string, ptrJson: string) => boolean
  applyPathQuery: (path: string) => void
  flushLocalSave: () => void
  joinGame: TreeEdits['joinGame']
  goOnAfter: TreeEdits['goOnAfter']
  isAnalysing: SavedStateOptions['isAnalysing']
  reading: ReadingSteps & { leaveReadingForNewBoard: () => void }
  /** The address asks for a game of the library, which is opened to be read. */
  opensFromLibrary: () => boolean
  /** The game that was asked for is on the board. */
  onRecordShown?: (record: GameRecord) => void
}

/**
 * The record on the board: which one it is, how it gets there, how its changes are saved and by which
 * way others reach it. Each of these has a module of its own; here they meet.
 */
export function useCloudRecord(options: CloudRecordOptions) {
  const { game, identity, lastKept, kept, restored, applyTree, flushLocalSave, reading } = options
  const { currentRecordId, currentRecordTitle, currentRecordMeta, readonlyRecord } = identity
  const auth = useAuthStore()
  const net = useNetStore()
  const recordChanges = useRecordChangesStore()
  const externalRecord = useExternalRecordStore()
  const router = useRouter()

  const manual = useManualSave(game, identity, lastKept)
  const saving = useRecordSaving({
    identity,
    manual,
    lastKept,
    flushLocalSave,
    persist: (parts) => void persistCloudRecord(parts),
    catchUp: () => catchUp(),
    takeInfo: (answer, knownBefore) => takeInfo(answer, knownBefore),
  })
  const { catchUp, followShared, takeInfo, revertToSaved, dropChanges } = useSavedState({
    game,
    identity,
    manual,
    saving,
    lastKept,
    keep: kept.keep,
    joinGame: options.joinGame,
    goOnAfter: options.goOnAfter,
    isAnalysing: options.isAnalysing,
    hasTries: () => hasTries.value,
    showOwnRecord,
    showSavedContent,
    enterReadonlyRecord,
  })
  const loading = useRecordLoading({
    reading,
    isOnBoard: (id) =>
      id === (currentRecordId.value ?? readonlyRecord.value?.id) && !saving.isRefused.value,
    followRecord: () => void resume(),
    flushAutoSave: saving.flushAutoSave,
    showOwnRecord,
    enterReadonlyRecord,
    applyPathQuery: options.applyPathQuery,
    onRecordShown: options.onRecordShown,
  })
  /** What is newly known of the same record leaves it the same. */
  const gameOnBoard = computed(() => currentRecordId.value ?? lastKept.root.value)
  const dialog = useSaveDialog({
    identity,
    manual,
    gameOnBoard,
    onCloudSaved,
  })
  const sharing = useRecordSharing({
    identity,
    openCopy,
    hasTries: () => hasTries.value,
    makeOwnDraft,
  })
  /** Before this page was loaded. */
  let tried = readTriedMoves()
  useLeavingSave({ identity, manual, saving, flushLocalSave, onReturn: () => void resume() })

  if (restored) restoreCloudRecordIdentity(restored)

  function restoreCloudRecordIdentity(stored: StoredCloudRecord): void {
    const { id, title, meta, owner } = stored
    identity.changeIdentity({ id, info: meta ?? readRecordInfo({ title }), owner })
    manual.manualSave.value = stored.manual
    saving.restore(stored)
  }

  /** The network, the user or the page is back: what waited is saved, and what is new elsewhere is shown. */
  async function resume(): Promise<void> {
    if (readonlyRecord.value && !hasTries.value) await followShared()
    else if (!saving.isDirty.value || manual.holdsChanges.value) await catchUp()
    if (saving.needsSaving()) await saving.autoSaveCloud()
  }

  function applyRecordContent({ content }: Pick<GameRecord, 'content'>): boolean {
    return content !== undefined && applyTree(...contentTexts(content))
  }

  /** Reads the game before it takes over the id: the next save would write over a game that it can't read. */
  function showOwnRecord(
    record: GameRecord,
    isManual = options.opensFromLibrary() || isManualSaveRecord(record),
  ): boolean {
    if (!applyRecordContent(record)) return false
    adoptRecord(record, isManual)
    saving.markSaved()
    persistCloudRecord()
    return true
  }

  function showSavedContent(content: RecordContent): boolean {
    if (!applyRecordContent({ content })) return false
    saving.markSaved()
    persistCloudRecord()
    return true
  }

  function adoptRecord(record: GameRecord, isManual: boolean): void {
    const { id } = record
    saving.reset()
    const owner = isLocalId(id) ? null : auth.user?.id
    identity.changeIdentity({ id, info: readRecordInfo(record), owner })
    manual.manualSave.value = isManual
  }

  /** Whatever is tried on somebody else's game, the own one stays on the device as it is now, unless it was given up. */
  function enterReadonlyRecord(record: GameRecord, token?: string): boolean {
    flushLocalSave()
    const isUnwanted = readonlyRecord.value !== null || lastKept.isGivenUp()
    if (!applyRecordContent(record)) return false
    if (isUnwanted) kept.dropBoard()
    else kept.leaveBoardBehind()
    saving.reset()
    const info = readRecordInfo(record)
    identity.changeIdentity({
      shared: { ...info, id: record.id, share_token: info.share_token ?? token ?? null },
    })
    manual.manualSave.value = false
    if (tried?.id === record.id) bringTriesBack(tried.content)
    tried = null
    return true
  }

  /** Unless the game has changed since: nobody is shown an older one. */
  function bringTriesBack(content: RecordContent): void {
    const shared = lastKept.kept.value
    const tree = moveTreeFromContent(content)
    if (!tree || !holdsTree(tree, game.moveTree.getRoot())) return
    if (applyRecordContent({ content })) lastKept.keep(shared)
  }

  /** The board belongs to no record any more. What is on it stays. */
  function resetCloudRecord(): void {
    loading.cancelRecordLoad()
    saving.reset()
    identity.changeIdentity({})
    manual.manualSave.value = false
    persistCloudRecord()
    reading.leaveReadingForNewBoard()
  }

  /** Somebody else's game goes on as a new one of the user, with all that was changed on it. */
  async function makeOwnDraft(): Promise<void> {
    const draft = identity.describeDraft()
    resetCloudRecord()
    identity.setDraft(draft)
    // The address named the shared game, and would bring that back.
    await router.replace('/')
  }

  /** Renews the copy on the device; answers what the game's text has to say where that has no room for it. */
  function persistCloudRecord(parts?: MoveTreeParts): StoredRecordInfo | null {
    if (readonlyRecord.value) return null
    const id = currentRecordId.value
    return writeStoredRecord(id ? describeRecord(id, parts) : null, kept.keep)
  }

  function describeRecord(id: string, parts?: MoveTreeParts): StoredCloudRecord {
    return {
      id,
      title: currentRecordTitle.value,
      meta: currentRecordMeta.value,
      content: manual.getContentForSave(parts),
      manual: manual.manualSave.value,
      ...saving.store(),
      owner: identity.ownerId.value,
    }
  }

  /** The answer has the board belong to the same record again, once its moves are back. */
  function rememberRecord(): () => void {
    const id = currentRecordId.value
    const stored = id ? describeRecord(id) : null
    const shared = readonlyRecord.value
    const draft = identity.draftRecordMeta.value
    const owner = identity.ownerId.value
    const before = lastKept.kept.value
    return () => {
      lastKept.keep(before)
      if (stored) restoreCloudRecordIdentity(stored)
      else if (shared) identity.changeIdentity({ shared })
      else identity.setDraft(draft)
      identity.ownerId.value = owner
      persistCloudRecord()
    }
  }

  /** After the save dialog, and after a game of this device has become one of the server. */
  function onCloudSaved(record: GameRecord, { inherit = false } = {}): void {
    if (record.id === currentRecordId.value) {
      // Only what is said about the game was saved. The change itself told of that, but not of what came from elsewhere.
      takeInfo(record, currentRecordMeta.value)
      return
    }
    if (externalRecord.source) {
      externalRecord.clear()
      showSuccessToast(translate('library.savedAsMine'))
    }
    const isManual = isManualSaveRecord(record) || (inherit && manual.manualSave.value)
    adoptRecord(record, isManual)
    saving.markSaved(record.content)
    persistCloudRecord()
  }

  /** What was tried on the shared game goes on in the copy, with what its owner has added meanwhile. */
  async function openCopy({ id }: GameRecord): Promise<void> {
    const { scores, tree: shared } = lastKept.kept.value
    const tries = hasTries.value ? game.moveTree.getRoot() : null
    const place = game.serializeMoveTreePtr()
    await loading.loadCloudRecord(id)
    if (currentRecordId.value !== id) return
    const copy = lastKept.kept.value
    if (tries) {
      const newer = game.moveTree.getRoot()
      if (changeSince(shared, newer) !== 'same') addMissing(tries, newer)
      const tree = JSON.stringify(writeMoveTreeParts(tries))
      if (applyTree(tree, place)) lastKept.keep({ ...copy, scores })
    }
    await router.replace(recordRoute(id))
  }

  watch(
    () => recordChanges.change,
    (change) => {
      const id = currentRecordId.value
      if (!change || !id) return
      if ('removed' in change) {
        if (change.removed.includes(id)) resetCloudRecord()
      } else if (change.id === id) {
        if ('patch' in change) adoptPatch(change.patch)
        else onCloudSaved(change.replacement, { inherit: true })
      }
    },
    { flush: 'sync' },
  )

  /**
   * The version stays: it says what the board's moves build on, and renaming a game that has changed
   * elsewhere brings the version of moves that were never here.
   */
  function adoptPatch({ version: _version, ...info }: Partial<GameRecord>): void {
    if (Object.keys(info).length === 0) return
    identity.changeInfo(info)
    persistCloudRecord()
  }

  watch(
    () => auth.user?.id,
    () => void resume(),
  )
  watch(
    () => net.online,
    (isOnline) => {
      if (isOnline) void resume()
    },
  )

  /** Something was tried on a game that is kept elsewhere. */
  const hasTries = computed(() => {
    const { change, hasNewFindings } = lastKept
    return identity.isTakenOver.value && (change.value !== 'same' || hasNewFindings.value)
  })

  const cloudIconState = computed((): CloudState => {
    const { cloudSaveStatus, isDirty, isRefused } = saving
    if (cloudSaveStatus.value === 'saving' || cloudSaveStatus.value === 'error') {
      return cloudSaveStatus.value
    }
    if (!currentRecordId.value) return hasTries.value ? 'dirty' : 'none'
    return isDirty.value || isRefused.value ? 'dirty' : 'saved'
  })

  return {
    ...identity,
    ...manual,
    ...saving,
    ...loading,
    ...dialog,
    ...sharing,
    cloudIconState,
    gameOnBoard,
    resume,
    persistCloudRecord,
    resetCloudRecord,
    rememberRecord,
    makeOwnDraft,
    revertToSaved,
    dropChanges,
    onCloudSaved,
  }
}
