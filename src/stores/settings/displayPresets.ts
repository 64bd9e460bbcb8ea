/*
 * Lists the presets for move animation, arrow heads and the last-move halo, and matches stored
 * values to them. The animation and arrow lookups answer null for a value that fits no preset, so
 * a custom number stays recognisable. The halo lookups share one search that falls back to a
 * preset instead.
 */
import { isSameNumber } from '@/core/numbers'

export const DISPLAY_MODES = ['analyze', 'play', 'float'] as const
export type DisplayMode = (typeof DISPLAY_MODES)[number]

/** Seconds of a move's animation. */
export const ANIMATION_PRESETS = Object.freeze([
  { key: 'off', value: 0 },
  { key: 'fast', value: 0.12 },
  { key: 'standard', value: 0.2 },
  { key: 'slow', value: 0.35 },
] as const)

/** Degrees of an arrow's head. */
export const ARROW_STYLES = Object.freeze([
  { key: 'sharp', angle: 35 },
  { key: 'standard', angle: 50 },
  { key: 'wide', angle: 65 },
] as const)
/**
 * Equals the `standard` angle above; if only one of them changed, `arrowStyleOf` might find no
 * style for the default.
 */
export const DEFAULT_ARROW_HEAD_ANGLE = 50

/** Seconds that the halo round the last move takes for a turn. */
export const HALO_SPEEDS = Object.freeze([
  { key: 'slow', period: 6 },
  { key: 'standard', period: 4.5 },
  { key: 'fast', period: 3 },
] as const)
export type HaloSpeed = (typeof HALO_SPEEDS)[number]['key']

export function animationPresetOf(value: unknown): (typeof ANIMATION_PRESETS)[number] | null {
  return ANIMATION_PRESETS.find((preset) => isSameNumber(preset.value, value)) ?? null
}

export function arrowStyleOf(angle: unknown): (typeof ARROW_STYLES)[number] | null {
  return ARROW_STYLES.find((style) => isSameNumber(style.angle, angle)) ?? null
}

export function normalizeHaloSpeed(key: unknown): HaloSpeed {
  return haloSpeedOf(key).key
}

export function haloPeriodSeconds(key: unknown): number {
  return haloSpeedOf(key).period
}

function haloSpeedOf(key: unknown): (typeof HALO_SPEEDS)[number] {
  // The fallback goes by position: index 1 is `standard`, so an unknown key gives 4.5 seconds.
  // Reordering the list would change that.
  return HALO_SPEEDS.find((speed) => speed.key === key) ?? HALO_SPEEDS[1]
}
