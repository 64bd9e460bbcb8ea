import { showFailToast } from 'vant'
import { watch } from 'vue'
import { type RouteLocationNormalized, useRoute, useRouter } from 'vue-router'
import { translate } from '@/locales'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { fenOfRoute } from './game/boardAddress'

/**
 * Follows the address, which may name another position while the screen is shown or kept alive
 * behind another one. An address that comes back unchanged changes nothing on the board.
 */
export function useBoardAddress({ loadFenFromUrl }: { loadFenFromUrl: (fen: string) => void }) {
  const route = useRoute()
  const router = useRouter()
  let shownFen = fenOfRoute(route)

  watch(() => route.fullPath, applyRouteChange)
  if (namesRecord()) refuseRecord()

  function namesRecord(): boolean {
    return BOARD_ROUTE_NAMES.has(route.name) && route.name !== 'main'
  }

  /** Records can't be opened yet, and the board shows another game than the address would say. */
  function refuseRecord(): void {
    showFailToast(translate('gui.record.loadFailed'))
    void router.replace('/')
  }

  function applyRouteChange(): void {
    if (!BOARD_ROUTE_NAMES.has(route.name)) return
    if (namesRecord()) return refuseRecord()
    const fen = fenOfRoute(route)
    if (fen === shownFen) return
    shownFen = fen
    if (fen) loadFenFromUrl(fen)
  }

  function routeWillReplaceBoard(to: RouteLocationNormalized): boolean {
    const fen = fenOfRoute(to)
    return fen !== '' && fen !== shownFen
  }

  /** The board has left the position that the address names. */
  function clearUrlFen(): void {
    if (shownFen && fenOfRoute(route)) void router.replace('/')
  }

  return { routeWillReplaceBoard, clearUrlFen }
}
