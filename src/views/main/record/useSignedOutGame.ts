import { watch } from 'vue'
import { useAuthStore } from '@/stores/auth'
import { useBoardGuardStore } from '@/stores/boardGuard'
import { draftOf } from './recordInfo'
import type { CloudRecord } from './useCloudRecord'

export interface SignedOutGameOptions {
  record: Pick<
    CloudRecord,
    'getOwnerId' | 'isDirty' | 'currentRecordMeta' | 'resetCloudRecord' | 'setDraft'
  >
  /** The game on the board is kept nowhere else. */
  keepNothing: () => void
  newGame: () => void
  flushLocalSave: () => void
  leaveBoardBehind: () => void
}

/**
 * Whoever uses the computer next isn't shown what the last user has in their account. A game that isn't
 * wholly saved there stays on the board until somebody else signs in, and so does each game of an account
 * that is deleted.
 */
export function useSignedOutGame(options: SignedOutGameOptions): void {
  const { record, keepNothing, newGame, flushLocalSave, leaveBoardBehind } = options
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
  // The last session may have ended by itself. Its game waits on the device for its user.
  watch(
    () => auth.user?.id,
    (user) => {
      const owner = record.getOwnerId()
      if (!user || !owner || user === owner) return
      flushLocalSave()
      leaveBoardBehind()
      newGame()
      guard.dismissUndo()
    },
    { flush: 'sync' },
  )
  watch(
    () => auth.deleted,
    (user) => {
      if (!user || record.getOwnerId() !== user) return
      const draft = draftOf(record.currentRecordMeta.value)
      record.resetCloudRecord()
      record.setDraft(draft)
      keepNothing()
      flushLocalSave()
    },
    { flush: 'sync' },
  )
}
