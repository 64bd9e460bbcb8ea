import { showFailToast, showToast } from 'vant'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import type { ReviewSegment } from '@/analysis/review/moveReview'
import { knownPieceBest, listPieceMoves } from '@/analysis/review/pieceBest'
import { useEngineSearchSession } from '@/analysis/search/useEngineSearchSession'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { useEngineStore } from '@/engine/engineStore'
import { translate } from '@/locales'
import type { GameState } from '../game/useGameState'

const SEARCH_MS = 2000

export interface ReviewSegmentOptions {
  state: GameState
  /** The engine goes through the whole game, and every other search would cost it a position. */
  isGameAnalyzed: () => boolean
  /** The engine is free again. */
  syncEngine: () => void
}

/** The better move that is asked for: of all pieces, or of the one that moved, which may need a search. */
export function useReviewSegment({ state, isGameAnalyzed, syncEngine }: ReviewSegmentOptions) {
  const engine = useEngineStore()
  const session = useEngineSearchSession({ owner: 'review' })
  const reviewSegment = ref<ReviewSegment>('global')
  /** The search that runs; an answer to an older one changes nothing. */
  const current = shallowRef<symbol | null>(null)

  watch(state.currentMoveId, () => onReviewSegmentChange('global'))
  onScopeDispose(cancelReviewPieceSearch)

  function onReviewSegmentChange(segment: ReviewSegment): void {
    reviewSegment.value = segment
    const { moveTree } = state.game
    if (segment === 'global') cancelReviewPieceSearch()
    else if (!current.value && !knownPieceBest(moveTree)) void searchPieceBest(moveTree)
  }

  async function searchPieceBest(node: MoveTreeNode): Promise<void> {
    const fen = node.parent?.getFen()
    const searchMoves = listPieceMoves(node)
    if (!fen || searchMoves.length === 0) return
    if (isGameAnalyzed()) {
      showToast(translate('gui.autoAnalyze.running'))
      return
    }
    if (!engine.isEngineReady) {
      showFailToast(translate('gui.moveReview.engineNotReady'))
      return
    }
    const ticket = Symbol('piece search')
    current.value = ticket
    await session.awaitPending(session.begin())
    if (current.value !== ticket) return
    const rows = await session.run({ fen, searchMoves, movetime: SEARCH_MS })
    if (current.value !== ticket) return
    endSearch()
    const best = rows.at(0)
    if (!best) return
    node.pieceBest = { move: best.move, score: best.score }
    state.scoreRevision.value += 1
  }

  function cancelReviewPieceSearch(): void {
    if (!current.value) return
    session.cancel()
    endSearch()
  }

  function endSearch(): void {
    current.value = null
    session.end()
    syncEngine()
  }

  return {
    reviewSegment,
    reviewSearching: computed(() => current.value !== null),
    onReviewSegmentChange,
  }
}
