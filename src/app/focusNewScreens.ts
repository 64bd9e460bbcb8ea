import { type RouteLocationNormalized, type Router, START_LOCATION } from 'vue-router'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { focusHeading } from '@/ui/focusHeading'
import { painted } from '@/ui/painted'

/**
 * The focus goes with the screen in which it stood. The next one takes it at its heading, unless it has a
 * better place for it.
 */
export function focusNewScreens(router: Router): void {
  router.afterEach(async (to, from, failure) => {
    if (failure || from === START_LOCATION || screenOf(to) === screenOf(from)) return
    await painted()
    focusHeading()
  })
}

/** All addresses of the board show one screen. */
const screenOf = ({ name, path }: RouteLocationNormalized) =>
  BOARD_ROUTE_NAMES.has(name) ? '' : path
