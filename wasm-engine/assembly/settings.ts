/** The options, kept where every thread reads them. */
import { SHARED } from './memory'

export const ASIAN_RULE: i32 = 0
export const SKY_RULE: i32 = 1
export const CHINESE_RULE: i32 = 2
/**
 * With this rule repetitionScore looks for no chaser: unless just one side checks perpetually, the
 * repetition is a draw.
 */
export const ALLOW_CHASE: i32 = 3

export const SCORE_ELO: i32 = 0
export const SCORE_PAWN: i32 = 1
export const SCORE_RAW: i32 = 2

export const MOST_THREADS: i32 = 64
export const MOST_HASH: i32 = 2048
export const BEST_SKILL: i32 = 20

@unmanaged
export class Settings {
  threads: i32
  /** The size of the hash table in MB. */
  hash: i32
  lines: i32
  skill: i32
  rule: i32
  sixtyMoves: bool
  mateThreatDepth: i32
  scoreType: i32
}

/**
 * A view on shared memory, not an allocated object: no constructor runs, so the fields mean
 * nothing until resetSettings or another writer has filled them.
 */
export const settings: Settings = changetype<Settings>(SHARED + 64)

export function resetSettings(): void {
  settings.threads = 1
  settings.hash = 16
  settings.lines = 1
  settings.skill = BEST_SKILL
  settings.rule = ASIAN_RULE
  settings.sixtyMoves = false
  settings.mateThreatDepth = 6
  settings.scoreType = SCORE_ELO
}
