import { isFiniteNumber } from '@/core/numbers'

interface RatedMove {
  winPercent: number | null
  /** Stands in where there is no win percentage. */
  scoreText: string
}

export function formatWin(value: number | null | undefined): string {
  return isFiniteNumber(value) ? `${value.toFixed(1)}%` : '--'
}

/** For narrow places. Only a certain result reads as one. */
export function formatWinShort(value: number | null | undefined): string {
  if (!isFiniteNumber(value)) return ''
  if (value >= 100) return '100%'
  if (value <= 0) return '0%'
  if (value > 99) return '>99%'
  return value < 1 ? '<1%' : `${Math.round(value)}%`
}

export function formatCandidate({ winPercent, scoreText }: RatedMove): string {
  return winPercent === null ? scoreText : formatWin(winPercent)
}

export function formatCandidateShort({ winPercent, scoreText }: RatedMove): string {
  return winPercent === null ? scoreText : formatWinShort(winPercent)
}

/** What a move gives away; nothing where that rounds to nothing. */
export function formatLoss(loss: number | null | undefined): string {
  return isFiniteNumber(loss) && loss >= 0.05 ? `−${loss.toFixed(1)}` : ''
}
