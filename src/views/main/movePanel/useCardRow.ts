import { showFailToast, showToast } from 'vant'
import { computed, ref } from 'vue'
import { buildPositionCard } from '@/analysis/study/positionCard'
import type { RecordMeta } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import type { StudyCards } from '../study/useStudyCards'
import type { ThoroughRowOptions } from './useThoroughRow'

export interface CardRowOptions extends ThoroughRowOptions {
  study: Pick<
    StudyCards,
    'studyBusy' | 'buildStudyCtx' | 'studyItemOf' | 'saveStudyCards' | 'savedCardFor' | 'openSaved'
  >
  /** What the study card on the board asks for. */
  getOpenedCardMeta: () => RecordMeta | null
}

/** Keeps the position in which the current move was made as a card to practise. */
export function useCardRow({ state, thorough, study, getOpenedCardMeta }: CardRowOptions) {
  const { game } = state
  const isSearching = ref(false)

  const movePanelSavedCard = state.ofTree(() => study.savedCardFor(game.moveTree.parent))

  async function onMovePanelSaveCard(): Promise<void> {
    const node = game.moveTree
    const position = node.parent
    const isCardItself = position && !position.parent && getOpenedCardMeta()
    if (!position || isCardItself || isSearching.value || study.studyBusy.value) return
    const saved = study.savedCardFor(position)
    if (saved) {
      study.openSaved(saved)
      return
    }
    isSearching.value = true
    await thorough
      .thoroughAnalyzeNode(position, { reason: 'card' })
      .catch((error: unknown) => console.warn('[study] The search for a card broke off', error))
      .finally(() => (isSearching.value = false))
    // Who has gone on meanwhile no longer waits for this card.
    if (game.moveTree !== node) return
    if (!position.engineMoves?.some(({ move }) => move)) {
      showToast({ message: translate('gui.study.needAnalysis'), position: 'top' })
      return
    }
    const card = buildPositionCard(position, node, study.buildStudyCtx(position))
    if (card) await study.saveStudyCards([card], false, [study.studyItemOf(position, node)])
    else showFailToast(translate('gui.study.failed'))
  }

  /** Empty while nothing is done for a card. */
  const cardProgress = computed(() => {
    if (study.studyBusy.value) return translate('gui.movePanel.savingCard')
    return isSearching.value ? translate('gui.movePanel.analyzingCard') : ''
  })

  return {
    cardProgress,
    movePanelSavedCard,
    onMovePanelSaveCard,
  }
}
