/*
 * Turns an unknown value into a whole skill level from 0 to 20, and that level into its closest
 * named tier.
 */
import { readNumber } from '@/core/numbers'

export const SKILL_MIN = 0
export const SKILL_MAX = 20

export const SKILL_TIERS = Object.freeze([
  { key: 'beginner', level: 0 },
  { key: 'novice', level: 5 },
  { key: 'intermediate', level: 10 },
  { key: 'advanced', level: 15 },
  { key: 'max', level: 20 },
] as const)
export type SkillTier = (typeof SKILL_TIERS)[number]

export function clampSkillLevel(value: unknown): number {
  const level = Math.round(readNumber(value))
  // NaN would pass through both Math.min and Math.max, so it is caught first and becomes the
  // highest level.
  return Number.isNaN(level) ? SKILL_MAX : Math.min(SKILL_MAX, Math.max(SKILL_MIN, level))
}

export function nearestSkillTier(value: unknown): SkillTier {
  const level = clampSkillLevel(value)
  // Whole levels never lie midway between tiers five apart: 7 is 2 from novice and 3 from
  // intermediate, so novice wins.
  return SKILL_TIERS.reduce((best, tier) =>
    Math.abs(tier.level - level) < Math.abs(best.level - level) ? tier : best,
  )
}
