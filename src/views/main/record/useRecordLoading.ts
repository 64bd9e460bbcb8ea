import { showFailToast } from 'vant'
import { ref } from 'vue'
import { latestOnly } from '@/core/latestOnly'
import type { GameRecord } from '@/core/records/gameRecord'
import { type RecordReply, libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { isConsentRequiredError } from '@/services/consent'
import { HttpError } from '@/services/httpRequest'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { LibraryError } from '@/services/records/libraryError'
import { Telemetry } from '@/services/telemetry'
import type { ReadingSpec } from '@/stores/reading/readingRoutes'
import { requireLogin } from '@/stores/requireLogin'

const LONGEST_REPORT = 300

/** The reading through a list, of which the record to open may be a part. */
export interface ReadingSteps {
  /** The record that an address asks for; null where there is none. */
  resolveReadingTarget: (target: ReadingSpec) => Promise<string | null>
  isReadingTargetCurrent: (id: string) => boolean
  readQueuedRecord: (id: string) => Promise<RecordReply>
  /** The record was read ahead, and may have changed at another device since. */
  isQueuedLong: (id: string) => boolean
  readingLoaded: (id: string, record?: GameRecord) => void
  cancelReadingRequests: () => void
  /** The record counts as read lately. */
  noteRecentView: (id: string) => void
}

export interface RecordLoadingOptions {
  reading: ReadingSteps
  /** The board shows this record, and nothing speaks against leaving it so. */
  isOnBoard: (id: string) => boolean
  /** The record on the board stays: what waits is saved, and what is new elsewhere is shown. */
  followRecord: () => void
  flushAutoSave: () => Promise<void>
  /** These two answer false, and leave the board alone, when the game can't be read. */
  showOwnRecord: (record: GameRecord) => boolean
  enterReadonlyRecord: (record: GameRecord, token?: string) => boolean
  applyPathQuery: (path: string) => void
  /** The game that was asked for is on the board. */
  onRecordShown?: (record: GameRecord) => void
}

export interface LoadCloudRecordOptions {
  /** The ticket of a load that has begun already. */
  isLatest?: () => boolean
  read?: (id: string) => Promise<RecordReply>
  /** Asked before the record reaches the board: the user may want another one by then. */
  canApply?: () => boolean
  /** The moves down to the position to show. */
  path?: string
  onLoaded?: (record: GameRecord) => void
}

/** Opens records on the board. Only the last one that was asked for gets there. */
export function useRecordLoading(options: RecordLoadingOptions) {
  const { reading, isOnBoard, flushAutoSave, showOwnRecord, enterReadonlyRecord, applyPathQuery } =
    options
  const recordLoading = ref(false)
  const recordLoadFailed = ref(false)
  const loads = latestOnly()

  function beginRecordLoad(): () => boolean {
    recordLoadFailed.value = false
    recordLoading.value = true
    return loads.begin()
  }

  function finishRecordLoad(isLatest: () => boolean): void {
    if (isLatest()) recordLoading.value = false
  }

  function failRecordLoad(isLatest: () => boolean): void {
    if (isLatest()) recordLoadFailed.value = true
  }

  function cancelRecordLoad(): void {
    loads.cancel()
    recordLoading.value = false
    recordLoadFailed.value = false
  }

  /** Whoever opens a record after this one makes its answer void. */
  async function load({ isLatest, canApply = () => true, entry, read, show }: Load): Promise<void> {
    const isCurrent = () => isLatest() && canApply()
    try {
      await flushAutoSave()
      if (!isCurrent()) return
      const { data: reply } = await read()
      if (!isCurrent()) return
      if (reply.code === 0 && reply.data && show(reply.data)) {
        options.onRecordShown?.(reply.data)
        return
      }
      failRecordLoad(isLatest)
      // The server shows most games to their owner alone. A shared one has an address for everybody.
      if (reply.code !== 0 && entry !== 'shared') requireLogin({ redirect: location.hash.slice(1) })
    } catch (error) {
      reportLoadFailure(error, entry)
      if (isCurrent()) failRecordLoad(isLatest)
    } finally {
      finishRecordLoad(isLatest)
    }
  }

  function loadCloudRecord(
    id: string,
    { isLatest = beginRecordLoad(), read, canApply, path, onLoaded }: LoadCloudRecordOptions = {},
  ): Promise<void> {
    return load({
      isLatest,
      canApply,
      entry: read ? 'reading' : 'detail',
      read: () => (read ?? libraryRecordsApi.detail)(id),
      show(record) {
        if (!showRecord(record)) return false
        if (path) applyPathQuery(path)
        onLoaded?.(record)
        return true
      },
    })
  }

  function loadSharedRecord(token: string): Promise<void> {
    return load({
      isLatest: beginRecordLoad(),
      entry: 'shared',
      read: () => gameRecordsApi.getShared(token),
      show: (record) => showRecord(record, token),
    })
  }

  function showRecord(record: GameRecord, token?: string): boolean {
    if (record.meta.variant === 'jieqi') {
      showFailToast(translate('jieqiUi.import.unsupported'))
      return false
    }
    const isShown = record.is_owner ? showOwnRecord(record) : enterReadonlyRecord(record, token)
    if (isShown) reading.noteRecentView(record.id)
    return isShown
  }

  /** Opens what an address asks for. */
  async function openRouteTarget(target: ReadingSpec): Promise<void> {
    const isLatest = beginRecordLoad()
    const id = await reading.resolveReadingTarget(target)
    if (!isLatest()) return
    if (id && isOnBoard(id) && !target.path) {
      reading.readingLoaded(id)
      options.followRecord()
    } else if (id) {
      const mayBeOld = reading.isQueuedLong(id)
      await loadCloudRecord(id, {
        isLatest,
        path: target.path,
        read: reading.readQueuedRecord,
        canApply: () => reading.isReadingTargetCurrent(id),
        onLoaded: (record) => reading.readingLoaded(id, record),
      })
      if (mayBeOld && isLatest()) options.followRecord()
    } else {
      failRecordLoad(isLatest)
      options.followRecord()
    }
    if (isLatest() && recordLoadFailed.value) reading.cancelReadingRequests()
    finishRecordLoad(isLatest)
  }

  return {
    recordLoading,
    recordLoadFailed,
    cancelRecordLoad,
    loadCloudRecord,
    loadSharedRecord,
    openRouteTarget,
  }
}

interface Load {
  isLatest: () => boolean
  canApply?: () => boolean
  /** Where the record is opened from, for reports. */
  entry: 'reading' | 'detail' | 'shared'
  read: () => Promise<RecordReply>
  /** Answers whether the board shows the record. */
  show: (record: GameRecord) => boolean
}

/** A server that isn't reached or that refuses is no fault of this page. */
function reportLoadFailure(error: unknown, entry: Load['entry']): void {
  if (error instanceof HttpError || error instanceof LibraryError) return
  if (isConsentRequiredError(error)) return
  const message = error instanceof Error ? `${error.name}: ${error.message}` : String(error)
  Telemetry.report('fatal', 'record_load', message.slice(0, LONGEST_REPORT), { entry })
}
