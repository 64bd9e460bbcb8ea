import { isJsonObject } from '@/core/records/jsonValue'

/** The page that signs in is another one; this tab keeps what was to be saved. */
const KEY = 'QIVORA_PENDING_STUDY'

/** A position of the game on the board, by the way to it, and the move that was played there. */
export interface PendingCard {
  path: string[]
  played: string | null
}

export function keepPendingCards(cards: readonly PendingCard[]): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify(cards))
  } catch (error) {
    console.warn("[study] The cards can't wait for the login", error)
  }
}

/** They are handed out once. */
export function takePendingCards(): PendingCard[] {
  try {
    const text = sessionStorage.getItem(KEY)
    sessionStorage.removeItem(KEY)
    const cards: unknown = text && JSON.parse(text)
    return Array.isArray(cards) ? cards.filter(isPendingCard) : []
  } catch {
    return []
  }
}

function isPendingCard(card: unknown): card is PendingCard {
  return isJsonObject(card) && Array.isArray(card.path)
}
