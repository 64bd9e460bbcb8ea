import type { Router } from 'vue-router'
import { useBoardGuardStore } from '@/stores/boardGuard'

/** An address that names another game asks before it takes the place of the one on the board. */
export function installBoardGuard(router: Router): void {
  const guard = useBoardGuardStore()
  router.beforeEach(async (to) => {
    if (!guard.provider?.willReplace(to)) return true
    const offerUndo = await guard.confirmReplacement('open', () => void router.push(to.fullPath))
    if (!offerUndo) return false
    const stop = router.afterEach((_to, _from, failure) => {
      stop()
      if (!failure) offerUndo()
    })
    return true
  })
}
