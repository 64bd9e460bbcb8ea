import { type Ref, watch } from 'vue'
import { handBoardsTo, isOnDevice, leaveBoardToOwner, type Visitor } from '@/services/keptBoards'
import { useAuthStore } from '@/stores/auth'
import { useBoardGuardStore } from '@/stores/boardGuard'
import { draftOf } from './recordInfo'
import type { CloudRecord } from './useCloudRecord'

export interface SignedOutGameOptions {
  record: Pick<
    CloudRecord,
    | 'ownerId'
    | 'currentRecordId'
    | 'isDirty'
    | 'currentRecordMeta'
    | 'gameOnBoard'
    | 'resetCloudRecord'
    | 'setDraft'
  >
  /** Nothing has happened on the board yet. */
  isEmpty: Readonly<Ref<boolean>>
  /** Somebody would miss the game. */
  isAtStake: Readonly<Ref<boolean>>
  /** The game on the board is kept nowhere else. */
  keepNothing: () => void
  newGame: () => void
  flushLocalSave: () => void
}

/**
 * Whoever uses the computer next isn't shown what the last user has in their account. A record leaves the board
 * when its user signs out, and comes back with them if something of it isn't saved. Any other game stays until
 * somebody else signs in, and so does each game of an account that is deleted. What was played before anybody
 * signed in belongs to the first who does.
 */
export function useSignedOutGame(options: SignedOutGameOptions): void {
  const { record, keepNothing, newGame, flushLocalSave } = options
  const { ownerId, currentRecordId } = record
  const auth = useAuthStore()
  const guard = useBoardGuardStore()

  watch(
    () => auth.signedOut,
    (user) => {
      if (!user || ownerId.value !== user || currentRecordId.value === null) return
      flushLocalSave()
      if (!record.isDirty.value || isOnDevice()) leaveBoardTo({ signedOut: user })
    },
    { flush: 'sync' },
  )
  watch(() => auth.user?.id, welcome, { flush: 'sync', immediate: true })
  watch(
    [record.gameOnBoard, () => (auth.user ? null : options.isAtStake.value)],
    ([game, isMissed], [gameBefore, wasMissed]) => {
      if (game !== gameBefore || !isMissed || wasMissed !== false) return
      // Whoever goes on from a few moves that the last user has left makes a game of their own.
      if (currentRecordId.value === null) ownerId.value = null
    },
  )
  watch(
    ownerId,
    (_, before) => {
      // Another game has taken the board. Nobody but its user can give up the last one.
      if (before && before !== auth.user?.id && !auth.deleted.includes(before)) leaveBoardToOwner()
    },
    { flush: 'sync' },
  )
  watch(
    () => auth.deleted,
    (users) => {
      if (!ownerId.value || !users.includes(ownerId.value)) return
      if (currentRecordId.value === null) {
        ownerId.value = null
      } else {
        const draft = draftOf(record.currentRecordMeta.value)
        record.resetCloudRecord()
        record.setDraft(draft)
        keepNothing()
      }
      flushLocalSave()
    },
    { flush: 'sync' },
  )

  function welcome(user: string | undefined): void {
    const isRecord = currentRecordId.value !== null
    // What is begun after a user has gone isn't theirs.
    if (!user && !isRecord && options.isEmpty.value) ownerId.value = null
    if (!user || user === ownerId.value) return
    if (ownerId.value === null) {
      if (!isRecord) ownerId.value = user
      return
    }
    // The last session may have ended by itself. Its game waits on the device for its user.
    flushLocalSave()
    leaveBoardTo({ id: user })
  }

  function leaveBoardTo(visitor: Visitor): void {
    handBoardsTo({ ...visitor, deleted: auth.deleted })
    newGame()
    guard.dismissUndo()
  }
}
