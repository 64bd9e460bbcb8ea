/** How a study card stands: when it is asked again, and what led to that. */
export interface CardPlan {
  answered_at: Date | null
  due_at: Date | null
  interval_days: number | null
  right_in_a_row: number
}

export interface AskedCard extends CardPlan {
  now: Date
  created_at: Date
}

export interface GivenAnswer {
  isCorrect: boolean
  /** Above 0 for one that had to wait, as without a network. */
  secondsAgo: number
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
/** By the number of right answers in a row. */
const DAYS_OFF = [0, 1, 3, 7, 14, 30, 60] as const
/** Nobody practises at the same minute every day. */
const EARLIER = 6 * HOUR
const SOONEST = 10 * MINUTE

/** A right answer puts the card off by days, the longer the more of them came in a row. */
export function planCard(card: AskedCard, answer: GivenAnswer): CardPlan {
  const { answered_at, due_at, right_in_a_row } = card
  const givenAt = whenGiven(card, answer)
  // The card was answered since then, on another device.
  if (answer.secondsAgo > 0 && answered_at && givenAt < answered_at) return card
  // Before the card is due, in another round or on another device, it proves nothing new.
  if (answer.isCorrect && due_at && givenAt < due_at) return { ...card, answered_at: givenAt }

  const streak = answer.isCorrect ? right_in_a_row + 1 : 0
  const days = DAYS_OFF[Math.min(streak, DAYS_OFF.length - 1)]
  const pause = Math.max(days * 24 * HOUR - EARLIER, SOONEST)
  return {
    answered_at: givenAt,
    due_at: new Date(givenAt.getTime() + pause),
    interval_days: days,
    right_in_a_row: streak,
  }
}

/** Nobody answers a card before there is one: then the device's clock was set meanwhile, and says nothing. */
function whenGiven({ now, created_at }: AskedCard, { secondsAgo }: GivenAnswer): Date {
  const givenAt = new Date(now.getTime() - secondsAgo * 1000)
  return givenAt < created_at ? now : givenAt
}
