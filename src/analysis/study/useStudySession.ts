/*
 * Joins the queue of cards, the practice on the board and the engine into one round. The queue
 * decides which card is shown, practice holds the answers by the card's place, and the score is
 * worked out from both. A round begins anew through beginRound, which the queue calls on each load
 * and startAgain calls after going back to the first card. Engine findings are saved to the card
 * they were computed for. keepPlace and the start share one key, so that a round left behind can
 * be taken up again.
 */
import { showFailToast } from 'vant'
import { computed, type Ref, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { hasSearchLimit } from '@/core/evaluation/analysisRun'
import { translate } from '@/locales'
import { useAuthStore } from '@/stores/auth'
import { useSettingsStore } from '@/stores/settings'
import { useAuth } from '@/stores/useAuth'
import { addEvaluationToCard, addThoroughResultToCard } from './cardUpdate'
import { isDue } from './dueTime'
import { keepRound, takeRound } from './keptRound'
import type { StudyAddress } from './studyAddress'
import { useCardPractice } from './useCardPractice'
import { useCardSaving } from './useCardSaving'
import { useStudyEngine } from './useStudyEngine'
import { useStudyQueue } from './useStudyQueue'

/** A round through study cards: the queue, the answers, the engine's help, and what the server is told. */
export function useStudySession(
  address: Readonly<StudyAddress>,
  boardRef: Readonly<Ref<{ setFen: (fen: string) => void } | null>>,
) {
  const { isLoggedIn } = useAuth()
  const { uiSettings } = useSettingsStore()
  const auth = useAuthStore()
  const router = useRouter()
  const isRoundOver = ref(false)
  const engine = useStudyEngine()
  // Taken before the queue and practice are set up, since both start from it; without a kept round
  // the queue loads its cards afresh.
  const kept = takeRound(describeVisit())
  // beginRound uses practice, which is declared below. That works because the queue calls it from
  // load, and load runs no earlier than mounting.
  const queue = useStudyQueue({ address, onNewRound: beginRound, resumed: kept?.queue })
  const { reportAnswer, saveCard, saved } = useCardSaving(queue)
  const practice = useCardPractice({
    card: queue.card,
    index: queue.index,
    boardRef,
    report: (cardId, correct) => void reportAnswer(cardId, correct),
    evaluate: engine.evaluateMove,
    canEvaluate: () => engine.ready.value && !engine.busy.value,
    isBusy: () => engine.busy.value,
    persist: (shown, evaluation) =>
      saveCard(shown, (card) => addEvaluationToCard(card, evaluation)),
    cancel: engine.cancel,
    given: kept?.answers,
  })

  /** Only first answers count. */
  const score = computed(() => {
    const given = Object.entries(practice.firstAnswers.value)
    const correct = given.filter(([, answer]) => answer.correct).length
    const answeredDue = given.filter(([place]) => {
      const card = queue.cards.value[Number(place)]
      // The server's clock says which ones are due, and this device's may be wrong.
      return card && (address.mode === 'due' || isDue(card.record))
    }).length
    // With 12 due and 5 answered, 3 of them due, 9 remain. The floor of 0 holds when more answers
    // count as due than the server reported.
    const remaining = Math.max(0, queue.totalDue.value - answeredDue)
    return { correct, wrong: given.length - correct, remaining }
  })

  watch(
    isLoggedIn,
    (isSignedIn) => {
      if (isSignedIn) engine.startEngine()
    },
    { immediate: true },
  )

  /** One entry of the browser's history, and whose cards it shows. */
  function describeVisit(): string {
    // The position tells two visits to the same address apart, and the session keeps one user's
    // round from another's.
    const { position } = router.options.history.state
    const { collectionId, mode, cardId, sort } = address
    return JSON.stringify([position, auth.session, collectionId, mode, cardId, sort])
  }

  /** For somebody who goes on to another screen and comes back. */
  function keepPlace(): void {
    const { cards, index, total, totalDue } = queue
    const { answers, firstAnswers } = practice
    keepRound(describeVisit(), {
      queue: {
        cards: cards.value,
        index: index.value,
        total: total.value,
        totalDue: totalDue.value,
      },
      answers: { answers: answers.value, firstAnswers: firstAnswers.value },
    })
  }

  function beginRound(): void {
    practice.resetPractice()
    isRoundOver.value = false
  }

  async function goNext(): Promise<void> {
    if (queue.hasNext.value) {
      await queue.goTo(queue.index.value + 1)
      return
    }
    practice.flushPendingReports()
    isRoundOver.value = true
  }

  /** All cards come again from the first one; of the due ones, those that are due now. */
  async function startAgain(): Promise<void> {
    if (address.mode !== 'all') {
      // load calls beginRound itself, through onNewRound.
      await queue.load()
    } else if (await queue.goTo(0)) {
      // Answers and score are read before beginRound clears them. With 9 remaining, putOff makes 9
      // the new total due, and the cleared answers then take nothing off it again.
      const answered = Object.keys(practice.firstAnswers.value).map(Number)
      queue.putOff(new Set(answered), score.value.remaining)
      beginRound()
    }
  }

  function requestEvaluation(): void {
    if (engine.isThere()) practice.requestEvaluation()
  }

  async function analyzeThoroughly(): Promise<void> {
    // Held across the search, because the queue may stand at another card by the time the result
    // comes.
    const shown = queue.card.value
    if (!shown || shown.broken || engine.busy.value) return
    const { thoroughDepth: depth, thoroughMovetime: movetime, thoroughNodes: nodes } = uiSettings
    if (!hasSearchLimit({ depth, movetime, nodes })) {
      showFailToast(translate('gui.autoAnalyze.requireLimit'))
      return
    }
    engine.startEngine()
    if (!engine.isThere()) return
    const result = await engine.analyzeCard(shown)
    // A null result gets a message; undefined ends quietly.
    if (result) saveCard(shown, (card) => addThoroughResultToCard(card, result.moves, result))
    else if (result === null) showFailToast(translate('gui.thorough.noResult'))
  }

  return {
    queue,
    practice,
    engine,
    isRoundOver,
    score,
    keepPlace,
    saved,
    goNext,
    startAgain,
    requestEvaluation,
    analyzeThoroughly,
  }
}
