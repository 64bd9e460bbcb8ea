/*
 * Picks the configured notice if it is active and styled as a dialog, and remembers which notices
 * were shown and when. Callers ask shouldPopDialogNotice first and report with markNoticeShown
 * afterwards; the record is shared between the two and kept in storage.
 */
import { computed, ref } from 'vue'
import { isJsonObject } from '@/core/records/jsonValue'
import { i18n } from '@/locales'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'
import {
  type SeenNotices,
  isNoticeActive,
  noticeStyle,
  noticeTexts,
  rememberNoticeShown,
  shouldShowNotice,
} from '@/services/notices'
import { useClientConfigStore } from '../clientConfig'

const SEEN_KEY = 'client_config.notice_shown'

/** The server's announcement, where it wants a dialog, and when that was shown. */
export function useDialogNotice() {
  const clientConfig = useClientConfigStore()
  const seen = ref(readSeenNotices())

  const dialogNotice = computed(() => {
    const notice = clientConfig.config?.notice
    const isActive = isNoticeActive(notice, [], Date.now())
    return isActive && noticeStyle(notice) === 'dialog' ? notice : null
  })
  const noticeText = computed(() => noticeTexts(dialogNotice.value, i18n.global.locale.value))

  function shouldPopDialogNotice(): boolean {
    // A function rather than a computed value, so that the clock is read at each call.
    return shouldShowNotice(dialogNotice.value, seen.value, Date.now())
  }

  function markNoticeShown(id: string): void {
    if (!id) return
    seen.value = rememberNoticeShown(seen.value, id, Date.now())
    writeStoredJson(SEEN_KEY, seen.value)
  }

  return { dialogNotice, noticeText, shouldPopDialogNotice, markNoticeShown }
}

function readSeenNotices(): SeenNotices {
  const stored = readStoredJson(SEEN_KEY)
  // Anything in storage but an object counts as nothing seen yet. Times saved as text become
  // numbers, "5" turning into 5.
  if (!isJsonObject(stored)) return {}
  return Object.fromEntries(Object.entries(stored).map(([id, time]) => [id, Number(time)]))
}
