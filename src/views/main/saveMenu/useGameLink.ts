/*
 * Shares the game on the board by the best link it can have. A saved record, or somebody else's
 * that is only read, gets its cloud link; a signed-in user with an unsaved game is sent to the
 * save dialog first; without an account the link carries the moves themselves. That last way first
 * asks about what would be lost, and remembers in the tab when the user accepts it.
 */
import { showFailToast, showToast } from 'vant'
import type { Xiangqi } from '@/core/game/xiangqi'
import { translate } from '@/locales'
import { goLogin } from '@/services/loginPage'
import { keepInTab, readFromTab } from '@/services/tabNotes'
import { useAuthStore } from '@/stores/auth'
import { type Answer, answerTo } from '@/ui/popups/confirmed'
import type { CloudRecord } from '../record/useCloudRecord'
import { type LossReason, mainlineUrl, mainlineUrlLossReasons } from './mainlineLink'

/** Set once the user has chosen, in this tab, to share the moves alone. */
const MAINLINE_OK_KEY = 'QIVORA_SHARE_MAINLINE_OK'

/** The toast comes before the dialog that it explains. */
const ABOVE_DIALOGS = 5000

export type LinkedRecord = Pick<
  CloudRecord,
  'currentRecordId' | 'readonlyRecord' | 'openSaveDialog' | 'copyCloudShareLink'
>

/** The link by which others open the game on the board: to all of it where it is saved. */
export function useGameLink(game: Xiangqi, record: LinkedRecord) {
  const auth = useAuthStore()

  async function shareRecordLink(): Promise<void> {
    // A record that is only read can be linked without signing in. An own one needs both the login
    // and an id.
    if (record.readonlyRecord.value || (auth.isLoggedIn && record.currentRecordId.value)) {
      await record.copyCloudShareLink()
    } else if (!auth.isLoggedIn) {
      await shareMainline()
    } else {
      // The copying is handed to the dialog, since there is no record to link before the game is
      // saved.
      record.openSaveDialog(record.copyCloudShareLink)
      showToast({
        message: translate('gui.share.saveBeforeShare'),
        position: 'top',
        zIndex: ABOVE_DIALOGS,
      })
    }
  }

  async function shareMainline(): Promise<void> {
    const reasons = mainlineUrlLossReasons(game)
    // Nothing to lose means no question. An earlier acceptance covers all later losses in this
    // tab, also of other kinds.
    if (reasons.length > 0 && !isMainlineAccepted()) {
      const answer = await askAboutLoss(reasons)
      if (answer === 'confirm') await goLogin({ redirect: '/', pendingAction: 'shareRecord' })
      // Signing in and cancelling both end here with nothing copied; only the choice of the moves
      // alone goes on.
      if (answer !== 'other') return
      acceptMainline()
    }
    await copyMainlineUrl()
  }

  async function copyMainlineUrl(): Promise<void> {
    try {
      // The browser may refuse the clipboard, or not offer it at all on an insecure page. Both end
      // in the catch and its toast.
      await navigator.clipboard.writeText(mainlineUrl(game))
      showToast({ message: translate('gui.share.moveListUrlCopiedMainline'), position: 'top' })
    } catch (error) {
      console.warn('[share] The link was not copied', error)
      showFailToast({ message: translate('liveRecognition.toast.copyFailed'), position: 'top' })
    }
  }

  return { shareRecordLink }
}

function askAboutLoss(reasons: readonly LossReason[]): Promise<Answer> {
  // For comments and long this looks up gui.share.lossy.comments and gui.share.lossy.long, so a
  // new reason needs a text under its own name.
  const named = reasons.map((reason) => translate(`gui.share.lossy.${reason}`))
  return answerTo({
    title: translate('gui.share.lossy.title'),
    message: translate('gui.share.lossy.message', {
      reasons: named.join(translate('gui.share.lossy.sep')),
    }),
    confirmText: translate('gui.share.lossy.login'),
    otherText: translate('gui.share.lossy.mainline'),
  })
}

const isMainlineAccepted = () => readFromTab(MAINLINE_OK_KEY) === 1
const acceptMainline = () => keepInTab(MAINLINE_OK_KEY, 1)
