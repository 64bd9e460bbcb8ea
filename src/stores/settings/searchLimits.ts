import { readNumber } from './readNumber'

/** Seconds for one move of the playing engine. */
export const MOVETIME_PRESETS = Object.freeze([1, 3, 10] as const)

/** Lines searched and shown side by side; 1 is the recommended choice. */
export const MULTIPV_PRESETS = Object.freeze([1, 2, 3, 5] as const)
export const MULTIPV_MAX = 20

export const DEFAULT_THOROUGH_DEPTH = 16
export const DEFAULT_THOROUGH_MOVETIME = 2
export const DEFAULT_THOROUGH_MAX_MOVES = 5

export function formatSecondsText(value: unknown): string {
  const seconds = readNumber(value)
  return Number.isFinite(seconds) ? String(Math.round(seconds * 100) / 100) : ''
}

export function clampThoroughDepth(value: unknown): number {
  return clamp(Math.floor(readNumber(value)), 0, 255, DEFAULT_THOROUGH_DEPTH)
}

export function clampThoroughMovetime(value: unknown): number {
  return clamp(readNumber(value), 0, 60, DEFAULT_THOROUGH_MOVETIME)
}

export function clampThoroughMaxMoves(value: unknown): number {
  return clamp(Math.floor(readNumber(value)), 2, 12, DEFAULT_THOROUGH_MAX_MOVES)
}

function clamp(value: number, min: number, max: number, fallback: number): number {
  return Number.isNaN(value) ? fallback : Math.min(max, Math.max(min, value))
}
