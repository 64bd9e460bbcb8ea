import { computed, ref, shallowRef } from 'vue'
import type { KestruneInfo } from '@/core/kestrune/info'
import { latestOnly } from '@/core/latestOnly'
import { recordToInfo } from '@/core/records/fileInfo'
import { translate } from '@/locales'
import { recordTitle } from '@/services/records/recordTitle'
import { useAuthStore } from '@/stores/auth'
import type { RecordInfo } from './recordInfo'

export type RecordIdentity = ReturnType<typeof useRecordIdentity>

/** Somebody else's game. What is tried on it reaches no record. */
export interface ReadonlyRecord extends RecordInfo {
  id: string
}

/** Which record the board shows: one of the user's own, somebody else's, or none. */
export function useRecordIdentity(firstOwner: string | null = null) {
  const auth = useAuthStore()
  const currentRecordId = ref<string | null>(null)
  const currentRecordMeta = shallowRef<RecordInfo | null>(null)
  /** Of a game that isn't saved yet. */
  const draftRecordMeta = shallowRef<Partial<RecordInfo> | null>(null)
  const readonlyRecord = shallowRef<ReadonlyRecord | null>(null)
  const currentRecordTitle = computed(() =>
    recordTitle(readonlyRecord.value ?? currentRecordMeta.value ?? draftRecordMeta.value ?? {}),
  )
  /** The game came from a file. */
  const isImported = computed(() => Boolean(draftRecordMeta.value?.meta?.source_file))
  /** The game is kept elsewhere, and not as one of the user's records. */
  const isTakenOver = computed(() => readonlyRecord.value !== null || isImported.value)
  /** Whose game it is; null for records of this device, and before anybody has signed in. */
  const ownerId = ref(firstOwner)
  const identities = latestOnly()

  /** Has the board belong to another record, or to none. */
  function changeIdentity(next: {
    id?: string
    info?: RecordInfo
    owner?: string | null
    shared?: ReadonlyRecord
  }): void {
    const { id = null, info = null, owner = auth.user?.id ?? null, shared = null } = next
    identities.cancel()
    currentRecordId.value = id
    currentRecordMeta.value = info
    draftRecordMeta.value = null
    readonlyRecord.value = shared
    ownerId.value = owner
  }

  /** What became known about the same record. */
  function changeInfo(patch: Partial<RecordInfo>): void {
    if (!currentRecordMeta.value) return
    currentRecordMeta.value = { ...currentRecordMeta.value, ...patch }
  }

  /** Names a game that isn't saved yet. */
  function setDraft(info: Partial<RecordInfo> | null): void {
    draftRecordMeta.value = info
  }

  /** What is known of the game where it belongs to no record: somebody else's goes on as a copy. */
  function describeDraft(): Partial<RecordInfo> | null {
    if (!readonlyRecord.value) return draftRecordMeta.value
    return { title: translate('gui.cloud.copyTitle', { title: currentRecordTitle.value }) }
  }

  /** What a file of the game says about it. */
  function getExportInfo(): KestruneInfo {
    return recordToInfo(
      currentRecordMeta.value ?? readonlyRecord.value ?? draftRecordMeta.value ?? {},
    )
  }

  return {
    currentRecordId,
    currentRecordTitle,
    currentRecordMeta,
    draftRecordMeta,
    readonlyRecord,
    isImported,
    isTakenOver,
    ownerId,
    /** Whoever waits takes one before. It tells whether the board still shows the same record. */
    identityTicket: identities.ticket,
    changeIdentity,
    changeInfo,
    setDraft,
    describeDraft,
    getExportInfo,
  }
}
