import { isJsonObject } from '@/core/records/jsonValue'
import { keepInTab, takeFromTab } from '@/services/tabNotes'

/** The page that signs in is another one; this tab keeps what was to be saved. */
const KEY = 'QIVORA_PENDING_STUDY'

/** A position of the game on the board, by the way to it, and the move that was played there. */
export interface PendingCard {
  path: string[]
  played: string | null
}

export const keepPendingCards = (cards: readonly PendingCard[]) => keepInTab(KEY, cards)

/** They are handed out once. */
export function takePendingCards(): PendingCard[] {
  const cards = takeFromTab(KEY)
  return Array.isArray(cards) ? cards.filter(isPendingCard) : []
}

function isPendingCard(card: unknown): card is PendingCard {
  return isJsonObject(card) && Array.isArray(card.path)
}
