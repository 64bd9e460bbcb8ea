import { onMounted, onScopeDispose } from 'vue'
import { isLongAgo } from '@/core/isLongAgo'
import { isLocalId } from '@/core/records/localId'
import { LARGEST_PARTING_SAVE, updateWhileLeaving } from '@/services/records/updateWhileLeaving'
import { utf8Size } from '@/services/utf8'
import { useAuthStore } from '@/stores/auth'
import { useNetStore } from '@/stores/net'
import type { ManualSave } from './useManualSave'
import type { RecordIdentity } from './useRecordIdentity'
import type { RecordSaving } from './useRecordSaving'

export interface LeavingSaveOptions {
  identity: RecordIdentity
  manual: ManualSave
  saving: RecordSaving
  flushLocalSave: () => void
  /** The page is in front again, and something waits to be saved or may have happened elsewhere. */
  onReturn: () => void
}

/** Saves the last changes when the page goes away, and when it is only covered: phones may end it there. */
export function useLeavingSave(options: LeavingSaveOptions): void {
  const { identity, manual, saving, flushLocalSave, onReturn } = options
  const auth = useAuthStore()
  const net = useNetStore()
  let isLeaving = false
  let hiddenAt = 0

  function onPageHide(): void {
    isLeaving = true
    flushLocalSave()
    saving.cancelPendingAutoSave()
    const id = identity.currentRecordId.value
    if (!id || !saving.needsSaving() || manual.holdsChanges.value) return
    if (isLocalId(id)) void saving.autoSaveCloud()
    else sendPartingSave(id)
  }

  /** Where it can't go out, the copy on the device stays unsaved, and the next visit sends it. */
  function sendPartingSave(id: string): void {
    const board = saving.readBoard()
    const fits = utf8Size(JSON.stringify(board.content)) <= LARGEST_PARTING_SAVE
    if (!auth.accessToken || !net.online || !fits) return
    updateWhileLeaving(saving.nextPatch(id, board), auth.accessToken)
  }

  function onVisibilityChange(): void {
    if (document.visibilityState === 'visible') {
      isLeaving = false
      if (saving.needsSaving() || isLongAgo(hiddenAt)) onReturn()
    } else {
      hiddenAt = Date.now()
      if (!isLeaving) void saving.flushAutoSave()
    }
  }

  onMounted(() => {
    window.addEventListener('pagehide', onPageHide)
    document.addEventListener('visibilitychange', onVisibilityChange)
  })
  onScopeDispose(() => {
    window.removeEventListener('pagehide', onPageHide)
    document.removeEventListener('visibilitychange', onVisibilityChange)
  })
}
