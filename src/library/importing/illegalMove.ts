import { showFailToast } from 'vant'
import { translate } from '@/locales'

/** To find the move in the text. */
const LONG_ENOUGH_MS = 5000

export function illegalMoveText(move: string): string {
  return translate('gui.engineUnsupported.illegalMove', { move })
}

/** For a game with a move that can't be played, where most of them end. */
export function showIllegalMove(move: string): void {
  showFailToast({ message: illegalMoveText(move), duration: LONG_ENOUGH_MS })
}
