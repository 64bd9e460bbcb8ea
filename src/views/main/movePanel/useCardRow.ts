import type { RecordMeta } from '@/core/records/gameRecord'
import type { GameState } from '../game/useGameState'
import type { StudyCards } from '../study/useStudyCards'

export interface CardRowOptions {
  state: GameState
  study: Pick<
    StudyCards,
    | 'cardProgress'
    | 'makeCard'
    | 'studyItemOf'
    | 'requireAccount'
    | 'saveStudyCards'
    | 'savedCardFor'
    | 'openSaved'
  >
  /** What the study card on the board asks for. */
  getOpenedCardMeta: () => RecordMeta | null
}

/** Keeps the position in which the current move was made as a card to practise. */
export function useCardRow({ state, study, getOpenedCardMeta }: CardRowOptions) {
  const { game } = state

  const movePanelSavedCard = state.ofTree(() => study.savedCardFor(game.moveTree.parent))

  async function onMovePanelSaveCard(): Promise<void> {
    const node = game.moveTree
    const position = node.parent
    const isCardItself = position && !position.parent && getOpenedCardMeta()
    if (!position || isCardItself || study.cardProgress.value) return
    const saved = study.savedCardFor(position)
    if (saved) {
      study.openSaved(saved)
      return
    }
    const items = [study.studyItemOf(position, node)]
    // Before the search, which the way through the login would break off.
    if (!study.requireAccount(items)) return
    const root = node.getRoot()
    const card = await study.makeCard(position, node)
    // Who has gone on to other moves still wants it, but the card of another game would have the wrong origin.
    if (!card || game.moveTree.getRoot() !== root) return
    await study.saveStudyCards([card], false, items)
  }

  return { movePanelSavedCard, onMovePanelSaveCard }
}
