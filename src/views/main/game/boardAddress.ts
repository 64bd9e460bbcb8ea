import { showFailToast } from 'vant'
import type { RouteLocationNormalized } from 'vue-router'
import { ValidateFen } from '@/core/board/position'
import type { Xiangqi } from '@/core/game/xiangqi'
import { translate } from '@/locales'

/** The position that an address names, with moves behind it where it has some; "" without one. */
export function fenOfRoute({ params }: Pick<RouteLocationNormalized, 'params'>): string {
  const { fen } = params
  return Array.isArray(fen) ? fen.join('/') : (fen ?? '')
}

/** Starts a game from an address's position. False for a text that is none; then the game stays. */
export function loadFen(game: Xiangqi, fen: string): boolean {
  if (!ValidateFen(fen)) {
    showFailToast(translate('gui.fenInvalid'))
    return false
  }
  try {
    game.newGame(fen)
  } catch {
    // A move can't be played. The ones before it stand on the board.
    showFailToast(translate('gui.fenInvalid'))
  }
  return true
}
