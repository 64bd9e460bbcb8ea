import type { GameRecord } from '@/core/records/gameRecord'
import type { IndexItem } from './collectionsApi'
import type { RecordPage } from './gameRecordsApi'
import { SERVER_PAGE_SIZE, type ServerRows } from './serverRows'
import { splitIntoBatches } from './splitIntoBatches'

const PAGES_AT_A_TIME = 3

/** Records of this device stand before those of the server, which keep their manual order. */
export function mergeManualOrder<Device, Server>(
  deviceRows: readonly Device[],
  serverRows: readonly Server[],
): (Device | Server)[] {
  return [...deviceRows, ...serverRows]
}

/**
 * One window of a collection in its manual order: the index says which records stand there, and
 * only the pages that hold them are fetched. null when pages and index don't agree, which happens
 * when the collection changes in between.
 */
export async function readManualPage(
  deviceRows: readonly GameRecord[],
  index: readonly IndexItem[],
  server: ServerRows,
  [start, end]: [start: number, end: number],
): Promise<RecordPage | null> {
  const merged = mergeManualOrder(
    deviceRows.map((record) => ({ record })),
    index.map((item, place) => ({ id: item.id, page: Math.floor(place / SERVER_PAGE_SIZE) + 1 })),
  )
  const shown = merged.slice(start, end)
  const numbers = [...new Set(shown.flatMap((row) => ('page' in row ? row.page : [])))]
  const fetched = new Map<string, GameRecord>()
  for (const group of splitIntoBatches(numbers, { maxCount: PAGES_AT_A_TIME })) {
    const pages = await Promise.all(group.map(server.readPage))
    for (const [place, page] of pages.entries()) {
      if (!isAsIndexed(page, group[place], index)) return null
      for (const record of page.items) fetched.set(record.id, record)
    }
  }
  const items = shown.flatMap((row) => ('record' in row ? row.record : (fetched.get(row.id) ?? [])))
  return items.length === shown.length ? { items, total: merged.length } : null
}

function isAsIndexed(page: RecordPage, number: number, index: readonly IndexItem[]): boolean {
  const expected = index.slice((number - 1) * SERVER_PAGE_SIZE, number * SERVER_PAGE_SIZE)
  return (
    page.total === index.length &&
    page.items.length === expected.length &&
    page.items.every(({ id }, place) => id === expected[place].id)
  )
}
