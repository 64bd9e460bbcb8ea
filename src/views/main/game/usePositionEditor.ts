import { showFailToast } from 'vant'
import { type Ref, ref, watch } from 'vue'
import { samePosition, START_FEN } from '@/core/board/position'
import type { BoardView } from '@/core/game/storedGame'
import { translate } from '@/locales'
import { useAuthStore } from '@/stores/auth'
import { useBackLayer } from '@/ui/popups/backHandlers'
import type { EngineLoop } from '../engine/useEngineLoop'
import { clearedPosition, isPlayable, swapPositionSides } from './editedPosition'
import { keepDraft, readKeptDraft } from './keptDraft'
import type { GameState } from './useGameState'

const INVALID_TOAST_MS = 1500

export interface PositionEditorOptions {
  state: GameState
  /** The new position; null while nothing was changed. */
  editDraftFen: Ref<string | null>
  loop: Pick<EngineLoop, 'setEngineIdle'>
  /** Shows a position that isn't the game's. */
  showOnBoard: (fen: string) => void
  /** Asks first where the game on the board would be lost. */
  runReplacingBoard: (kind: 'editBoard', run: () => void) => Promise<void>
  applyEditedPosition: (fen: string) => void
  setBoardFlip: (view: BoardView) => void
}

/** Setting a position up by hand. The game stays as it is until the new position is taken over. */
export function usePositionEditor(options: PositionEditorOptions) {
  const { state, editDraftFen, loop, showOnBoard, runReplacingBoard } = options
  const { applyEditedPosition, setBoardFlip } = options
  const { game } = state
  const auth = useAuthStore()
  const showEdit = ref(false)
  /** How the board was turned before. */
  let gameView = game.boardView

  useBackLayer(() => showEdit.value, cancelEdit)

  function startEdit(): void {
    editDraftFen.value = null
    gameView = game.boardView
    showEdit.value = true
    loop.setEngineIdle()
  }

  /** Goes on with what the page that was here before hadn't finished. */
  function resumeEdit(): void {
    const draft = readKeptDraft()
    if (draft) {
      startEdit()
      gameView = draft.view
      setEditDraft(draft.fen)
    }
    const keep = (fen: string | null) => keepDraft(fen === null ? null : { fen, view: gameView })
    watch(editDraftFen, keep, { immediate: true })
    // Somebody else may have signed in, in another tab.
    watch(() => auth.user?.id, giveWay)
  }

  function toggleEdit(): void {
    if (showEdit.value) void finishEdit()
    else startEdit()
  }

  /** The board tells what became of the position. */
  function onEditBoardEvent(fen: string): void {
    editDraftFen.value = fen
  }

  function setEditDraft(fen: string): void {
    if (!showEdit.value) return
    editDraftFen.value = fen
    showOnBoard(fen)
  }

  function currentEditFen(): string {
    return editDraftFen.value ?? game.getFen()
  }

  async function finishEdit(): Promise<void> {
    const draft = currentEditFen()
    if (!isPlayable(game, draft)) {
      refuse()
    } else if (samePosition(draft, game.getFen())) {
      leaveEdit()
    } else {
      await runReplacingBoard('editBoard', () => {
        applyEditedPosition(draft)
        leaveEdit()
      })
    }
  }

  /** A game whose own position can't be played isn't worth going back to. */
  function cancelEdit(): void {
    if (isPlayable(game, game.getFen())) {
      setBoardFlip(gameView)
      leaveEdit()
      return
    }
    setEditDraft(game.getFen())
    refuse()
  }

  function refuse(): void {
    showFailToast({
      message: translate('gui.boardEdit.invalidPosition'),
      duration: INVALID_TOAST_MS,
    })
  }

  /** The board shows the game of the address, which a position that was set up here before would hide. */
  function giveWay(): void {
    if (showEdit.value && !readKeptDraft()) leaveEdit()
  }

  function leaveEdit(): void {
    showEdit.value = false
    editDraftFen.value = null
    showOnBoard(game.getFen())
  }

  return {
    showEdit,
    startEdit,
    resumeEdit,
    toggleEdit,
    onEditBoardEvent,
    finishEdit,
    cancelEdit,
    giveWay,
    leaveEdit,
    setEditDraft,
    resetEditBoard: () => setEditDraft(START_FEN),
    clearBoard: () => setEditDraft(clearedPosition(currentEditFen())),
    swapSides: () => setEditDraft(swapPositionSides(currentEditFen())),
  }
}
