import { showFailToast, showSuccessToast } from 'vant'
import { useRouter } from 'vue-router'
import type { GameRecord } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { translate } from '@/locales'
import { copyText } from '@/services/copyText'
import { platform } from '@/services/platform'
import { apiData } from '@/services/records/apiData'
import { collectionsApi } from '@/services/records/collectionsApi'
import { LibraryError, failureText, isUnanswered } from '@/services/records/libraryError'
import { recordRoute } from '@/stores/reading/readingRoutes'
import { type RequireLoginOptions, requireLogin } from '@/stores/requireLogin'
import type { RecordIdentity } from './useRecordIdentity'

export interface RecordSharingOptions {
  identity: RecordIdentity
  /** Puts the user's own copy of a shared game in that one's place. */
  openCopy: (copy: GameRecord) => Promise<void>
  /** Something was tried on the shared game. */
  hasTries: () => boolean
  /** Makes the shared game, with all that was tried on it, a new one that the device keeps. */
  makeOwnDraft: () => Promise<void>
}

/** Hands a game to others by its link, and takes over what others share. */
export function useRecordSharing(options: RecordSharingOptions) {
  const { identity, openCopy, hasTries, makeOwnDraft } = options
  const { currentRecordId, currentRecordMeta, readonlyRecord, identityTicket } = identity
  const router = useRouter()
  let isForking = false

  async function copyCloudShareLink(): Promise<void> {
    try {
      await copyText(readShareLink())
      showSuccessToast({ message: translate('gui.share.moveListUrlCopied'), position: 'top' })
    } catch (error) {
      const message = failureText(error, translate('liveRecognition.toast.copyFailed'))
      showFailToast({ message, position: 'top' })
    }
  }

  async function readShareLink(): Promise<string> {
    const id = currentRecordId.value
    if (isLocalId(id)) throw new LibraryError(translate('library.uploadFirst'))
    const shared = id ? await shareOwnRecord(id) : readonlyRecord.value
    if (shared?.share_token) return `${platform.APP_ORIGIN}/#/game/${shared.share_token}`
    // A featured game, or one that is shared with its collection, is open to everybody at its address.
    const foreign = readonlyRecord.value
    if (foreign) return `${platform.APP_ORIGIN}/#${recordRoute(foreign.id).path}`
    throw new LibraryError(translate('gui.share.linkFailed'))
  }

  /** Whoever has the link may read it from now on. Another device may have taken an earlier one back. */
  async function shareOwnRecord(id: string): Promise<Pick<GameRecord, 'share_token'>> {
    const failed = translate('gui.share.linkFailed')
    const known = await apiData(libraryRecordsApi.detail(id), failed).catch((error: unknown) => {
      if (!isUnanswered(error)) throw error
      return currentRecordMeta.value
    })
    if (known?.visibility === 'link' && known.share_token) return known
    const update = libraryRecordsApi.update({ id, visibility: 'link' })
    return apiData(update, failed)
  }

  async function forkReadonlyRecord(): Promise<void> {
    const shared = readonlyRecord.value
    if (!shared || isForking || !requireLogin(wayThroughLogin())) return
    const isSameRecord = identityTicket()
    const failed = translate('gui.readonly.saveFailed')
    isForking = true
    try {
      const copy = await apiData(collectionsApi.forkRecord(shared.id), failed)
      showSuccessToast({ message: translate('gui.readonly.saved'), position: 'top' })
      if (isSameRecord()) await openCopy(copy)
    } catch (error) {
      showFailToast({ message: failureText(error, failed), position: 'top' })
    } finally {
      isForking = false
    }
  }

  /**
   * After the login the user comes back to the shared game, and the copy is made then. What was tried on
   * it would be gone with this page, so with that it becomes a new game, which waits to be saved.
   */
  function wayThroughLogin(): RequireLoginOptions {
    if (hasTries()) return { pendingAction: 'saveRecord', beforeNavigate: makeOwnDraft }
    return { pendingAction: 'forkRecord', redirect: router.currentRoute.value.fullPath }
  }

  return { copyCloudShareLink, forkReadonlyRecord }
}
