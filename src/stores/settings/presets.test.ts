/*
 * Checks the thread, hash, skill and seconds helpers at their edges: small machines, capped
 * memory, and stored values that are no numbers.
 */
import { expect, it } from 'vitest'
import { formatSecondsText } from './searchLimits'
import { nearestSkillTier } from './strength'
import { isAutoHash, threadPresetKey, threadPresetTicks } from './threadsAndHash'

it('names the thread presets of a machine without naming a count twice', () => {
  expect(threadPresetTicks(8)).toEqual([
    { at: 1, key: 'eco' },
    { at: 4, key: 'balanced' },
    { at: 8, key: 'max' },
  ])
  // With one thread the presets coincide, and only `balanced` remains.
  expect(threadPresetTicks(1)).toEqual([{ at: 1, key: 'balanced' }])
  expect(threadPresetKey(6, 8)).toBe('balanced')
})

it.each([
  [256, 4, 8, 1024, true],
  [256, 4, 2, 1024, false],
  [100, 4, 8, 100, true],
])(
  'hash %i with %i threads of %i and at most %i MB follows: %s',
  (hash, threads, max, limit, follows) => {
    // The first two rows differ only in the thread maximum; in the third, the hash equals the
    // limit of 100.
    expect(isAutoHash(hash, threads, max, limit)).toBe(follows)
  },
)

it.each([
  [7.4, 'novice'],
  ['strong', 'max'],
  [-3, 'beginner'],
])('skill %s is nearest to %s', (level, key) => expect(nearestSkillTier(level).key).toBe(key))

it('shows seconds as they may have been stored', () => {
  // 0.125 becomes 12.5 hundredths, which round up to 13; 'x' gives an empty text.
  expect([1.5, 2, 0.125, 'x'].map(formatSecondsText)).toEqual(['1.5', '2', '0.13', ''])
})
