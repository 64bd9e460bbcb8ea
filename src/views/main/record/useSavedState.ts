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
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import type { ServerReply } from '@/services/serverReply'
import { useAuthStore } from '@/stores/auth'
import { useRecordChangesStore } from '@/stores/recordChanges'
import type { TreeEdits } from '../game/useTreeEdits'
import type { KeptBoard } from '../saving/useKeptBoard'
import type { LastKept } from '../saving/useLastKept'
import { type BoardGame, meetNewerState } from './meetNewerState'
import { type RecordInfo, readRecordInfo } from './recordInfo'
import type { ManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'
import type { RecordSaving } from './useRecordSaving'

export interface SavedStateOptions {
  game: Xiangqi
  identity: RecordIdentity
  manual: ManualSave
  saving: RecordSaving
  lastKept: LastKept
  keep: KeptBoard['keep']
  /** What is added to the board is still to be saved. */
  joinGame: TreeEdits['joinGame']
  goOnAfter: TreeEdits['goOnAfter']
  /** Something was tried on somebody else's game. */
  hasTries: () => boolean
  /** Somebody has asked the engine for more than its live search: that ends when another tree takes the board. */
  isAnalysing: () => boolean
  /** These answer false, and leave the board alone, when the game can't be read. */
  showOwnRecord: (record: GameRecord, isManual: boolean) => boolean
  showSavedContent: (content: RecordContent) => boolean
  enterReadonlyRecord: (record: GameRecord, token?: string) => boolean
}

/** Puts what is saved of the record in the place of what is on the board. */
export function useSavedState(options: SavedStateOptions) {
  const { game, identity, manual, saving, lastKept, showOwnRecord, showSavedContent } = options
  const { currentRecordId, currentRecordMeta, readonlyRecord, identityTicket } = identity
  const auth = useAuthStore()
  const recordChanges = useRecordChangesStore()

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
    const reply = await replyTo(libraryRecordsApi.detail(id))
    if (!isSameRecord()) return false
    // Deleted elsewhere, or lost: the board may be all that has it.
    if (reply && reply.code !== 0) saving.markUnsaved()
    const record = recordOf(reply)
    const newer = moveTreeFromContent(record?.content)
    if (!record || !newer) return false

    const isSetBack = record.version < versionBefore
    if (!isSetBack) takeInfo(record, infoBefore)
    // Own saves may have overtaken the answer.
    if (!isSetBack && record.version <= versionHere()) return false

    const live = game.moveTree.getRoot()
    if (isSetBack && !holdsTree(newer, live)) return bringBack(record, holdsTree(live, newer))
    const isAnalysing = options.isAnalysing()
    const isBusy = saving.needsSaving() || isAnalysing
    const outcome = isBusy ? meetNewerState(describeBoard(), newer) : 'show'
    if (outcome === 'conflict') return false
    // A server that was set back lacks what nobody has cleared, and who has the game analysed again wants that.
    const isWanted = isSetBack || isAnalysing || lastKept.hasNewFindings.value
    const saved = isWanted ? null : moveTreeFromContent(saving.getSavedContent())
    return outcome === 'join' ? goOnFrom(record, newer, saved) : showNewer(record, newer, saved)
  }

  const describeBoard = (): BoardGame => ({
    saved: lastKept.kept.value.tree,
    live: game.moveTree.getRoot(),
    hasWork: saving.isDirty.value,
    holdsChanges: manual.holdsChanges.value,
  })

  /** The next save replaces the newer state. `saved` tells what both devices knew before. */
  function goOnFrom(
    { content, version }: GameRecord,
    newer: MoveTreeNode,
    saved: MoveTreeNode | null,
  ): boolean {
    identity.changeInfo({ version })
    options.joinGame(newer, { withWork: !saving.isDirty.value, before: saved })
    if (content) saving.buildOn(content)
    return true
  }

  function showNewer(record: GameRecord, newer: MoveTreeNode, saved: MoveTreeNode | null): boolean {
    const before = game.moveTree.getRoot()
    const hasFindings = saving.needsSaving()
    const isTurned = isTurnedHere()
    if (!showOwnRecord(atOwnPlace(record, newer), manual.manualSave.value)) return false
    options.goOnAfter(before)
    if (hasFindings) options.joinGame(before, { before: saved })
    if (isTurned && record.content) saving.buildOn(record.content)
    return true
  }

  function isTurnedHere(): boolean {
    const { flipBoard, flipHorizontal } = game.boardView
    const saved = saving.getSavedContent()?.ptr ?? game.boardView
    return saved.flipBoard !== flipBoard || saved.flipHorizontal !== flipHorizontal
  }

  const versionHere = () => currentRecordMeta.value?.version ?? 0

  /**
   * What is said about the game has no version: only a change that was made here since it was asked for is known to be
   * newer.
   */
  function takeInfo(record: GameRecord, knownBefore: RecordInfo | null): void {
    const info = { ...readRecordInfo(record), version: versionHere() }
    const isKnown = JSON.stringify(info) === JSON.stringify(currentRecordMeta.value)
    if (isKnown || currentRecordMeta.value !== knownBefore) return
    recordChanges.publish({ ...record, ...info }, info)
  }

  /** The server was set back to an earlier day. It lacks what it had confirmed, and the board may be all that has it. */
  function bringBack({ version }: GameRecord, isGoingOn: boolean): boolean {
    saving.markUnsaved()
    if (isGoingOn) identity.changeInfo({ version })
    return isGoingOn
  }

  /** Whoever has gone on to another move here, or has turned the board, stays with that. */
  function atOwnPlace(record: GameRecord, newer: MoveTreeNode): GameRecord {
    const { content } = record
    if (!content) return record
    const opened = saving.getSavedContent()?.ptr
    const here = writeMoveTreePtr(game.moveTree, game.boardView)
    const hasMoved = JSON.stringify(opened) !== JSON.stringify(here)
    const isThere = hasMoved && newer.findNodeByFenAndMove(newer, here.fen, here.move)
    const place = isThere ? here : content.ptr
    const { flipBoard, flipHorizontal } = isTurnedHere() ? here : place
    return { ...record, content: { ...content, ptr: { ...place, flipBoard, flipHorizontal } } }
  }

  /** Shows what somebody else has made of the game that they share. */
  async function followShared(): Promise<void> {
    const shared = readonlyRecord.value
    if (!shared) return
    const isSameRecord = identityTicket()
    const { id, share_token } = shared
    const request = share_token
      ? gameRecordsApi.getShared(share_token)
      : libraryRecordsApi.detail(id)
    const record = recordOf(await replyTo(request))
    const newer = moveTreeFromContent(record?.content)
    if (!record || !newer || !isSameRecord()) return
    if (options.hasTries() || options.isAnalysing()) return
    const info = { ...readRecordInfo(record), id, share_token }
    if (JSON.stringify(info) === JSON.stringify(shared)) return
    const before = game.moveTree.getRoot()
    const isShown = options.enterReadonlyRecord(atOwnPlace(record, newer), share_token ?? undefined)
    if (!isShown) return
    options.goOnAfter(before)
    options.joinGame(before)
  }

  /** Gives up the changes of the board. Answers false when what is saved can't be read. */
  async function revertToSaved(): Promise<boolean> {
    const id = currentRecordId.value
    if (!id) return true
    const isSameRecord = identityTicket()
    await saving.waitForCloudSaveIdle()
    const content = saving.getSavedContent()
    const record = content ? null : recordOf(await replyTo(libraryRecordsApi.detail(id)))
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

  return { catchUp, followShared, takeInfo, revertToSaved, dropChanges }
}

/** Null when the server can't be asked. */
async function replyTo(
  request: Promise<{ data: ServerReply<GameRecord> }>,
): Promise<ServerReply<GameRecord> | null> {
  const answer = await request.catch(() => null)
  return answer?.data ?? null
}

const recordOf = (reply: ServerReply<GameRecord> | null) => (reply?.code === 0 ? reply.data : null)
