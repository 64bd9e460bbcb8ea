/*
 * Checks the long and the short form of a win percentage at the edges, where 99.6 must not shorten
 * to 100%, and the score text without one.
 */
import { expect, it } from 'vitest'
import { formatCandidate, formatCandidateShort } from './winPercentText'

it.each([
  [100, '100.0%', '100%'],
  [99.6, '99.6%', '>99%'],
  [49.5, '49.5%', '50%'],
  [0.4, '0.4%', '<1%'],
  [0, '0.0%', '0%'],
  [null, 'Red mates in 3', 'Red mates in 3'],
])('writes %s as "%s", and as "%s" where there is little room', (winPercent, long, short) => {
  const row = { winPercent, scoreText: 'Red mates in 3' }
  expect([formatCandidate(row), formatCandidateShort(row)]).toEqual([long, short])
})
