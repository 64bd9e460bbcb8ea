import { showFailToast } from 'vant'
import { writeMoveTreePtr } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { GameRecord, RecordContent } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { holdsTree } from '@/core/tree/treeSnapshot'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { OPEN_RECORD_KEY } from '@/services/boardTexts'
import type { ServerReply } from '@/services/serverReply'
import { useAuthStore } from '@/stores/auth'
import type { KeptBoard } from '../saving/useKeptBoard'
import { type RecordInfo, readRecordInfo } from './recordInfo'
import type { ManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'
import type { RecordSaving } from './useRecordSaving'

export interface SavedStateOptions {
  game: Xiangqi
  identity: RecordIdentity
  manual: ManualSave
  saving: RecordSaving
  keep: KeptBoard['keep']
  /** What is said about the game, apart from its moves. */
  adoptInfo: (info: RecordInfo) => void
  /** These two answer false, and leave the board alone, when the game can't be read. */
  showOwnRecord: (record: GameRecord, isManual: boolean) => boolean
  showSavedContent: (content: RecordContent) => boolean
}

/** Puts what is saved of the record in the place of what is on the board. */
export function useSavedState(options: SavedStateOptions) {
  const { game, identity, manual, saving, showOwnRecord, showSavedContent } = options
  const { currentRecordId, currentRecordMeta, identityTicket } = identity
  const auth = useAuthStore()

  /**
   * Takes over what became of the record at another device, unless work of this board would be lost.
   * Answers whether the board builds on the newest state now.
   */
  async function catchUp(): Promise<boolean> {
    const id = currentRecordId.value
    if (!id || isLocalId(id) || !auth.isLoggedIn) return false
    const isSameRecord = identityTicket()
    const versionBefore = versionHere()
    const infoBefore = currentRecordMeta.value
    const reply = await askForRecord(id)
    if (!isSameRecord()) return false
    // Deleted elsewhere, or lost: the board may be all that has it.
    if (reply && reply.code !== 0) saving.markUnsaved()
    const record = recordOf(reply)
    const newer = moveTreeFromContent(record?.content)
    if (!record || !newer) return false

    const isSetBack = record.version < versionBefore
    // What is said about it has no version: only a change that was made here meanwhile is known to be newer.
    if (!isSetBack && currentRecordMeta.value === infoBefore) takeInfo(record)
    // Own saves may have overtaken the answer.
    if (!isSetBack && record.version <= versionHere()) return false

    const live = game.moveTree.getRoot()
    const hasAll = holdsTree(newer, live)
    if (isSetBack && !hasAll) return bringBack(record, holdsTree(live, newer))
    // Both devices analyse the same moves, or the other one only turned its board. This one needn't change for that.
    const isAlike =
      (hasAll && holdsTree(live, newer)) || isSameTree(record.content, saving.getSavedContent())
    if (saving.needsSaving() && isAlike) {
      identity.changeInfo({ version: record.version })
      return true
    }
    if (manual.holdsChanges.value || (saving.isDirty.value && !hasAll)) return false
    return showOwnRecord(atOwnPlace(record, newer), manual.manualSave.value)
  }

  const versionHere = () => currentRecordMeta.value?.version ?? 0

  function takeInfo(record: GameRecord): void {
    const info = { ...readRecordInfo(record), version: versionHere() }
    if (JSON.stringify(info) !== JSON.stringify(currentRecordMeta.value)) options.adoptInfo(info)
  }

  /** The server was set back to an earlier day. It lacks what it had confirmed, and the board may be all that has it. */
  function bringBack({ version }: GameRecord, isGoingOn: boolean): boolean {
    saving.markUnsaved()
    if (isGoingOn) identity.changeInfo({ version })
    return isGoingOn
  }

  /** Whoever has gone on to another move here, or has turned the board, stays with that. */
  function atOwnPlace(record: GameRecord, newer: MoveTreeNode): GameRecord {
    const opened = saving.getSavedContent()?.ptr
    const ptr = writeMoveTreePtr(game.moveTree, game.boardView)
    const hasMoved = opened && JSON.stringify(opened) !== JSON.stringify(ptr)
    const isThere = hasMoved && newer.findNodeByFenAndMove(newer, ptr.fen, ptr.move)
    return isThere && record.content ? { ...record, content: { ...record.content, ptr } } : record
  }

  /** Gives up the changes of the board. Answers false when what is saved can't be read. */
  async function revertToSaved(): Promise<boolean> {
    const id = currentRecordId.value
    if (!id) return true
    const isSameRecord = identityTicket()
    await saving.waitForCloudSaveIdle()
    const content = saving.getSavedContent()
    const record = content ? null : recordOf(await askForRecord(id))
    if (!isSameRecord()) return false
    const isShown = content
      ? showSavedContent(content)
      : record !== null && showOwnRecord(record, manual.manualSave.value)
    if (!isShown) showFailToast(translate('gui.record.loadFailed'))
    return isShown
  }

  /** Gives them up for another game, which takes the board at once. That needs no server. */
  async function dropChanges(): Promise<boolean> {
    if (saving.getSavedContent()) return revertToSaved()
    saving.giveUpChanges()
    // The next visit would ask about them again.
    options.keep({ [OPEN_RECORD_KEY]: null })
    return true
  }

  return { catchUp, revertToSaved, dropChanges }
}

/** Null when the server can't be asked. */
async function askForRecord(id: string): Promise<ServerReply<GameRecord> | null> {
  const reply = await libraryRecordsApi.detail(id).catch(() => null)
  return reply?.data ?? null
}

/** Moves, notes and analysis are the same, however the board shows them. */
const isSameTree = (one: RecordContent | undefined, other: RecordContent | null) =>
  JSON.stringify({ ...one, ptr: null }) === JSON.stringify({ ...other, ptr: null })

const recordOf = (reply: ServerReply<GameRecord> | null) => (reply?.code === 0 ? reply.data : null)
