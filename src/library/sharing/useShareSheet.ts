/*
 * Opens the sheet at once and loads the full record behind it. Texts and files are made from the
 * loaded game, so they are refused with a message until it is there. A link needs no game, but
 * waits for the same load, because that brings the record's version and sharing up to date. If the
 * server merely can't be reached, the link is made from what the list knows.
 */
import { showFailToast, showToast } from 'vant'
import { ref, shallowRef } from 'vue'
import { exportMoveListText } from '@/core/formats/moveListText'
import { toFileName } from '@/core/formats/exportFileName'
import { exportDhtmlXQ } from '@/core/formats/recordExport'
import type { GameRecord } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { recordToInfo } from '@/core/records/fileInfo'
import { i18n, type translate } from '@/locales'
import { copyText } from '@/services/copyText'
import { platform } from '@/services/platform'
import { apiData } from '@/services/records/apiData'
import { LibraryError, isUnanswered } from '@/services/records/libraryError'
import { showFailure } from '@/services/records/showFailure'
import { libraryRecordsApi } from '../libraryRecordsApi'
import { type DescribedGame, downloadGame } from './downloadGame'
import type { ShareTargetValue } from './shareTargets'

/** Shares a record of a list by its link, or passes its game on as a text or a file. */
export function useShareSheet(t: typeof translate) {
  const showShareSheet = ref(false)
  const sharedRecord = shallowRef<GameRecord | null>(null)
  let sharedGame: DescribedGame | null = null
  let isLoading = false
  // Kept apart from sharedGame, because copyLink needs to know how the load failed, not only that
  // there is no game.
  let load: Promise<DescribedGame | null> = Promise.resolve(null)

  async function shareRecord(record: GameRecord): Promise<void> {
    sharedRecord.value = record
    sharedGame = null
    isLoading = true
    showShareSheet.value = true
    load = loadGame(record)
    const game = await load.catch(() => null)
    // Another record was shared meanwhile. Its own call looks after sharedGame and isLoading, so
    // this late answer must not touch them.
    if (sharedRecord.value !== record) return
    sharedGame = game
    isLoading = false
  }

  async function loadGame(record: GameRecord): Promise<DescribedGame | null> {
    const loaded = await apiData(libraryRecordsApi.detail(record.id))
    // Done before the moves are read, so the link gets the current version even if the content
    // yields no tree and the result is null.
    takeSharing(record, loaded)
    const root = moveTreeFromContent(loaded.content)
    return root && { root, info: recordToInfo(loaded) }
  }

  async function onShareSheetSelect(target: ShareTargetValue): Promise<void> {
    const record = sharedRecord.value
    if (!record) return
    if (target === 'copyMoveListUrl') {
      await copyLink(record)
    } else if (sharedGame) {
      await passOn(target, sharedGame, recordExportBaseName(record))
    } else {
      showFailToast(t(`recordsUi.actions.${isLoading ? 'loading' : 'loadFailed'}`))
    }
  }

  async function copyLink(record: GameRecord): Promise<void> {
    // A local record has nothing on the server that a link could open.
    if (isLocalId(record.id)) {
      showFailToast(t('library.uploadFirst'))
      return
    }
    try {
      // Another device may have taken back the link that the list knows.
      const makeLink = () => recordLink(record, t('gui.share.linkFailed'))
      // copyText gets the promise and not the finished text, so it is called before the wait.
      // Browsers may refuse the clipboard when too much time has passed since the click.
      await copyText(load.catch(throwRefusal).then(makeLink))
      showToast(t('gui.share.moveListUrlCopied'))
    } catch (error) {
      showFailure(error, t('gui.share.linkFailed'))
    }
  }

  async function passOn(target: ShareTargetValue, game: DescribedGame, name: string) {
    const { root, info } = game
    switch (target) {
      case 'copyMoveList': {
        const language = i18n.global.locale.value
        const text = exportMoveListText(root, { language, origin: platform.APP_ORIGIN })
        return copyGame(text, t('gui.copied.moveList'))
      }
      case 'copyDhtml':
        return copyGame(exportDhtmlXQ(root, info), t('gui.copied.dhtml'))
      case 'downloadXQF':
        return downloadGame('xqf', game, name)
      case 'downloadCBR':
        return downloadGame('cbr', game, name)
      case 'downloadPGN':
        return downloadGame('pgn', game, name)
      // The targets that exist only for the game on the board end here without effect.
      default:
        return undefined
    }
  }

  async function copyGame(text: string, said: string): Promise<void> {
    try {
      await copyText(Promise.resolve(text))
      showToast(said)
    } catch (error) {
      console.warn('[library] Nothing was copied', error)
      showFailToast(t('liveRecognition.toast.copyFailed'))
    }
  }

  return { showShareSheet, shareRecord, onShareSheetSelect }
}

/** Only the server's word that there is no such game speaks against a link. */
function throwRefusal(error: unknown): void {
  // For other errors it returns, which turns the failed load into a fulfilled one, and the link is
  // made after all.
  if (error instanceof LibraryError && !isUnanswered(error)) throw error
}

/** The name of a record's file, without what file systems refuse. */
export function recordExportBaseName({ title }: Pick<GameRecord, 'title'>): string {
  return toFileName(title || 'qivora')
}

/** The link that opens the record for everybody who has it. It makes a private record readable. */
async function recordLink(record: GameRecord, failure: string): Promise<string> {
  // A record that is already shared and has its token needs no further request.
  if (record.visibility !== 'link' || !record.share_token) {
    const { id, version } = record
    const patch = { id, visibility: 'link', version } as const
    const shared = await apiData(libraryRecordsApi.update(patch), failure)
    // An answer without a visibility counts as 'link'. Otherwise takeSharing would keep the former
    // value, and the next call would ask the server again.
    takeSharing(record, { ...shared, visibility: shared.visibility || 'link' })
  }
  if (!record.share_token) throw new Error('The server gave no link')
  return `${platform.APP_ORIGIN}/#/game/${record.share_token}`
}

/**
 * Changes the record of the list itself, so that sharing it again starts from the new state. The
 * version is always taken over, while an empty visibility or token leaves the known one in place.
 */
function takeSharing(record: GameRecord, known: GameRecord): void {
  record.version = known.version
  record.visibility = known.visibility || record.visibility
  record.share_token = known.share_token || record.share_token
}
