import { type Ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useCloudLookup } from '@/engine/cloud/useCloudLookup'
import { useBoardView } from './boardArea/useBoardView'
import { type EngineLoop, useEngineLoop } from './engine/useEngineLoop'
import { useLiveInfo } from './engine/useLiveInfo'
import { fenOfRoute } from './game/boardAddress'
import { openFirstBoard } from './game/openFirstBoard'
import { useBoardReplacement } from './game/useBoardReplacement'
import { useEditBaseline } from './game/useEditBaseline'
import { useGameState } from './game/useGameState'
import { useMoves } from './game/useMoves'
import { useNavigation } from './game/useNavigation'
import { usePositionEditor } from './game/usePositionEditor'
import { useTreeEdits } from './game/useTreeEdits'
import { useLocalSave } from './saving/useLocalSave'
import { useBoardAddress } from './useBoardAddress'
import { useBoardGuard } from './useBoardGuard'
import { useSettingsBridge } from './useSettingsBridge'

export type AnalysisGame = ReturnType<typeof useAnalysisGame>

/**
 * The game on the board, joined with all that changes or follows it. Who changes it knows nothing of
 * the followers: the board, the engine and the cloud lookup watch the game.
 */
export function useAnalysisGame(viewInactive: Readonly<Ref<boolean>>) {
  const state = useGameState()
  const { game } = state
  const opened = openFirstBoard(state, fenOfRoute(useRoute()))
  const { captureEditBaseline, hasEdits } = useEditBaseline(state, opened)

  const board = useBoardView({ state, getDraft: (): string | null => editor.editDraftFen.value })
  const live = useLiveInfo({ state })
  const { saveMoveTreePtr, ...save } = useLocalSave({
    state,
    isAnimating: board.isAnimating,
    hasEdits,
    applyPendingScoreWrites: live.applyPendingScoreWrites,
  })
  const { routeWillReplaceBoard, clearUrlFen } = useBoardAddress({
    loadFenFromUrl(fen) {
      replacement.loadFenFromUrl(fen)
    },
  })
  /** The address names the position that the game began with, not what became of it. */
  const saveGameState = () => {
    save.saveGameState()
    clearUrlFen()
  }

  const { playMoveSounds } = board
  const moves = useMoves({ state, playMoveSounds, saveGameState })
  const edits = useTreeEdits({ state, saveGameState })

  const cloud = useCloudLookup({
    getGame: () => game,
    isFlipped: () => state.flipBoard.value,
    getBanMoves: () => loop.banMoves.value,
    playMove: moves.makeMoveByString,
    showRow: live.showThinkingRow,
    refreshBookPosition: () => {},
    syncEngine: () => loop.syncEngine(),
  })
  const { queryChessDb } = cloud
  watch(state.revision, queryChessDb, { immediate: true })

  const loop: EngineLoop = useEngineLoop({
    state,
    live,
    viewInactive,
    boardReady: board.resourceReady,
    makeMoveByString: moves.makeMoveByString,
    doDeleteMove(node) {
      if (node === game.moveTree) game.undoMove()
      edits.doDeleteMove(node)
    },
    tryChessDbAutoMove: cloud.tryChessDbAutoMove,
  })
  useSettingsBridge({ state, live, loop, queryChessDb })
  const navigation = useNavigation({ state, loop, playMoveSounds, saveMoveTreePtr })

  const replacement = useBoardReplacement({
    state,
    live,
    loop,
    captureEditBaseline,
    saveGameState: save.saveGameState,
    clearUrlFen,
  })
  const { applyDeserializedTree, applyEditedPosition, newGame } = replacement
  const { runReplacingBoard } = useBoardGuard({
    state,
    willReplace: routeWillReplaceBoard,
    hasEdits,
    applyDeserializedTree,
    captureEditBaseline,
    clearTheWay() {
      editor.leaveEdit()
      clearUrlFen()
    },
  })
  const { showOnBoard } = board
  const editor = usePositionEditor({
    state,
    loop,
    showOnBoard,
    runReplacingBoard,
    applyEditedPosition,
  })

  function newGameBtn(): void {
    if (editor.showEdit.value) editor.resetEditBoard()
    else void runReplacingBoard('newGame', newGame)
  }

  /** The board remembers how it is turned. */
  function setBoardFlip(view: Parameters<typeof state.setBoardView>[0]): void {
    state.setBoardView(view)
    saveMoveTreePtr()
  }

  return {
    state,
    board,
    live,
    loop,
    cloud,
    moves,
    edits,
    navigation,
    editor,
    newGameBtn,
    toggleFlip: () => setBoardFlip({ flipBoard: !state.flipBoard.value }),
    toggleFlipHorizontal: () => setBoardFlip({ flipHorizontal: !state.flipHorizontal.value }),
  }
}
