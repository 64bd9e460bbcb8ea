import { clamp, readNumber } from '@/core/numbers'

export const DEFAULT_THOROUGH_DEPTH = 16
export const THOROUGH_DEPTH_MAX = 255

/** Seconds for each candidate. */
export const DEFAULT_THOROUGH_MOVETIME = 2
export const THOROUGH_MOVETIME_MAX = 60

/** Candidates that a thorough analysis wants. */
export const DEFAULT_THOROUGH_MAX_MOVES = 5
export const THOROUGH_MAX_MOVES_MIN = 2
export const THOROUGH_MAX_MOVES_MAX = 12

function clampNumber(number: number, min: number, max: number, fallback: number): number {
  return Number.isNaN(number) ? fallback : clamp(number, min, max)
}

export function clampThoroughDepth(value: unknown): number {
  const depth = Math.floor(readNumber(value))
  return clampNumber(depth, 0, THOROUGH_DEPTH_MAX, DEFAULT_THOROUGH_DEPTH)
}

export function clampThoroughMovetime(value: unknown): number {
  return clampNumber(readNumber(value), 0, THOROUGH_MOVETIME_MAX, DEFAULT_THOROUGH_MOVETIME)
}

export function clampThoroughMaxMoves(value: unknown): number {
  return clampNumber(
    Math.floor(readNumber(value)),
    THOROUGH_MAX_MOVES_MIN,
    THOROUGH_MAX_MOVES_MAX,
    DEFAULT_THOROUGH_MAX_MOVES,
  )
}

/** How many candidates a search is asked for; unlike the setting, it may be a single one. */
export function readMaxMoves(value: number = DEFAULT_THOROUGH_MAX_MOVES): number {
  return Number.isNaN(value) ? DEFAULT_THOROUGH_MAX_MOVES : Math.max(1, Math.floor(value))
}
