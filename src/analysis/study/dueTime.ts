import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'

const MINUTE = 60_000

/** A card that was never asked is due. */
export function isDue({ due_at }: Pick<GameRecord, 'due_at'>): boolean {
  return !due_at || Date.parse(due_at) <= Date.now()
}

/** How long it is until a time, in its largest fitting unit. */
export function timeUntilText(time: number, t = translate): string {
  const minutes = Math.max(1, Math.round((time - Date.now()) / MINUTE))
  const hours = Math.round((time - Date.now()) / (60 * MINUTE))
  if (time <= Date.now()) return t('study.dueNow')
  if (minutes < 60) return t('study.dueInMinutes', { n: minutes })
  if (hours < 48) return t('study.dueInHours', { n: hours })
  return t('study.dueInDays', { n: Math.round(hours / 24) })
}
