/*
 * Builds the parts that work on one game and connects them by handing each the functions of the
 * others. Many of them need each other, so callbacks often reach parts that are created further
 * down; they are wrapped in arrow functions and may run only once those exist. The setup therefore
 * ends with what sets things going: the action left over from a login, the resumed editor and the
 * first route. Replacing the board goes mostly through the guard, which may ask the user first.
 */
import { showToast } from 'vant'
import { computed, type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useCloudLookup } from '@/engine/cloud/useCloudLookup'
import { translate } from '@/locales'
import { painted } from '@/ui/painted'
import { type EngineLoop, useEngineLoop } from './engine/useEngineLoop'
import { useLiveInfo } from './engine/useLiveInfo'
import { opensFromLibrary } from './game/boardAddress'
import { useBoardReplacement } from './game/useBoardReplacement'
import { useNavigation } from './game/useNavigation'
import { usePositionEditor } from './game/usePositionEditor'
import { useTreeEdits } from './game/useTreeEdits'
import { needsReplaceConfirm } from './guard/boardRisk'
import { useBoardGuard } from './guard/useBoardGuard'
import { type BoardImport, useBoardImport } from './importing/useBoardImport'
import { useIncomingFiles } from './importing/useIncomingFiles'
import { usePastedImages } from './importing/usePastedImages'
import { usePendingImport } from './importing/usePendingImport'
import { type CloudRecord, useCloudRecord } from './record/useCloudRecord'
import { useSignedOutGame } from './record/useSignedOutGame'
import { useRecordIdentity } from './record/useRecordIdentity'
import { useReading } from './reading/useReading'
import { useExternalWriteBack } from './saveMenu/useExternalWriteBack'
import { useGameLink } from './saveMenu/useGameLink'
import { useGameKeeper } from './saving/useGameKeeper'
import { useKeptBoard } from './saving/useKeptBoard'
import { useCardFix } from './study/useCardFix'
import { useStudyCards } from './study/useStudyCards'
import { useBoardAddress } from './useBoardAddress'
import type { FirstBoard } from './useFirstBoard'
import { type GameAnalysis, useGameAnalysis } from './useGameAnalysis'
import { usePendingAction } from './usePendingAction'
import { useScreenBook } from './useScreenBook'
import { useSettingsBridge } from './useSettingsBridge'

export type AnalysisGame = ReturnType<typeof useAnalysisGame>

/**
 * The game on the board, joined with all that changes or follows it. Who changes it knows nothing of
 * the followers: the board, the engine and the cloud lookup watch the game.
 */
