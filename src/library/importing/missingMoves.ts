import { showFailToast } from 'vant'
import type { PlainMoveNode } from '@/core/types'
import { translate } from '@/locales'

/** What the top node of a game says about moves that weren't read. */
export type MissingMoves = Pick<PlainMoveNode, 'unplayed' | 'isCut'>

/** To find the place in the text. */
const LONG_ENOUGH_MS = 5000

export function illegalMoveText(move: string): string {
  return translate('gui.engineUnsupported.illegalMove', { move })
}

/** Null for a game that was read to its end. */
export function missingMovesText({ unplayed, isCut }: MissingMoves): string | null {
  if (unplayed) return illegalMoveText(unplayed)
  return isCut ? translate('gui.import.cutFile') : null
}

/** Nobody may take such a game for a whole one. Answers whether there was something to say. */
export function tellMissingMoves(game: MissingMoves): boolean {
  const message = missingMovesText(game)
  if (message) showFailToast({ message, duration: LONG_ENOUGH_MS })
  return message !== null
}
