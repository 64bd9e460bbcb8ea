/*
 * Checks the way from a score to the bar and its words: red's percentage, the text for it, and the
 * wording of mates, in English.
 */
import { beforeAll, expect, test } from 'vitest'
import { applyLocale, translate } from '@/locales'
import { evalBarReading, evalBarText } from './evalBar'
import { mateScoreText } from './mateScoreText'

beforeAll(() => applyLocale('en-US'))

// Scores are the mover's, percentages red's: 250 for Black gives 100 - 80.83 = 19.17. A given
// winPercent goes before wdl, as the 60 beside a lost wdl shows.
test.each([
  [{ score: { cp: 250 } }, 'w', 80.83, 'Red much better 250'],
  [{ score: { cp: 250 } }, 'b', 19.17, 'Black much better 250'],
  [{ score: { cp: 30 }, wdl: [240, 560, 200] }, 'w', 52, 'Even'],
  [{ score: { cp: 30 }, winPercent: 60, wdl: [0, 0, 1000] }, 'w', 60, 'Red edge 30'],
  [{ winPercent: 30 }, 'w', 30, 'Black better'],
  [{ score: { mate: 3 } }, 'b', 2.45, 'Black mates in 3'],
  [{ score: { mate: -2 } }, 'w', 2.45, 'Black mates in 2'],
  [{ score: { mate: 0 } }, 'w', 2.45, 'Black winning'],
] as const)('%o with %s to move', (scoreInfo, side, redPercent, text) => {
  const reading = evalBarReading(scoreInfo, side)
  expect(reading?.redPercent).toBeCloseTo(redPercent, 2)
  expect(evalBarText(reading)).toBe(text)
})

test('without a score there is nothing to read', () => {
  // Three zeros in wdl count as no chances known, and a null score adds nothing.
  expect(evalBarReading({ score: null, wdl: [0, 0, 0] }, 'w')).toBeNull()
  expect(evalBarText(null)).toBe('')
})

test.each([
  [0, 'w', 'Checkmate by Black'],
  [0, 'b', 'Checkmate by Red'],
  [-4, 'w', 'Black mates in 4'],
  [5, 'b', 'Black mates in 5'],
  [5, 'red', 'Red mates in 5'],
] as const)('a mate of %i seen from %s', (mate, side, text) => {
  expect(mateScoreText(mate, side, translate)).toBe(text)
})
