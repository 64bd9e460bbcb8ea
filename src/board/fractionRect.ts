import { roundTo } from '@/core/numbers'

/** A rectangle as fractions of a picture's width and height; it may reach beyond the picture. */
export interface FractionRect {
  x0: number
  y0: number
  x1: number
  y1: number
}

/** Whether a value, also one from storage, is a rectangle with some area inside its picture. */
export function isUnitRect(value: unknown): value is FractionRect {
  if (typeof value !== 'object' || value === null) return false
  const { x0, y0, x1, y1 } = value as Partial<FractionRect>
  return isUnitSpan(x0, x1) && isUnitSpan(y0, y1)
}

export function roundFraction(value: number): number {
  return roundTo(value, 4)
}

function isUnitSpan(start: unknown, end: unknown): boolean {
  if (typeof start !== 'number' || typeof end !== 'number') return false
  return start >= 0 && start < end && end <= 1
}
