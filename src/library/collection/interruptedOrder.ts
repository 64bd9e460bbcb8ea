import { isJsonObject } from '@/core/records/jsonValue'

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

export function keepOrder(order: ArrangedOrder | null): void {
  try {
    if (order) sessionStorage.setItem(KEY, JSON.stringify(order))
    else sessionStorage.removeItem(KEY)
  } catch (error) {
    console.warn('[library] The new order is only kept by the page', error)
  }
}

/** Null where nothing waits for this collection. */
export function readOrder(collectionId: string): ArrangedOrder | null {
  try {
    const order: unknown = JSON.parse(sessionStorage.getItem(KEY) ?? 'null')
    return isArrangedOrder(order) && order.collectionId === collectionId ? order : null
  } catch {
    return null
  }
}

// Only this file writes it.
const isArrangedOrder = (value: unknown): value is ArrangedOrder =>
  isJsonObject(value) && Array.isArray(value.before) && Array.isArray(value.after)
