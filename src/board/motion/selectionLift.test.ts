/*
 * Drives a lift with hand-picked times instead of a clock and compares rounded scales, followed by
 * the busy flag. Sampling drops settled pieces, so the times within a test must rise.
 */
import { describe, expect, it } from 'vitest'
import type { Point } from '@/core/types'
import { SelectionLift } from './selectionLift'

const HERE: Point = [4, 9]
const THERE: Point = [0, 9]

/** Scale of each lifted piece, and whether the next frame will differ. */
function look(lift: SelectionLift, time: number) {
  const { poses, busy } = lift.sample(time)
  return [...poses.map(({ scale }) => Number(scale.toFixed(3))), busy]
}

describe('the selected piece', () => {
  it('rises, and settles when another one is selected, in half the time from half the height', () => {
    const lift = new SelectionLift()
    lift.select(HERE, 0)
    expect([0, 60, 120].map((time) => look(lift, time))).toEqual([
      [1, true],
      [1.061, true],
      [1.07, false],
    ])
    expect(lift.select([...HERE], 200)).toBe(false)
    lift.select(THERE, 200)
    // The old piece is 60 of 100 ms down, at level 1 - 0.6² = 0.64; the new one is 60 of 120 ms
    // up, at 1 - 0.5³ = 0.875.
    expect(look(lift, 260)).toEqual([1.045, 1.061, true])
    lift.select(null, 320)
    expect(look(lift, 370)).toEqual([1.052, true])
    expect(look(lift, 420)).toEqual([false])
  })

  it('bounces from the height that it has reached', () => {
    const lift = new SelectionLift()
    lift.select(HERE, 0)
    // The lift goes on beneath the bounce and is complete at 120, so the piece rests at 1.07 when
    // the bounce ends at 260.
    lift.press(60)
    expect([60, 120, 200, 260].map((time) => look(lift, time))).toEqual([
      [1.061, true],
      [0.97, true],
      [1.1, true],
      [1.07, false],
    ])
  })

  it('is up at once and never bounces where motion is unwelcome', () => {
    const lift = new SelectionLift()
    lift.select(HERE, 0, true)
    expect([lift.press(0, true), ...look(lift, 0)]).toEqual([false, 1.07, false])
    lift.select(null, 10, true)
    expect(look(lift, 10)).toEqual([false])
  })
})
