/*
 * Searches the root position of a card for its right answers and writes them into the saved card,
 * when the address carries fixCard=1. The engine has to be ready before the search, and the search
 * over before the card is saved.
 */
import { closeToast, showLoadingToast, showSuccessToast } from 'vant'
import { useRoute, useRouter } from 'vue-router'
import { addThoroughResultToCard } from '@/analysis/study/cardUpdate'
import { saveFinding } from '@/analysis/study/saveFinding'
import { readAcceptedMoves } from '@/analysis/study/studyCard'
import type { ThoroughAnalysis } from '@/analysis/thorough/useThoroughAnalysis'
import type { GameRecord } from '@/core/records/gameRecord'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { useEngineStore } from '@/engine/engineStore'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { showFailure } from '@/services/records/showFailure'

export interface CardFixOptions {
  getRoot: () => MoveTreeNode
  thoroughAnalyzeNode: ThoroughAnalysis['thoroughAnalyzeNode']
}

/** Finds out what the right answers to a card are, where its address asks for that. */
export function useCardFix({ getRoot, thoroughAnalyzeNode }: CardFixOptions) {
  const route = useRoute()
  const router = useRouter()
  const engine = useEngineStore()

  async function fixPositionCard(record: GameRecord): Promise<void> {
    if (record.kind !== 'position' || route.query.fixCard !== '1') return
    // Compared again after the search. If another game has come onto the board by then, its root
    // is another node and the result is dropped without a word.
    const root = getRoot()
    // A duration of 0 keeps the toast up until it is closed or replaced, and taps are blocked
    // meanwhile.
    showLoadingToast({ message: translate('gui.thorough.fixing'), forbidClick: true, duration: 0 })
    const failed = translate('gui.thorough.fixFailed')
    try {
      // The address may have opened the application, whose engine has yet to start.
      engine.initEngine()
      await engine.waitForEngineReady()
      const moves = await thoroughAnalyzeNode(root, { reason: 'fixCard' })
      if (getRoot() !== root) {
        closeToast()
        return
      }
      // A search without moves ends in the same catch as an engine or a save that failed.
      if (!moves) throw new Error(failed)
      const { thoroughDepth: depth, thoroughTruncated: truncated } = root
      const searched = { id: record.id, fen: root.getFen() }
      const { meta } = await saveFinding(libraryRecordsApi, searched, (card) => {
        const update = addThoroughResultToCard(card, moves, { depth, truncated })
        // The board's own save brings the tree with what was found.
        return update && { id: update.id, meta: update.meta }
      })
      // Counted from the meta that came back from the save, so the number is what the card now
      // holds.
      const count = readAcceptedMoves(meta).length
      showSuccessToast(translate('gui.thorough.fixDone', { count }))
      if (route.query.back === 'study') router.back()
    } catch (error) {
      showFailure(error, failed)
    }
  }

  return { fixPositionCard }
}
