import type { Point } from '@/core/types'
import { isSameSquare } from '../squares'
import { type Easing, easeInOutQuadratic, easeInQuadratic, easeOutCubic } from './easing'

/** Lengths are in piece widths. */
export interface LiftPose {
  square: Point
  scale: number
  rise: number
  /** Strength of the shadow, 0 to 1. */
  shadow: number
}

export interface LiftSample {
  poses: LiftPose[]
  /** Whether the next frame will look different. */
  busy: boolean
}

interface Entry {
  square: Point
  /** Levels: 0 on the board, 1 fully lifted. */
  from: number
  to: number
  start: number
  duration: number
  ease: Easing
  /** When a tap made the piece bounce, and its size at that moment. */
  press: { start: number; scale: number } | null
}

const LIFT_GROWTH = 0.07
const LIFT_SCALE = 1 + LIFT_GROWTH
const LIFT_RISE = 0.06
/** For a whole level. */
const LIFT_MS = 120
const SETTLE_MS = 100

const PRESS_KEYFRAMES = [
  { time: 0, scale: LIFT_SCALE },
  { time: 60, scale: 0.97 },
  { time: 140, scale: 1.1 },
  { time: 200, scale: LIFT_SCALE },
]
const PRESS_MS = 200

/** Raises the selected piece off the board and lets it down again. */
export class SelectionLift {
  private entries: Entry[] = []
  private current: Point | null = null

  /** False when nothing changes. With `reduced` the piece is up or down at once. */
  select(square: Point | null, time: number, reduced = false): boolean {
    if (isSameSquare(square, this.current)) return false

    const lifted = this.findEntry(this.current)
    if (lifted) retarget(lifted, 0, time, reduced ? 0 : SETTLE_MS, easeInQuadratic)
    this.current = square
    if (square) retarget(this.entryOf(square), 1, time, reduced ? 0 : LIFT_MS, easeOutCubic)
    return true
  }

  /** Lets the lifted piece bounce, as an answer to a tap that changes nothing. */
  press(time: number, reduced = false): boolean {
    const entry = this.findEntry(this.current)
    if (reduced || !entry) return false
    entry.press = { start: time, scale: scaleAt(entry, time) }
    return true
  }

  reset(): void {
    this.entries = []
    this.current = null
  }

  /** Forgets the pieces that have settled. */
  sample(time: number): LiftSample {
    let busy = false
    this.entries = this.entries.filter((entry) => {
      if (entry.press && time - entry.press.start >= PRESS_MS) entry.press = null
      const moves = entry.press !== null || time - entry.start < entry.duration
      busy ||= moves
      return moves || entry.to > 0
    })
    return { poses: this.entries.map((entry) => poseAt(entry, time)), busy }
  }

  private findEntry(square: Point | null): Entry | undefined {
    return this.entries.find((entry) => isSameSquare(entry.square, square))
  }

  private entryOf(square: Point): Entry {
    const known = this.findEntry(square)
    if (known) return known
    const entry = { square, from: 0, to: 0, start: 0, duration: 0, ease: easeOutCubic, press: null }
    this.entries.push(entry)
    return entry
  }
}

/** A piece that is halfway takes half the time. */
function retarget(
  entry: Entry,
  level: number,
  time: number,
  levelDuration: number,
  ease: Easing,
): void {
  const from = levelAt(entry, time)
  const duration = levelDuration * Math.abs(level - from)
  Object.assign(entry, { from, to: level, start: time, duration, ease })
  if (level === 0) entry.press = null
}

function levelAt({ from, to, start, duration, ease }: Entry, time: number): number {
  if (duration <= 0 || time - start >= duration) return to
  return from + (to - from) * ease((time - start) / duration)
}

function scaleAt(entry: Entry, time: number): number {
  const { press } = entry
  if (press && time - press.start < PRESS_MS) return pressScale(time - press.start, press.scale)
  return 1 + LIFT_GROWTH * levelAt(entry, time)
}

function pressScale(elapsed: number, startScale: number): number {
  if (elapsed <= 0) return startScale
  const next = PRESS_KEYFRAMES.findIndex(({ time }) => time >= elapsed)
  const before = PRESS_KEYFRAMES[next - 1]
  const after = PRESS_KEYFRAMES[next]
  const from = next === 1 ? startScale : before.scale
  const progress = (elapsed - before.time) / (after.time - before.time)
  return from + (after.scale - from) * easeInOutQuadratic(progress)
}

function poseAt(entry: Entry, time: number): LiftPose {
  const scale = scaleAt(entry, time)
  const lift = (scale - 1) / LIFT_GROWTH
  return {
    square: entry.square,
    scale,
    rise: LIFT_RISE * Math.max(0, lift),
    shadow: Math.min(1, Math.max(0, lift)),
  }
}
