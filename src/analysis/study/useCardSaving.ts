import { showToast } from 'vant'
import { onScopeDispose } from 'vue'
import { within } from '@/core/within'
import { translate } from '@/locales'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import * as answers from './answerReports'
import type { CardUpdate } from './cardUpdate'
import { saveFinding } from './saveFinding'
import { showStudyFailure } from './showStudyFailure'
import { cardFromRecord, type ReadableCard, type StudyCard } from './studyCard'
import type { useStudyQueue } from './useStudyQueue'

type CardChange = (card: StudyCard) => CardUpdate | null
type StudyQueue = ReturnType<typeof useStudyQueue>

/** Nobody waits longer for a slow connection. */
const PATIENCE_MS = 3000

/** Tells the server about answers, and about what was found out about a card. */
export function useCardSaving(queue: Pick<StudyQueue, 'findCard' | 'replaceCard' | 'isForeign'>) {
  const auth = useAuthStore()
  const library = useLibraryStore()
  let lastSave = Promise.resolve()

  /** How many cards are due, as the library lists it, is caught up with once the screen is left. */
  let hasAnswers = false
  let isLeft = false
  /** Said once until an answer gets through: the message covers the board. */
  let isToldToWait = false
  onScopeDispose(() => {
    isLeft = true
    if (hasAnswers) void library.catchUp()
  })

  async function reportAnswer(cardId: string, correct: boolean): Promise<void> {
    // The answers of somebody who signed out meanwhile.
    if (queue.isForeign()) return
    try {
      if (!(await answers.reportAnswer(cardId, correct))) {
        if (!isToldToWait) showToast(translate('recordsUi.saveGame.savedPendingUpload'))
        isToldToWait = true
        return
      }
      isToldToWait = false
      hasAnswers = true
      if (isLeft) await library.catchUp()
    } catch (error) {
      showStudyFailure(error, 'study.reportFailed')
    }
  }

  /** The list shows the change at once, whatever becomes of it on the server. */
  function saveCard(shown: StudyCard, change: CardChange): void {
    const card = queue.findCard(shown.id) ?? shown
    const update = change(card)
    if (!update || card.broken) return
    queue.replaceCard(cardFromRecord({ ...card.record, ...update }))
    lastSave = send(card, change, lastSave)
  }

  async function send(
    card: ReadableCard,
    change: CardChange,
    before: Promise<void>,
  ): Promise<void> {
    const { session } = auth
    await before
    if (session !== auth.session) return
    await saveFinding(gameRecordsApi, card, change).catch((error: unknown) =>
      showStudyFailure(error, 'study.saveFailed'),
    )
  }

  /** For whoever shows the card next: it would build on an older one. */
  const saved = () => within(PATIENCE_MS, lastSave)

  return { reportAnswer, saveCard, saved }
}
