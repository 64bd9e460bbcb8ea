/*
 * Checks what a take hands over as rows arrive under line numbers, change key or are reset.
 */
import { expect, test } from 'vitest'
import { createLiveInfoBuffer } from './liveInfoBuffer'

test('line 1 begins a new pass with all known lines; the others only bring themselves', () => {
  const buffer = createLiveInfoBuffer<string>()
  buffer.push('a', 2, '2 old')
  buffer.push('a', undefined, 'unnumbered')
  buffer.push('a', 3, '3')
  buffer.push('a', 2, '2 new')
  // '2 new' has replaced '2 old', and the unnumbered row sorts last though it came before '3'.
  expect(buffer.take()).toEqual({ newGroup: false, rows: ['2 new', '3', 'unnumbered'] })
  expect(buffer.take()).toBeNull()

  buffer.push('a', 1, '1')
  expect(buffer.take()).toEqual({ newGroup: true, rows: ['1', '2 new', '3', 'unnumbered'] })
})

test('lines of another search or position are never mixed in', () => {
  const buffer = createLiveInfoBuffer<string>()
  buffer.push('a', 2, 'old')
  buffer.push('b', 1, 'new')
  expect(buffer.latestOf(2)).toBeUndefined()
  expect(buffer.take()).toEqual({ newGroup: true, rows: ['new'] })
  buffer.reset()
  expect([buffer.key, buffer.hasPending, buffer.latestOf(1)]).toEqual([null, false, undefined])
})
