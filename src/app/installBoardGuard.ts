import type { Router } from 'vue-router'
import { useBoardGuardStore } from '@/stores/boardGuard'

/** An address that names another game asks before it takes the place of the one on the board. */
export function installBoardGuard(router: Router): void {
  const guard = useBoardGuardStore()
  router.beforeEach(async (to) => {
    const isWanted = guard.beginWay(to.path)
    if (!guard.provider?.willReplace(to)) return true
    const offerUndo = await guard.confirmReplacement('open', () => void router.push(to.fullPath))
    // The router itself drops a way that isn't wanted any more. Refused, it would take the new one back, too.
    if (!isWanted()) return true
    if (!offerUndo) return false
    const stop = router.afterEach((_to, _from, failure) => {
      stop()
      if (!failure) offerUndo()
    })
    return true
  })
}
