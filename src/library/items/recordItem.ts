import { cardParts } from '@/analysis/study/cardParts'
import { timeUntilText } from '@/analysis/study/dueTime'
import { readMoveClass } from '@/core/evaluation/moveClass'
import type { GameRecord } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { dataText } from '@/core/kestrune/info'
import { translate } from '@/locales'

type Translate = typeof translate

/** What lists say about one record. */

export function recordMeta({ meta }: Pick<GameRecord, 'meta'>): Record<string, unknown> {
  return isJsonObject(meta) ? meta : {}
}

/** The position that pictures a record. A card's is the one that it asks about, not its solution. */
export function coverOf({ kind, fen, cover_fen }: Pick<GameRecord, 'kind' | 'fen' | 'cover_fen'>) {
  return (kind === 'position' && fen) || cover_fen
}

/** Whether a title only says who plays, as that of an import does which had none of its own. */
export function isNamedAfterPlayers(title: string, red: string, black: string): boolean {
  const names = [red, black].map((name) => name.trim())
  return names.every(Boolean) && title.trim() === names.join(' vs ')
}

/** The verb between the players of a decided game, in whatever words its result is kept. */
export function resultVerb(result: string): 'redWins' | 'blackWins' | 'draw' | null {
  switch (dataText(result.trim(), 'result')) {
    case '1-0':
      return 'redWins'
    case '0-1':
      return 'blackWins'
    case '1/2-1/2':
      return 'draw'
    default:
      return null
  }
}

/** A result that stands alone: in the user's language where it is known, else as it was written. */
export function resultText(result: string, t: Translate = translate): string {
  const verb = resultVerb(result)
  if (verb) return t(`saveGame.resultWords.${verb}`)
  return result.trim() === '*' ? '' : result
}

const WITH_BADGE: readonly unknown[] = ['inaccuracy', 'mistake', 'blunder', 'missed_win']

/** The quality of the move that made the card, where it deserves a mark. */
export function positionBadgeKind(card: Pick<GameRecord, 'meta'>): string | null {
  const { classification } = recordMeta(card)
  return WITH_BADGE.includes(classification) ? String(classification) : null
}

/** What a card asks: the round, who is to move, how the move of the game was judged. */
export function positionCardParts(
  card: Pick<GameRecord, 'meta' | 'title' | 'origin_ply'>,
  t: Translate = translate,
): string[] {
  const { side, classification } = recordMeta(card)
  const parts = cardParts(
    {
      originPly: card.origin_ply ?? null,
      side: side === 'w' || side === 'b' ? side : null,
      classification: readMoveClass(classification),
    },
    t,
  )
  return parts.length > 0 ? parts : [card.title]
}

export interface StudyCardStatus {
  kind: 'new' | 'due' | 'done'
  text: string
}

export function studyCardStatus(
  { due_at, study }: Pick<GameRecord, 'due_at' | 'study'>,
  t: Translate = translate,
  locale?: string,
): StudyCardStatus {
  const due = Date.parse(due_at ?? '')
  if (Number.isNaN(due)) return { kind: 'new', text: t('records.cardNew') }
  if (due <= Date.now()) return { kind: 'due', text: t('records.cardDue') }
  if (study?.interval_days === 0) {
    // Answered wrongly: it comes again in a few minutes.
    return { kind: 'done', text: t('study.nextDue', { time: timeUntilText(due, t) }) }
  }
  const date = monthAndDay(new Date(due), locale)
  return { kind: 'done', text: t('records.cardMastered', { date }) }
}

/** Short enough for a column; the year only where it isn't this one. */
export function shortRecordDate(value: string | null | undefined): string {
  const date = new Date(value ?? '')
  if (Number.isNaN(date.getTime())) return ''
  const day = `${date.getMonth() + 1}-${date.getDate()}`
  const year = date.getFullYear()
  return year === new Date().getFullYear() ? day : `${year}-${day}`
}

/** As people of the language write it. */
export function monthAndDay(date: Date, locale?: string): string {
  try {
    return new Intl.DateTimeFormat(locale, { month: 'numeric', day: 'numeric' }).format(date)
  } catch {
    return `${date.getMonth() + 1}-${date.getDate()}`
  }
}
