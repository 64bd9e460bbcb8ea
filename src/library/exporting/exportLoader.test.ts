/*
 * Runs the loader against a fake server that refuses "c" and a device with one uploaded and one
 * purely local record. Loading in planned order shows how ids are translated, batched and counted.
 */
import { expect, test, vi } from 'vitest'
import type { BatchExportReply } from '@/services/records/gameRecordsApi'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { createExportLoader } from './exportLoader'

test('the server is asked for many records at once, and for each only once', async () => {
  const batchExport = vi.fn(async (ids: string[]): Promise<BatchExportReply> => {
    const kept = ids.filter((id) => id !== 'c')
    return {
      records: kept.map((id) => ({ ...sampleRecord({ id }), move_tree: `tree of ${id}` })),
      skipped: kept.length < ids.length ? [{ id: 'c', reason: 'forked' }] : [],
    }
  })
  const loader = createExportLoader({
    batchExport,
    localDetail: async (id) => sampleRecord({ id }),
    uploadedIdOf: (id) => (id === 'local-up' ? 'b' : undefined),
    isLocal: (id) => id.startsWith('local-'),
    batchSize: 3,
  })
  const ids = ['a', 'local-up', 'local-own', 'c', 'd', 'e']
  loader.plan(ids)
  // Two different cases end as undefined here: "local-own" comes from localDetail without a move
  // tree, while the refused "c" makes load answer null.
  const trees: (string | undefined)[] = []
  for (const id of ids) trees.push((await loader.load(id))?.record.content?.moveTree)

  expect(trees).toEqual(['tree of a', 'tree of b', undefined, undefined, 'tree of d', 'tree of e'])
  // "local-up" travels as "b". Loading "a" fills the first batch of three, so only "d" triggers
  // another request, which takes "e" along.
  expect(batchExport.mock.calls).toEqual([[['a', 'b', 'c']], [['d', 'e']]])
  expect(loader.skipped()).toEqual({ forked: 1, not_owner: 0, not_found: 0 })
})
