import { showFailToast } from 'vant'
import { translate } from '@/locales'

/** To find the move in the text. */
const LONG_ENOUGH_MS = 5000

export function illegalMoveText(move: string): string {
  return translate('gui.engineUnsupported.illegalMove', { move })
}

/** For a game that ends in front of a move because it can't be played. */
export function showIllegalMove(move: string): void {
  showFailToast({ message: illegalMoveText(move), duration: LONG_ENOUGH_MS })
}
