import { isJsonObject } from '@/core/records/jsonValue'
import { keepInTab, readFromTab } from '@/services/tabNotes'

/**
 * The order of a collection while somebody arranges it. The page or the session may end before it is saved; then it
 * waits in this tab until the collection is shown again.
 */
const KEY = 'QIVORA_ARRANGED_ORDER'

export interface ArrangedOrder {
  collectionId: string
  /** The ids of its records as they were, and as they are to be. */
  before: string[]
  after: string[]
}

export const keepOrder = (order: ArrangedOrder | null) => keepInTab(KEY, order)

/** Null where nothing waits for this collection. */
export function readOrder(collectionId: string): ArrangedOrder | null {
  const order = readFromTab(KEY)
  return isArrangedOrder(order) && order.collectionId === collectionId ? order : null
}

// Only this file writes it.
const isArrangedOrder = (value: unknown): value is ArrangedOrder =>
  isJsonObject(value) && Array.isArray(value.before) && Array.isArray(value.after)
