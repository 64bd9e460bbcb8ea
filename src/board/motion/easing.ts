import { clamp } from '@/core/numbers'

/** Turns the share of time that has passed into the share of the way. */
export type Easing = (progress: number) => number

export const easeOutQuadratic: Easing = (progress) => {
  const p = clamp(progress, 0, 1)
  return p * (2 - p)
}

export const easeOutCubic: Easing = (progress) => 1 - (1 - clamp(progress, 0, 1)) ** 3

export const easeInQuadratic: Easing = (progress) => clamp(progress, 0, 1) ** 2

export const easeInOutQuadratic: Easing = (progress) => {
  const p = clamp(progress, 0, 1)
  return p < 0.5 ? 2 * p * p : 1 - 2 * (1 - p) ** 2
}
