import { utf8Size } from '../utf8'

/** The items in order, cut so that a request neither grows too large nor carries too many. */
export function splitIntoBatches<Item>(
  items: readonly Item[],
  {
    maxBytes = 1024 * 1024,
    maxCount = 500,
    sizeOf = jsonSize,
  }: { maxBytes?: number; maxCount?: number; sizeOf?: (item: Item) => number } = {},
): Item[][] {
  const batches: Item[][] = []
  let batch: Item[] = []
  let bytes = 0
  for (const item of items) {
    const size = sizeOf(item)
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

function jsonSize(value: unknown): number {
  return utf8Size(JSON.stringify(value))
}
