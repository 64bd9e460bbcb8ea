/*
 * Creates a collection of kind `study` through the account's requests, then fills it with one
 * batch.
 */
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import type { Account } from './newAccount'

/** A mistake book of the account with these cards. Answers its id. */
export async function newNotebook(
  account: Account,
  cards: readonly Partial<GameRecord>[],
): Promise<string> {
  const book = { title: 'My mistakes', kind: 'study' }
  const { id } = await account.ask<Collection>('/collections/create', book)
  // The card is spread last, so its own title wins; without one, the first becomes "Card 1".
  const records = cards.map((card, place) => ({ title: `Card ${place + 1}`, ...card }))
  await account.ask('/game-records/batch-create', { records, collection_id: id, dedupe: false })
  return id
}
