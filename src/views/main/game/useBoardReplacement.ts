import { classifyMoveTree } from '@/core/evaluation/classifyMoveTree'
import { plainToMoveTree, promotePath } from '@/core/tree/moveTreeNode'
import type { PlainMoveNode } from '@/core/types'
import { useExternalRecordStore } from '@/library/files/externalRecord'
import type { EngineLoop } from '../engine/useEngineLoop'
import type { LiveInfo } from '../engine/useLiveInfo'
import type { RecordInfo } from '../record/recordInfo'
import { loadFen } from './boardAddress'
import type { GameState } from './useGameState'

export interface BoardReplacementOptions {
  state: GameState
  live: Pick<LiveInfo, 'clearThinking'>
  loop: Pick<EngineLoop, 'clearExhaustedFens'>
  /** The present game is kept nowhere, not even where it began. */
  keepNothing: () => void
  /** The board belongs to no record any more. */
  resetCloudRecord: () => void
  /** What is known about a game that isn't saved yet. */
  setDraft: (about: Partial<RecordInfo> | null) => void
  /** The address names a position that has left the board. */
  clearUrlFen: () => void
}

/** Puts another game in the place of the one on the board. */
export function useBoardReplacement(options: BoardReplacementOptions) {
  const { state, live, loop, resetCloudRecord, setDraft, clearUrlFen } = options
  const { game } = state
  const externalRecord = useExternalRecordStore()

  function newGame(): void {
    const { flipBoard } = game.boardView
    game.newGame()
    state.setBoardView({ flipBoard })
    startRecord()
    clearUrlFen()
  }

  function applyEditedPosition(fen: string): void {
    const view = game.boardView
    game.newGame(fen)
    options.keepNothing()
    state.setBoardView(view)
    startRecord()
    clearUrlFen()
  }

  /** A game from elsewhere begins at its start, and belongs to no record. */
  function openImportedGame(imported: PlainMoveNode, about: Partial<RecordInfo> | null): void {
    game.moveTree = plainToMoveTree(imported)
    classifyMoveTree(game.moveTree)
    game.gotoStart()
    startRecord()
    setDraft(about)
    clearUrlFen()
  }

  /** Of the present address, which goes on naming it. */
  function loadFenFromUrl(fen: string): boolean {
    const isLoaded = loadFen(game, fen)
    if (isLoaded) startRecord()
    return isLoaded
  }

  /**
   * Takes a stored game; the way to its current move becomes the main line. Answers false, and leaves
   * the board alone, where the texts hold none.
   */
  function applyDeserializedTree(tree: string, ptr: string): boolean {
    if (!game.openStoredGame(tree, ptr)) return false
    promotePath(game.moveTree)
    classifyMoveTree(game.moveTree.getRoot())
    state.onMoveTreeChange()
    settleIn()
    return true
  }

  function startRecord(): void {
    settleIn()
    resetCloudRecord()
  }

  function settleIn(): void {
    externalRecord.clear()
    live.clearThinking()
    loop.clearExhaustedFens()
  }

  return {
    newGame,
    applyEditedPosition,
    openImportedGame,
    loadFenFromUrl,
    applyDeserializedTree,
  }
}
