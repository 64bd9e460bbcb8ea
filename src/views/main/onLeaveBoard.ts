import { onScopeDispose } from 'vue'
import { type RouteLocationNormalized, useRouter } from 'vue-router'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'

/**
 * Runs before the user goes from the board to another screen; an answer of false keeps them here. The
 * router's own guard of this kind belongs to one address, and the board's changes while it stays.
 */
export function onLeaveBoard(
  guard: (to: RouteLocationNormalized) => Promise<boolean | void> | void,
): void {
  const stop = useRouter().beforeEach((to, from) => {
    if (BOARD_ROUTE_NAMES.has(from.name) && !BOARD_ROUTE_NAMES.has(to.name)) return guard(to)
  })
  onScopeDispose(stop)
}
