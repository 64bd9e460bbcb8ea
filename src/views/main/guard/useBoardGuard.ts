import { showToast } from 'vant'
import { onScopeDispose } from 'vue'
import { type RouteLocationNormalized, useRouter } from 'vue-router'
import { isLocalId } from '@/core/records/localId'
import { useExternalRecordStore } from '@/library/files/externalRecord'
import { translate } from '@/locales'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { goLogin } from '@/services/loginPage'
import { useAuthStore } from '@/stores/auth'
import {
  type BoardGuardPrompt,
  type BoardGuardProvider,
  type BoardGuardRisk,
  type BoardReplacement,
  isAboutMoves,
  useBoardGuardStore,
} from '@/stores/boardGuard'
import { recordRoute } from '@/stores/reading/readingRoutes'
import { requireLogin } from '@/stores/requireLogin'
import { noticeWhile } from '@/ui/popups/noticeWhile'
import { isLibraryPath } from '../game/boardAddress'
import type { GameState } from '../game/useGameState'
import { onLeaveBoard } from '../onLeaveBoard'
import type { CloudRecord } from '../record/useCloudRecord'
import type { LastKept } from '../saving/useLastKept'
import { classifyBoardRisk, WORTH_ASKING_MOVES } from './boardRisk'

export interface BoardGuardOptions {
  state: GameState
  record: CloudRecord
  lastKept: LastKept
  willReplace: (to: RouteLocationNormalized) => boolean
  /** The answer brings the present address back. */
  rememberAddress: () => () => Promise<void>
  /** The game belongs to a book that is open on this device. */
  isReadingLocalBook: () => boolean
  applyDeserializedTree: (tree: string, ptr: string) => boolean
  leaveEdit: () => void
}

