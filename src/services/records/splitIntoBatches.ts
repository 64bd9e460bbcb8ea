/*
 * Cuts a list in one greedy pass: an item joins the open batch unless that would break either
 * limit, in which case the batch is closed first.
 */
import { utf8Size } from '../utf8'

export const MAX_BATCH_BYTES = 1024 * 1024
export const MAX_BATCH_COUNT = 500

/** The items in order, cut so that a request neither grows too large nor carries too many. */
export function splitIntoBatches<Item>(
  items: readonly Item[],
  {
    maxBytes = MAX_BATCH_BYTES,
    maxCount = MAX_BATCH_COUNT,
    sizeOf = jsonSize,
  }: { maxBytes?: number; maxCount?: number; sizeOf?: (item: Item) => number } = {},
): Item[][] {
  const batches: Item[][] = []
  let batch: Item[] = []
  let bytes = 0
  for (const item of items) {
    const size = sizeOf(item)
    // The length check keeps empty batches out and lets an item larger than maxBytes travel alone.
    if (batch.length > 0 && (bytes + size > maxBytes || batch.length >= maxCount)) {
      batches.push(batch)
      batch = []
      bytes = 0
    }
    batch.push(item)
    bytes += size
  }
  if (batch.length > 0) batches.push(batch)
  return batches
}

export function jsonSize(value: unknown): number {
  return utf8Size(JSON.stringify(value))
}
