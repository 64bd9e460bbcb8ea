import { showToast } from 'vant'
import { onScopeDispose } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { translate } from '@/locales'
import {
  type BoardGuardProvider,
  type BoardGuardRisk,
  type BoardReplacement,
  useBoardGuardStore,
} from '@/stores/boardGuard'
import type { GameState } from './game/useGameState'

/** Fewer moves than this are quickly played again. */
const WORTH_ASKING_MOVES = 10

export interface BoardGuardOptions {
  state: GameState
  willReplace: (to: RouteLocationNormalized) => boolean
  hasEdits: () => boolean
  /** The game is a record, and nothing of it waits to be saved. */
  isSaved: () => boolean
  applyDeserializedTree: (tree: string, ptr: string) => boolean
  captureEditBaseline: (options?: { edited?: boolean }) => void
  /** Before a game comes back: whatever else stood in its place. */
  clearTheWay: () => void
}

/** Tells the guard what the board holds, and brings a replaced game back. */
export function useBoardGuard(options: BoardGuardOptions) {
  const { state, hasEdits, applyDeserializedTree, captureEditBaseline } = options
  const { game } = state
  const store = useBoardGuardStore()
  const provider: BoardGuardProvider = {
    willReplace: options.willReplace,
    assess: assessBoardRisk,
    snapshot: captureBoardSnapshot,
  }
  store.register(provider)
  onScopeDispose(() => store.unregister(provider))

  function assessBoardRisk(): BoardGuardRisk {
    const moves = game.moveTree.getRoot().countNodes() - 1
    const editing = hasEdits()
    if (options.isSaved()) return { kind: 'none' }
    return editing || moves >= WORTH_ASKING_MOVES
      ? { kind: 'unsaved', moves, editing }
      : { kind: 'none' }
  }

  function captureBoardSnapshot(): () => void {
    const tree = game.serializeMoveTree()
    const ptr = game.serializeMoveTreePtr()
    const edited = hasEdits()
    return () => {
      options.clearTheWay()
      applyDeserializedTree(tree, ptr)
      captureEditBaseline({ edited })
      showToast(translate('boardGuard.restored'))
    }
  }

  /** Runs at once where nothing would be lost; else asks, and offers the way back. */
  async function runReplacingBoard(kind: BoardReplacement, run: () => void): Promise<void> {
    const offerUndo = await store.confirmReplacement(kind)
    if (!offerUndo) return
    run()
    offerUndo()
  }

  return { runReplacingBoard }
}
