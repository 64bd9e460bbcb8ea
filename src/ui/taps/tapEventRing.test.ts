/*
 * Drives the ring with a clock set by hand, to check which events and incidents remain once the
 * limits are passed.
 */
import { expect, test } from 'vitest'
import { createEventRing } from './tapEventRing'

test('keeps the latest events, and with an incident what led to it', () => {
  let time = 0
  const ring = createEventRing({ now: () => time, limit: 4, incidentLimit: 2 })
  // The loop assigns the clock itself. Five events into four places drop number 1.
  for (time of [0, 1000.4, 2000, 3000, 4000]) ring.record('move', { at: time })
  expect(ring.snapshot().events.map(({ seq, t }) => [seq, t])).toEqual([
    [2, 1000],
    [3, 2000],
    [4, 3000],
    [5, 4000],
  ])
  const press = { id: 7, startedAt: 3600 }
  for (const reason of ['first', 'second', 'third']) ring.incident(reason, press)
  const { incidents } = ring.snapshot()
  expect(incidents.map(({ reason }) => reason)).toEqual(['second', 'third'])
  // The incidents took numbers 6 to 8 and pushed out 4.
  expect(incidents[1]?.events.map(({ seq }) => seq)).toEqual([5, 6, 7, 8])
})
