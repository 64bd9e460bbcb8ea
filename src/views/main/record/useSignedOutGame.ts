import { watch } from 'vue'
import { useAuthStore } from '@/stores/auth'
import { useBoardGuardStore } from '@/stores/boardGuard'
import type { CloudRecord } from './useCloudRecord'

export interface SignedOutGameOptions {
  record: Pick<CloudRecord, 'getOwnerId' | 'isDirty'>
  newGame: () => void
  flushLocalSave: () => void
}

/**
 * Whoever uses the computer next isn't shown what the last user has in their account. A game that isn't
 * wholly saved there stays on the board.
 */
export function useSignedOutGame({ record, newGame, flushLocalSave }: SignedOutGameOptions): void {
  const auth = useAuthStore()
  const guard = useBoardGuardStore()

  watch(
    () => auth.signedOut,
    (user) => {
      if (!user || record.getOwnerId() !== user || record.isDirty.value) return
      newGame()
      flushLocalSave()
      guard.dismissUndo()
    },
    { flush: 'sync' },
  )
}