/** Keeps the user from losing a game when another one takes the board, or when the library is opened. */
export function useBoardGuard(options: BoardGuardOptions) {
  const { state, record, lastKept } = options
  const { game } = state
  const store = useBoardGuardStore()
  const auth = useAuthStore()
  const router = useRouter()

  const provider: BoardGuardProvider = {
    willReplace: options.willReplace,
    flush,
    assess: () => askAbout(assessReplacement()),
    snapshot: captureBoardSnapshot,
    giveUp: lastKept.giveUp,
    save: (risk, goOn) => void saveBeforeReplace(risk, goOn),
    saveHeld: saveImportedChanges,
    discardHeld,
  }
  store.register(provider)
  onScopeDispose(() => store.unregister(provider))
  onLeaveBoard(confirmLeaving)

  async function discardHeld(kind: BoardGuardPrompt['kind']): Promise<boolean> {
    const owner = record.ownerId.value
    // Who isn't signed in may be anybody, and leaves the changes to their user.
    if (owner && owner !== auth.user?.id) {
      lastKept.giveUp()
      return true
    }
    // What takes the board's place doesn't wait for the saved state.
    return kind === 'leave' || kind === 'reopen' ? record.revertToSaved() : record.dropChanges()
  }

  /** A slow server holds up whoever waits for this. */
  function flush(): Promise<void> {
    return noticeWhile(translate('gui.saveState.saving'), record.flushAutoSave())
  }

  const countMoves = () => game.moveTree.getRoot().countNodes() - 1

  function assessBoardRisk(): BoardGuardRisk {
    const moveCount = countMoves()
    const risk = classifyBoardRisk({
      recordId: record.currentRecordId.value,
      readonly: record.readonlyRecord.value !== null,
      moveCount,
      localReading: options.isReadingLocalBook(),
      importedDraft: record.isImported.value,
      manualSave: record.manualSave.value,
      treeChanged: record.holdsChanges.value,
      savedMoveCount: moveCount - lastKept.countNewMoves(),
      protectiveEdit: lastKept.change.value === 'notes',
    })
    return risk.kind === 'imported' ? { ...risk, refused: record.isRefused.value } : risk
  }

  /**
   * Another game on the board also takes what was to be saved of an own record and couldn't be, and the
   * moves that were tried out on a game that is kept elsewhere.
   */
  function assessReplacement(): BoardGuardRisk {
    const risk = assessBoardRisk()
    if (risk.kind !== 'none') return risk
    const { currentRecordId, readonlyRecord, isDirty, isRefused } = record
    if (!currentRecordId.value) {
      if (!record.isTakenOver.value) return risk
      return assessTries(readonlyRecord.value ? 'readonly' : 'unsaved')
    }
    if (!isDirty.value) return risk
    if (isRefused.value || !record.holdsChanges.value) {
      return { kind: 'imported', moves: 0, refused: isRefused.value }
    }
    return assessTries('imported')
  }

  function assessTries(kind: BoardGuardRisk['kind']): BoardGuardRisk {
    const moves = lastKept.countNewMoves()
    return { kind: moves < WORTH_ASKING_MOVES ? 'none' : kind, moves: Math.max(0, moves) }
  }

  /** Nobody is asked twice, but the game can come back: it was still on the board. */
  const askAbout = (risk: BoardGuardRisk): BoardGuardRisk =>
    lastKept.isGivenUp() ? { kind: 'none', moves: countMoves() } : risk

  /** Whether the device has to keep the game until somebody decides about it. */
  function isAtStake(): boolean {
    const isUnsaved = record.needsSaving()
    return isUnsaved || assessReplacement().kind !== 'none'
  }

  function captureBoardSnapshot(): () => void {
    const tree = game.serializeMoveTree()
    const ptr = game.serializeMoveTreePtr()
    const bringRecordBack = record.rememberRecord()
    const bringAddressBack = options.rememberAddress()
    const externalRecord = useExternalRecordStore()
    const { source } = externalRecord
    return () => {
      options.leaveEdit()
      record.resetCloudRecord()
      options.applyDeserializedTree(tree, ptr)
      bringRecordBack()
      externalRecord.attach(source)
      // Whatever address took its place, or wherever the user went since.
      void bringAddressBack()
      showToast(translate('boardGuard.restored'))
    }
  }

  /**
   * Asks where something would be lost. Null: the game stays, or `again` comes after it is saved. Else
   * the answer runs what replaces the board, and offers the way back.
   */
  async function confirmReplaceBoard(
    kind: BoardReplacement,
    again: () => void,
  ): Promise<((run: () => void) => void) | null> {
    const offerUndo = await store.confirmReplacement(kind, again)
    if (!offerUndo) return null
    return (run) => {
      run()
      offerUndo()
    }
  }

  async function runReplacingBoard(kind: BoardReplacement, run: () => void): Promise<void> {
    const replace = await confirmReplaceBoard(kind, () => void runReplacingBoard(kind, run))
    replace?.(run)
  }

  /** The board stays as it is behind the library, from which another game is likely to be opened. */
  async function confirmLeaving(to: RouteLocationNormalized): Promise<boolean> {
    if (!isLibraryPath(to.path)) {
      void record.flushAutoSave()
      return true
    }
    const isWanted = store.wayTicket()
    await flush()
    const risk = askAbout(assessBoardRisk())
    if (risk.kind === 'none' || isAboutMoves(risk) || !isWanted()) return true
    const mayLeave = await store.mayLose(
      { kind: 'leave', risk },
      () => void router.push(to.fullPath),
    )
    return mayLeave || !isWanted()
  }

  /** The user makes a record of the game. Who has to sign in first finds the question open afterwards. */
  async function saveBeforeReplace(risk: BoardGuardRisk, goOn: () => void): Promise<void> {
    await refusedAddressLeaves()
    if (!BOARD_ROUTE_NAMES.has(router.currentRoute.value.name)) await router.push('/')
    if (risk.kind === 'readonly') await record.makeOwnDraft()
    if (risk.refused) record.saveAsNewRecord(goOn)
    else if (auth.isLoggedIn) record.openSaveDialog(goOn)
    else await goLogin({ redirect: '/', pendingAction: 'saveRecord' })
  }

  /**
   * The browser shows a typed address, or one that "back" leads to, before anybody is asked. When it is
   * refused, the router goes back in history. That would stop the way to the login page, and close the
   * offer to go there.
   */
  async function refusedAddressLeaves(): Promise<void> {
    if (router.options.history.location === router.currentRoute.value.fullPath) return
    await new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
  }

  async function saveImportedChanges(): Promise<boolean> {
    if (isLocalId(record.currentRecordId.value) || auth.isLoggedIn) return record.saveImmediately()
    // The address is refused by this answer, so nothing here may wait for that.
    void refusedAddressLeaves().then(() => requireLogin({ pendingAction: 'saveNow' }))
    return false
  }

  /** Shows what became of the record elsewhere, in the place of what the board made of it. */
  async function reopenRecord(): Promise<void> {
    const id = record.currentRecordId.value
    if (!id) return
    const risk = assessReplacement()
    const openIt = () => void router.push(recordRoute(id))
    if (risk.kind === 'none') await record.revertToSaved()
    else await store.mayLose({ kind: 'reopen', risk }, openIt)
  }

  return { reopenRecord, assessReplacement, isAtStake, confirmReplaceBoard, runReplacingBoard }
}
