import { showToast } from 'vant'
import { useRoute } from 'vue-router'
import { preparedEntries } from '@/library/importing/importEntry'
import { hasPendingImport } from '@/library/importing/pendingImportFlag'
import { translate } from '@/locales'
import { useAuthStore } from '@/stores/auth'
import type { BoardImport } from './useBoardImport'

/** Goes on with an import that had to wait until its user was signed in. */
export function usePendingImport({
  restoreCblSession,
  openLibraryImport,
}: Pick<BoardImport, 'restoreCblSession' | 'openLibraryImport'>) {
  const auth = useAuthStore()

  // Whoever comes back without having signed in finds the games again.
  const isBackFromLogin = 'pendingAction' in useRoute().query
  if (!isBackFromLogin && hasPendingImport()) void resumePendingImport(false, false)

  /** It starts by itself only right after the login. */
  async function resumePendingImport(fromLogin = true, announce = true): Promise<void> {
    const isResumed = await resume(fromLogin && auth.isLoggedIn).catch(() => false)
    if (isResumed || !announce) return
    showToast({ message: translate('library.importFlow.expired'), position: 'top' })
  }

  async function resume(autoStart: boolean): Promise<boolean> {
    const { takePendingImport } = await import('@/library/importing/pendingImport')
    const pending = await takePendingImport()
    if (!pending) return false
    if (pending.kind === 'book') {
      const { file, selection, reading } = pending
      return restoreCblSession(file, { selection, reading, autoImport: autoStart })
    }
    const { readTextRecords } = await import('@/core/formats/readRecordFile')
    openLibraryImport({
      preparedEntries: preparedEntries(pending.entries, readTextRecords),
      initialKeepStructure: pending.keepStructure,
      autoStart,
    })
    return true
  }

  return { resumePendingImport }
}
