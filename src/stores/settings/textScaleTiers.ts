/*
 * Reduces an unknown setting to "auto" or one of three text scales, and finds the position of a
 * scale among them.
 */
import { isSameNumber } from './displayPresets'
import { readNumber } from '@/core/numbers'

export const TEXT_SCALE_TIERS = Object.freeze([
  { key: 'standard', value: 1 },
  { key: 'large', value: 1.15 },
  { key: 'xlarge', value: 1.3 },
] as const)
export type TextScaleTier = (typeof TEXT_SCALE_TIERS)[number]['value']

/** "auto" follows the size that the system sets for text. */
export type TextScale = 'auto' | TextScaleTier

export function normalizeTextScale(value: unknown): TextScale {
  const number = readNumber(value)
  // Only an exact match counts: 1.2 isn't moved to a neighbouring tier but becomes "auto".
  return TEXT_SCALE_TIERS.find((tier) => tier.value === number)?.value ?? 'auto'
}

export function textScaleTierIndex(setting: unknown, systemTier: number): number {
  const value = setting === 'auto' ? systemTier : setting
  return Math.max(
    0,
    TEXT_SCALE_TIERS.findIndex((tier) => isSameNumber(tier.value, value)),
  )
}
