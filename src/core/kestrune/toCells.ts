import { fenToSituation } from './position'
import { isPositionText } from './positionText'
import type { Situation } from './situation'

/** A position text or its grid; every rule takes either. */
export type Position = string | Readonly<Situation>

/** The grid of a position, or null for an unreadable text. */
export function toCells(position: Position): Readonly<Situation> | null {
  if (typeof position !== 'string') return position
  return isPositionText(position) ? fenToSituation(position) : null
}
