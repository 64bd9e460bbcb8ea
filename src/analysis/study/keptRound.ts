import type { StudyCard } from './studyCard'
import type { CardAnswers } from './useCardPractice'

/** Where the user is among the cards. */
export interface QueuePlace {
  cards: (StudyCard | undefined)[]
  index: number
  total: number
  totalDue: number
}

export interface StudyRound {
  queue: QueuePlace
  answers: CardAnswers
}

let kept: { visit: string; round: StudyRound } | null = null

/** The round waits for the user, who looks at something elsewhere and comes back to the same visit. */
export function keepRound(visit: string, round: StudyRound): void {
  kept = { visit, round }
}

/** Whoever comes another way begins anew. */
export function takeRound(visit: string): StudyRound | null {
  const round = kept?.visit === visit ? kept.round : null
  kept = null
  return round
}
