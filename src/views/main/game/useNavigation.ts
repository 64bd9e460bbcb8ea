import { showToast } from 'vant'
import type { BoardSound } from '@/board/sounds/boardSound'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import type { EngineLoop } from '../engine/useEngineLoop'
import { navigationSoundKinds } from './moveSounds'
import { findNodeByPath } from './pathQuery'
import { branchAfter, branchBefore } from './stepTargets'
import type { GameState } from './useGameState'

export type GotoTarget = 'root' | 'start' | 'prev' | 'next' | 'end'

export interface NavigationOptions {
  state: GameState
  /** Missing while there is no more than a board. */
  loop?: Pick<EngineLoop, 'engineAnalyze' | 'enginePlayRed' | 'enginePlayBlack' | 'onToolBtnClick'>
  playMoveSounds: (kinds: BoardSound[]) => void
}

/** Steps and jumps through the game. */
export function useNavigation({ state, loop, playMoveSounds }: NavigationOptions) {
  const { game } = state

  const steps: Record<GotoTarget, () => void> = {
    root: () => game.gotoStart(),
    start() {
      const entry = branchBefore(state.movePairList.value, currentIndex())
      if (entry) game.gotoHistory(entry)
      else game.gotoStart()
    },
    prev() {
      if (isAfterEngineReply()) game.undoMove()
      game.undoMove()
    },
    next: () => void game.redoMove(),
    end() {
      const entry = branchAfter(state.movePairList.value, currentIndex())
      if (entry) game.gotoHistory(entry)
      else game.restoreHistory()
    },
  }

  /** A step ahead from the end of the line has the engine move, but not under a key that is held down. */
  function gotoMove(target: GotoTarget, isHeld = false): void {
    const isAtEnd = target === 'next' && game.moveTree.next.length === 0
    if (!isAtEnd) navigate(steps[target])
    else if (!isHeld) loop?.onToolBtnClick('goInstant')
  }

  function jumpToMove(node: MoveTreeNode): void {
    navigate(() => game.gotoNode(node))
  }

  function onScoreGraphSelect(moveId: string): void {
    navigate(() => game.gotoHistoryByMoveId(moveId))
  }

  /** Shows the position that an address names by its moves, also when the game has changed since. */
  function applyPathQuery(path: string): void {
    const moves = path.split(/\s+/).filter(Boolean)
    if (moves.length === 0) return
    const node = findNodeByPath(game.moveTree.getRoot(), moves)
    if (!node) showToast(translate('gui.study.pathNotFound'))
    game.gotoNode(node ?? game.moveTree.getRoot())
  }

  function navigate(step: () => void): void {
    const before = game.moveTree
    step()
    playMoveSounds(navigationSoundKinds(before, game.moveTree))
  }

  function currentIndex(): number {
    return state.movePairList.value.findIndex(({ moveId }) => moveId === state.currentMoveId.value)
  }

  /** Against the engine a step back takes back its reply and the user's own move. */
  function isAfterEngineReply(): boolean {
    if (!loop) return false
    const { engineAnalyze, enginePlayRed, enginePlayBlack } = loop
    if (engineAnalyze.value || enginePlayRed.value === enginePlayBlack.value) return false
    const engineSide = enginePlayRed.value ? 'w' : 'b'
    const { side, parent } = game.moveTree
    return side === engineSide && game.turn !== engineSide && Boolean(parent?.parent)
  }

  return { gotoMove, jumpToMove, onScoreGraphSelect, applyPathQuery }
}
