/*
 * Each row holds items, limits and the expected batches; under jsonSize a one-letter ASCII string
 * counts three bytes, quotes included, so two of them exactly fill a limit of six.
 */
import { expect, it } from 'vitest'
import { splitIntoBatches } from './splitIntoBatches'

it.each([
  ['as many as fit', ['a', 'b', 'c'], { maxBytes: 6 }, [['a', 'b'], ['c']]],
  ['no more than allowed', ['a', 'b', 'c'], { maxCount: 1 }, [['a'], ['b'], ['c']]],
  ['a large one by itself', ['a', 'xxxxxx', 'b'], { maxBytes: 6 }, [['a'], ['xxxxxx'], ['b']]],
  ['bytes, not characters', ['车', '马'], { maxBytes: 9 }, [['车'], ['马']]],
  ['nothing', [], {}, []],
])('puts %s into a batch', (_name, items, limits, batches) => {
  expect(splitIntoBatches(items, limits)).toEqual(batches)
})
