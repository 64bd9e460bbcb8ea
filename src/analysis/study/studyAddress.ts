import type { RouteLocationNormalized } from 'vue-router'
import { textOf } from '@/core/records/jsonValue'
import { expandShortId, shortId } from '@/stores/reading/shortId'

/** Which cards the practice screen shows: those that are due, all in their order, or a single one. */
export interface StudyAddress {
  mode: 'due' | 'all' | 'card'
  /** Null stands for all notebooks. */
  collectionId: string | null
  cardId: string | null
  /** The order of all cards; empty for the usual one. */
  sort: string
  startIndex: number
  /** The card that was there when its list was loaded. Others may have come before it since. */
  startCardId: string | null
  /** The board that the user came from shows the card. */
  fromBoard: boolean
}

/** All cards of a notebook, open at one of them. */
export function allCardsRoute(collectionId: string, index: number, sort: string, cardId?: string) {
  const query = { mode: 'all', i: String(index), sort, ...(cardId && { rid: shortId(cardId) }) }
  return { path: `/study/${collectionId}`, query }
}

/** A single card that the address doesn't name rightly gives way to the due ones. */
export function readStudyAddress({ params, query }: RouteLocationNormalized): StudyAddress {
  const cardId = expandShortId(params.id)
  const startIndex = Number(query.i)
  return {
    mode: cardId ? 'card' : query.mode === 'all' ? 'all' : 'due',
    collectionId: typeof params.collectionId === 'string' ? params.collectionId || null : null,
    cardId,
    sort: textOf(query.sort),
    startIndex: Number.isSafeInteger(startIndex) ? Math.max(0, startIndex) : 0,
    startCardId: expandShortId(query.rid),
    fromBoard: query.back === 'board',
  }
}
