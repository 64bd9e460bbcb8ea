/** When a search ends. The leading thread watches the clock; the others only see the stop flag. */
import { now } from './env'
import { COUNTERS, SHARED, home, homeOf } from './memory'
import { settings } from './settings'
import { askToStop, mustStop } from './shared'

@unmanaged
export class Limits {
  started: f64
  /** 0 means none, for each of the three. */
  milliseconds: i64
  nodes: i64
  depth: i32
}

export const limits: Limits = changetype<Limits>(SHARED + 256)

let leading: bool = false

export function startClock(): void {
  limits.started = now()
}

export function elapsed(): i64 {
  return <i64>max(0, now() - limits.started)
}

export function lead(leads: bool): void {
  leading = leads
}

export function isLeading(): bool {
  return leading
}

export function publishNodes(nodes: i64): void {
  store<i64>(home, nodes, COUNTERS)
}

/** A thread that hasn't begun yet must not count with what it did in the last search. */
export function clearCounters(): void {
  for (let thread = 1; thread <= settings.threads; thread++) {
    store<i64>(homeOf(thread), 0, COUNTERS)
  }
}

/** The positions that all threads have searched, as far as they have told. */
export function totalNodes(): i64 {
  let total: i64 = 0
  for (let thread = 1; thread <= settings.threads; thread++) {
    total += load<i64>(homeOf(thread), COUNTERS)
  }
  return total
}

export function shouldStop(nodes: i64): bool {
  publishNodes(nodes)
  if (leading && isOver()) askToStop()
  return mustStop()
}

function isOver(): bool {
  if (limits.nodes > 0 && totalNodes() >= limits.nodes) return true
  return limits.milliseconds > 0 && elapsed() >= limits.milliseconds
}

export function isUnlimited(): bool {
  return limits.depth == 0 && limits.nodes == 0 && limits.milliseconds == 0
}
