/*
 * Builds the router and holds it at the update screen while an update is required. A guard covers
 * new navigations and a watcher covers the screen already shown; both send to the same route.
 */
import { watch } from 'vue'
import { type Router, type RouterHistory, createRouter } from 'vue-router'
import { useClientConfigStore } from '@/stores/clientConfig'
import { APP_ROUTES } from './appRoutes'
import { installBoardGuard } from './installBoardGuard'

/** The router over all screens. While the server requires an update it shows nothing but that. */
export function createAppRouter(history: RouterHistory): Router {
  const router = createRouter({ history, routes: APP_ROUTES })
  const clientConfig = useClientConfigStore()

  // The route's own name is let through first, or the redirect would meet this guard again without
  // end. Guards run in the order they were added, so this one comes before the board guard.
  router.beforeEach(
    (to) => to.name === 'updateRequired' || !clientConfig.updateRequired || UPDATE_SCREEN,
  )
  installBoardGuard(router)
  watch(
    () => clientConfig.updateRequired,
    (required) => {
      const { name } = router.currentRoute.value
      if (required && name !== 'updateRequired') void router.replace(UPDATE_SCREEN)
    },
  )
  return router
}

const UPDATE_SCREEN = { name: 'updateRequired' }