export function useAnalysisGame(firstBoard: FirstBoard, viewInactive: Readonly<Ref<boolean>>) {
  const { state, opened, lastKept, board, moves } = firstBoard
  // Read at the start and used near the end, when the followers of the game exist.
  const hasGoneOn = firstBoard.hasGoneOn()
  const route = useRoute()
  const { game } = state
  const identity = useRecordIdentity(opened.owner)
  const reading = useReading({
    // The user's own record comes before one opened for reading, and a game that belongs to no
    // record gives null.
    getBoardRecordId: () =>
      identity.currentRecordId.value ?? identity.readonlyRecord.value?.id ?? null,
    getCurrentRecordTitle: () => identity.currentRecordTitle.value,
  })
  identity.setDraft(opened.draft ?? null)

  const live = useLiveInfo({ state, standing: board.standing })
  // Both functions are constants declared further down. Passing them directly would read them
  // before their initialisation and throw; the arrows put that off until they are called.
  const kept = useKeptBoard(
    () => isAtStake(),
    () => flushLocalSave(),
  )
  const record: CloudRecord = useCloudRecord({
    game,
    identity,
    lastKept,
    kept,
    restored: opened.record,
    // These arrows look the functions up at call time, since replacement, navigation and edits are
    // all created after the record.
    applyTree: (tree, ptr) => applyDeserializedTree(tree, ptr),
    applyPathQuery: (path) => navigation.applyPathQuery(path),
    flushLocalSave: () => flushLocalSave(),
    joinGame: (elsewhere, options) => edits.joinGame(elsewhere, options),
    goOnAfter: (before) => edits.goOnAfter(before),
    // Either the analysis of the whole game or a thorough search of one position counts.
    isAnalysing: () => gameAnalysis.isRunning() || gameAnalysis.thorough.thoroughSearching.value,
    reading,
    opensFromLibrary: () => opensFromLibrary(route),
    // The position editor yields to any record shown, but a card is worked on only for its owner,
    // as the result is saved into the record.
    onRecordShown(shown) {
      editor.giveWay()
      if (shown.is_owner) void fixPositionCard(shown)
    },
  })
  const { flushLocalSave } = useGameKeeper({
    state,
    identity,
    lastKept,
    keep: kept.keep,
    isAtStake: () => isAtStake(),
    record,
    isAnimating: board.isAnimating,
    applyPendingScoreWrites: live.applyPendingScoreWrites,
  })
  const study = useStudyCards({
    game,
    identity,
    flushLocalSave,
    // The reason tells this search apart from the one in useCardFix, which runs through the same
    // function.
    analyze: (position) => gameAnalysis.thorough.thoroughAnalyzeNode(position, { reason: 'card' }),
  })
  const address = useBoardAddress({
    record,
    lastKept,
    // The editor gives way only if the position was really loaded; a FEN that is refused leaves it
    // open.
    loadFenFromUrl(fen) {
      const isLoaded = replacement.loadFenFromUrl(fen)
      if (isLoaded) editor.giveWay()
      return isLoaded
    },
    reading,
  })
  const { routeWillReplaceBoard, clearUrlFen } = address

  const edits = useTreeEdits(state)

  const openingBook = useScreenBook({
    state,
    live,
    // The loop is created later, and its value is read at each call, so the currently banned moves
    // count.
    getBanMoves: () => loop.banMoves.value,
    makeMoveByString: moves.makeMoveByString,
    syncEngine: () => loop.syncEngine(),
  })
  const cloud = useCloudLookup({
    getGame: () => game,
    isFlipped: () => state.flipBoard.value,
    getBanMoves: () => loop.banMoves.value,
    playMove: moves.makeMoveByString,
    showRow: live.showThinkingRow,
    refreshBookPosition: () => openingBook.value?.refreshBookPosition(),
    syncEngine: () => loop.syncEngine(),
  })
  const { queryChessDb } = cloud
  // Runs at once for the position already on the board, then after each new revision.
  watch(state.revision, queryChessDb, { immediate: true })

  // The loop and the game analysis refer to each other. The written types spare TypeScript a
  // circular inference, and the arrows keep either from touching the other during setup.
  const loop: EngineLoop = useEngineLoop({
    state,
    live,
    viewInactive,
    boardReady: board.resourceReady,
    painted,
    makeMoveByString: moves.makeMoveByString,
    tryKnownMove() {
      // The book has the first say. Only its skip, which also stands for a book that isn't there,
      // passes the move on to the cloud; any other answer is final.
      const answer = openingBook.value?.tryBookAutoMove() ?? 'skip'
      return answer === 'skip' ? cloud.tryChessDbAutoMove() : answer
    },
    gameAnalysis: {
      isRunning: () => gameAnalysis.isRunning(),
      isEngineFree: () => gameAnalysis.isEngineFree(),
      stop: () => gameAnalysis.stop(),
    },
  })
  const gameAnalysis: GameAnalysis = useGameAnalysis({
    state,
    live,
    loop,
    viewInactive,
    isEditing: () => editor.showEdit.value,
  })
  // Used by onRecordShown above, so no record may be shown before this line has run.
  const { fixPositionCard } = useCardFix({
    getRoot: () => game.moveTree.getRoot(),
    thoroughAnalyzeNode: gameAnalysis.thorough.thoroughAnalyzeNode,
  })
  useSettingsBridge({ state, live, loop, queryChessDb })
  const navigation = useNavigation({ state, loop, playMoveSounds: board.playMoveSounds })

  const replacement = useBoardReplacement({
    state,
    live,
    loop,
    keepNothing: lastKept.keepNothing,
    resetCloudRecord: record.resetCloudRecord,
    setDraft: identity.setDraft,
    clearUrlFen,
  })
  const { applyDeserializedTree, applyEditedPosition, newGame } = replacement
  // The guard is created after the replacement it uses, though the record, the keeper and the kept
  // board already hold arrows to isAtStake or the functions of the replacement.
  const { reopenRecord, assessReplacement, isAtStake, confirmReplaceBoard, runReplacingBoard } =
    useBoardGuard({
      state,
      record,
      lastKept,
      willReplace: routeWillReplaceBoard,
      rememberAddress: address.rememberAddress,
      isReadingLocalBook: () => reading.readingCtx.value?.source === 'local',
      applyDeserializedTree,
      leaveEdit: () => editor.leaveEdit(),
    })
  useSignedOutGame({
    record,
    isEmpty: lastKept.isEmpty,
    isAtStake: state.ofTree(isAtStake),
    keepNothing: lastKept.keepNothing,
    newGame,
    flushLocalSave,
  })
  const { showOnBoard } = board
  const editor = usePositionEditor({
    state,
    editDraftFen: board.draftFen,
    loop,
    showOnBoard,
    runReplacingBoard,
    applyEditedPosition,
    setBoardFlip: state.setBoardView,
  })

  const importing: BoardImport = useBoardImport({
    reading,
    confirmReplaceBoard,
    runReplacingBoard,
    // The editor is left first, so the imported game doesn't arrive under an open position editor.
    openImportedGame(imported, about) {
      editor.leaveEdit()
      replacement.openImportedGame(imported, about)
    },
    // The address loses its FEN only when the new position is on the board; after a refusal it
    // stays as it was.
    loadFen(fen) {
      const isLoaded = replacement.loadFenFromUrl(fen)
      if (isLoaded) clearUrlFen()
      return isLoaded
    },
    startEdit: editor.startEdit,
    setEditDraft: editor.setEditDraft,
    setBoardFlip: state.setBoardView,
  })
  const { resumePendingImport } = usePendingImport(importing)
  const { openedFromFile } = useIncomingFiles({
    flushAutoSave: record.flushAutoSave,
    openFiles: importing.onImportDialogFiles,
    // Evaluated when files arrive, so it judges the game as it is then. Moves make it a draft, and
    // so do changed notes; a bare position without either does not.
    shouldAskBeforeOpen: () =>
      needsReplaceConfirm({
        riskKind: assessReplacement().kind,
        recordId: identity.currentRecordId.value,
        isDirty: record.isDirty.value,
        hasDraft: hasMoves() || lastKept.change.value === 'notes',
      }),
  })
  usePastedImages({ hasMoves, recognizeAndLoad: importing.recognizeAndLoad })

  function hasMoves(): boolean {
    // Only moves count: a position that was set up but not played from has none.
    return game.moveTree.getRoot().next.length > 0
  }

  function newGameBtn(): void {
    // Inside the editor the button resets only the edited board. Outside it the whole game would
    // go, so the guard comes first.
    if (editor.showEdit.value) editor.resetEditBoard()
    else void runReplacingBoard('newGame', newGame)
  }

  const writeBack = useExternalWriteBack({
    t: translate,
    getGame: () => game,
    getInfo: identity.getExportInfo,
    // What was written out is marked as kept.
    onSaved: (tree) => lastKept.keep(lastKept.markGame(tree)),
  })
  const { shareRecordLink } = useGameLink(game, record)
  /** The game belongs to another user than the one who has signed in. */
  const ifStillThere = (run: () => unknown) => () =>
    opened.hasChangedHands ? showToast(translate('boardGuard.changedHands')) : run()
  // Run by name after a login. Saving and sharing are refused with a toast if the game has changed
  // hands; the fork, the waiting cards and the imports run without that check.
  const isGoingOn = usePendingAction(
    {
      saveRecord: ifStillThere(record.openSaveDialog),
      shareRecord: ifStillThere(shareRecordLink),
      forkRecord: record.forkReadonlyRecord,
      saveNow: ifStillThere(record.saveNow),
      addToStudy: study.resumePendingStudy,
      importBook: resumePendingImport,
      importEntries: resumePendingImport,
    },
    record.recordLoading,
  )
  // Those who follow the game weren't there for its first moves.
  if (hasGoneOn) state.onMoveTreeChange()
  editor.resumeEdit()
  /** The user may be asked about the address, or go on with what the login interrupted. */
  const isArriving = ref(true)
  // Comes last, as opening an address can call back into nearly everything above. The flag falls
  // even when the opening fails, so the arrival can't go on forever.
  void address.openFirstRoute(opened, firstBoard.target).finally(() => (isArriving.value = false))

  return {
    state,
    record,
    study,
    reading,
    board,
    live,
    loop,
    cloud,
    gameAnalysis,
    moves,
    edits,
    navigation,
    editor,
    importing,
    writeBack,
    openingBook,
    openedFromFile,
    isArriving: computed(() => isArriving.value || isGoingOn.value),
    applyRouteChange: address.applyRouteChange,
    cancelOpening: address.cancelOpening,
    newGameBtn,
    reopenRecord,
    shareRecordLink,
    // Only the one property is passed, with the reverse of its present value.
    toggleFlip: () => state.setBoardView({ flipBoard: !state.flipBoard.value }),
    toggleFlipHorizontal: () => state.setBoardView({ flipHorizontal: !state.flipHorizontal.value }),
  }
}
