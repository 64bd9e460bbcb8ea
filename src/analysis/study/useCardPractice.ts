import { computed, nextTick, onScopeDispose, type Ref, ref, watch } from 'vue'
import { isRefused } from '@/board/rules/moveRefusal'
import { moveCordToUciMove, uciMoveToMoveCord } from '@/core/board/moves'
import { latestOnly } from '@/core/latestOnly'
import { isFiniteNumber } from '@/core/numbers'
import type { Point } from '@/core/types'
import type { CardEvaluation } from './cardUpdate'
import {
  assessCardMove,
  buildAnswerRows,
  fenAfterMove,
  isAcceptableWin,
  knownWin,
} from './gradeAnswer'
import type { MoveWins, ReadableCard, StudyCard } from './studyCard'

/** What the user did on a card of the queue. */
export interface CardAnswer {
  correct: boolean
  /** Null when the answer was shown instead. */
  playedUci: string | null
  revealed: boolean
  /** The engine has yet to judge the move. */
  pending: boolean
  /** The verdict won't change any more. */
  finalized: boolean
}

/** By the places of their cards in the queue. */
export interface CardAnswers {
  answers: Record<number, CardAnswer>
  /** Only these count. A later verdict reaches them too: they are the same records. */
  firstAnswers: Record<number, CardAnswer>
}

export interface CardPracticeOptions {
  card: Readonly<Ref<StudyCard | null>>
  /** The card's place in the queue. */
  index: Readonly<Ref<number>>
  boardRef: Readonly<Ref<{ setFen: (fen: string) => void } | null>>
  /** Told once about every card, by its first answer. */
  report: (cardId: string, correct: boolean) => void
  evaluate: (card: ReadableCard, move: string) => Promise<CardEvaluation | null>
  canEvaluate: () => boolean
  isBusy: () => boolean
  /** Keeps what was found out with the card; from then on it accepts a move that is good enough. */
  persist: (card: ReadableCard, evaluation: CardEvaluation) => void
  /** Ends the engine's work on the card. */
  cancel: () => void
  /** Given before, in a round that goes on. */
  given?: CardAnswers
}

export type CardPractice = ReturnType<typeof useCardPractice>

