import { readNumber } from '@/core/numbers'

/** Seconds for one move of the playing engine. */
export const MOVETIME_PRESETS = Object.freeze([1, 3, 10] as const)

/** Lines searched and shown side by side; 1 is the recommended choice. */
export const MULTIPV_PRESETS = Object.freeze([1, 2, 3, 5] as const)
export const MULTIPV_MAX = 20

export function formatSecondsText(value: unknown): string {
  const seconds = readNumber(value)
  return Number.isFinite(seconds) ? String(Math.round(seconds * 100) / 100) : ''
}
