import { showFailToast } from 'vant'
import type { RouteLocationNormalized } from 'vue-router'
import { ValidateFen } from '@/core/board/position'
import type { Xiangqi } from '@/core/game/xiangqi'
import { translate } from '@/locales'
import { type ReadingSpec, readingSpecFromRoute } from '@/stores/reading/readingRoutes'

/** What an address of the analysis screen asks for. */
export type BoardTarget =
  | { kind: 'nothing' }
  | { kind: 'position'; fen: string }
  /** Somebody shares a game by this token. */
  | { kind: 'shared'; token: string }
  /** A record, or a place in a list of them. */
  | { kind: 'record'; spec: ReadingSpec }

export function boardTarget(route: RouteLocationNormalized): BoardTarget {
  const { token } = route.params
  if (typeof token === 'string' && token) return { kind: 'shared', token }
  const fen = fenOfRoute(route)
  if (fen) return { kind: 'position', fen }
  const spec = readingSpecFromRoute(route)
  const isAsking = route.name !== 'main' || spec.recordId !== null || spec.spec !== null
  return isAsking ? { kind: 'record', spec } : { kind: 'nothing' }
}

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

/** The lists of games, from which another one may be opened. */
export function isLibraryPath(path: string): boolean {
  return /^\/(records|study)(\/|\?|$)|^\/collection\//.test(path)
}

/** Whether an address opens a game out of the library, where it is read more often than changed. */
export function opensFromLibrary({ name, query }: RouteLocationNormalized): boolean {
  return (name !== 'main' && name !== 'sharedGame') || Boolean(query.ctx)
}
