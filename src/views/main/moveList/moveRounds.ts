import type { MoveEntry } from '@/analysis/moveEntry'

export interface MoveRound {
  id: number
  red: MoveEntry | null
  black: MoveEntry | null
}

export function moveRounds(_moves: readonly MoveEntry[]): MoveRound[] {
  return []
}