/** The answers to the cards of a queue, and what the board shows of them. */
export function useCardPractice(options: CardPracticeOptions) {
  const { card, index, boardRef } = options
  const answers = ref(options.given?.answers ?? {})
  const firstAnswers = ref(options.given?.firstAnswers ?? {})
  /** A move looked at instead of the answer; the empty one shows the card's position. */
  const preview = ref<string | null>(null)
  /** Learned during this visit, by card. */
  const extraWins = ref<Record<string, MoveWins>>({})
  /** First answers whose verdict is missing: the cards by their places. */
  const unreported = new Map<number, string>()
  const evaluations = latestOnly()

  const readableCard = computed(() => (card.value?.broken === false ? card.value : null))
  const cardWins = computed(() => extraWins.value[card.value?.id ?? ''])
  const answer = computed<CardAnswer | null>(() => answers.value[index.value] ?? null)
  /** The card was answered before, so that this try doesn't count. */
  const isRetry = computed(() => {
    const first = firstAnswers.value[index.value]
    return first !== undefined && first !== answer.value
  })
  const displayMove = computed(() => {
    if (!answer.value) return null
    return preview.value ?? answer.value.playedUci ?? readableCard.value?.bestMove ?? null
  })
  const lastMove = computed(() => (displayMove.value ? uciMoveToMoveCord(displayMove.value) : null))
  const displayAssessment = computed(() =>
    readableCard.value && displayMove.value
      ? assessCardMove(readableCard.value, displayMove.value, cardWins.value)
      : null,
  )
  const answerRows = computed(() =>
    buildAnswerRows(card.value, {
      playedUci: answer.value?.playedUci,
      extraWins: cardWins.value,
    }),
  )

  watch([card, displayMove, boardRef], syncBoard)
  // At once: nothing may be answered on the new card before the old one is done with.
  watch(
    index,
    () => {
      preview.value = null
      flushPendingReports()
    },
    { flush: 'sync' },
  )
  onScopeDispose(flushPendingReports)

  async function syncBoard(): Promise<void> {
    // The board turns with the card.
    await nextTick()
    if (readableCard.value) {
      boardRef.value?.setFen(fenAfterMove(readableCard.value, displayMove.value))
    }
  }

  function onMakeMove(from: Point, to: Point): void {
    const shown = answerableCard()
    if (shown && !isRefused(shown.fen, [from, to])) give(shown, moveCordToUciMove([from, to]))
  }

  function revealAnswer(): void {
    const shown = answerableCard()
    if (shown) give(shown, null)
  }

  function answerableCard(): ReadableCard | null {
    const shown = readableCard.value
    return shown && shown.acceptMoves.length > 0 && !answer.value ? shown : null
  }

  function give(shown: ReadableCard, playedUci: string | null): void {
    const at = index.value
    const correct = playedUci !== null && shown.acceptMoves.includes(playedUci)
    const pending =
      !correct && playedUci !== null && knownWin(shown, playedUci, cardWins.value) === null
    const revealed = playedUci === null
    answers.value[at] = { correct, playedUci, revealed, pending, finalized: !pending }
    preview.value = null

    if (!(at in firstAnswers.value)) {
      firstAnswers.value[at] = answers.value[at]
      if (pending) unreported.set(at, shown.id)
      else options.report(shown.id, correct)
    }
    if (pending && options.canEvaluate()) void evaluateAnswer()
  }

  /** For a move that waits because the engine wasn't there. */
  function requestEvaluation(): void {
    if (answer.value && !answer.value.finalized) void evaluateAnswer()
  }

  async function evaluateAnswer(): Promise<void> {
    const at = index.value
    const judged = answers.value[at]
    const shown = readableCard.value
    if (!judged?.playedUci || !shown || options.isBusy()) return
    const isWanted = evaluations.ticket()
    const evaluation = await options.evaluate(shown, judged.playedUci).catch(() => null)
    if (!isWanted() || answers.value[at] !== judged) return
    // The engine went away. Its silence is no verdict.
    if (!evaluation && !options.canEvaluate()) return

    const win = evaluation?.winPercent
    const accepted = isFiniteNumber(win) && isAcceptableWin(shown, win) === true
    Object.assign(judged, { pending: false, finalized: true, correct: accepted })
    if (evaluation && isFiniteNumber(win)) {
      addAssessment(shown.id, judged.playedUci, win)
      options.persist(shown, { ...evaluation, accepted })
    }
    if (unreported.delete(at)) options.report(shown.id, accepted)
  }

  function addAssessment(cardId: string, move: string, win: number): void {
    extraWins.value[cardId] = { ...extraWins.value[cardId], [move]: win }
  }

  /** A user who goes on before the verdict has not found the answer. */
  function flushPendingReports(): void {
    evaluations.cancel()
    options.cancel()
    for (const given of Object.values(answers.value)) {
      Object.assign(given, { pending: false, finalized: true })
    }
    const cardIds = [...unreported.values()]
    unreported.clear()
    for (const cardId of cardIds) options.report(cardId, false)
  }

  /** Another try at the card, which doesn't count. */
  function retryCard(): void {
    flushPendingReports()
    delete answers.value[index.value]
    preview.value = null
    void syncBoard()
  }

  function resetPractice(): void {
    flushPendingReports()
    answers.value = {}
    firstAnswers.value = {}
    preview.value = null
  }

  return {
    answers,
    firstAnswers,
    answer,
    isRetry,
    preview,
    displayMove,
    lastMove,
    displayAssessment,
    answerRows,
    extraWins,
    requestEvaluation,
    flushPendingReports,
    syncBoard,
    onMakeMove,
    revealAnswer,
    retryCard,
    resetPractice,
  }
}
