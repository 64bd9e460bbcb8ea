/*
 * Checks the cache through two fake sources, one for single records and one for batches, and
 * counts their calls to tell a hit from a request. By default each reply carries its id as title
 * and the code 0, which the cache needs to keep it. Single tests replace one reply to bring in a
 * failure, a refusal or an oversized record.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { createRecordPrefetchCache } from './recordPrefetchCache'

const replyWith = (title: string, code = 0) => ({ data: { code, title } })

function createCache() {
  const detail = vi.fn(async (id: string) => replyWith(id))
  const batch = vi.fn(
    async (ids: readonly string[]) => new Map(ids.map((id) => [id, replyWith(id)])),
  )
  return { detail, batch, cache: createRecordPrefetchCache({ detail, batch }) }
}

it('keeps the eight records that were read last', async () => {
  const { cache, detail } = createCache()
  for (const id of '12345678') await cache.get(id)
  // Reading 1 again moves it to the end, so 9 pushes out 2. That read is a hit, which leaves nine
  // requests for ten reads.
  await cache.get('1')
  await cache.get('9')
  expect([...'123456789'].filter(cache.has)).toEqual([...'13456789'])
  expect(detail).toHaveBeenCalledTimes(9)
})

it('waits for what is on its way, in one request, and hands out copies', async () => {
  const { cache, detail, batch } = createCache()
  cache.prefetch(['a', 'b', 'a', ''])
  cache.prefetch(['b', 'c', 'd', 'e', 'f', 'g', 'h'])
  const first = await cache.get('b')
  first.data.title = 'changed'
  expect((await cache.get('b')).data.title).toBe('b')
  await cache.get('g')
  // The first call loses its duplicate and the empty id. In the second, b is already on its way,
  // and of the seven left only five are taken, so h is never asked for.
  expect(batch.mock.calls).toEqual([[['a', 'b']], [['c', 'd', 'e', 'f', 'g']]])
  expect(detail).not.toHaveBeenCalled()
})

it('knows what was read long ago, also after the clock was set back', async () => {
  vi.useFakeTimers({ now: 1e12 })
  onTestFinished(() => void vi.useRealTimers())
  const { cache } = createCache()
  await cache.get('a')
  const isOldAfter = (seconds: number) => {
    vi.setSystemTime(1e12 + seconds * 1000)
    return cache.isOld('a')
  }
  // A reading time that lies an hour ahead of the clock counts as old as well.
  expect([5, 60, -3600].map(isOldAfter)).toEqual([false, true, true])
})

it('asks again for what a batch didn’t bring', async () => {
  const { cache, detail, batch } = createCache()
  batch.mockRejectedValueOnce(new Error('offline'))
  cache.prefetch(['a'])
  expect(await cache.get('a')).toEqual(replyWith('a'))
  expect(detail).toHaveBeenCalledOnce()
})

it.each([
  ['refused', replyWith('a', 1)],
  ['too large', replyWith('车'.repeat(1_400_000))],
])('doesn’t keep a record that is %s', async (_, reply) => {
  const { cache, detail } = createCache()
  detail.mockResolvedValueOnce(reply)
  expect(await cache.get('a')).toEqual(reply)
  expect(cache.has('a')).toBe(false)
})

it('forgets a reply that comes after it was cleared', async () => {
  const { cache, detail, batch } = createCache()
  const old = cache.get('a')
  cache.prefetch(['b'])
  cache.clear()
  await old
  expect([cache.has('a'), cache.has('b')]).toEqual([false, false])
  await cache.get('b')
  // The batch waits for a timer before it is sent, and the clearing came first. So b has to be
  // requested singly, as a was.
  expect(batch).not.toHaveBeenCalled()
  expect(detail).toHaveBeenCalledTimes(2)
})
