/*
 * Derives all it returns from one reading context, so a changed context updates the bar and the
 * menu together. An index below zero, or no context, means that nothing is read: there is then no
 * position and no way back, and the menu shows its plain text. The return route decides between
 * the menu's texts, and the label fills the one for a collection.
 */
import { type Ref, computed } from 'vue'
import { translate } from '@/locales'
import type { ReadingContext } from '@/stores/reading/readingContext'
import { readingReturnRoute } from '@/stores/reading/readingRoutes'
import { readingLabel } from './readingLabel'

/** What the bar above the board and the menu say of the list that is read. */
export function useReadingView(
  readingCtx: Readonly<Ref<ReadingContext | null>>,
  getCurrentRecordTitle: () => string,
) {
  const readingActive = computed(() => (readingCtx.value?.index ?? -1) >= 0)
  const readingPosText = computed(() => {
    const { index = -1, total = 0, items = [] } = readingCtx.value ?? {}
    if (index < 0) return ''
    // A total of 0 gives way to the items at hand: index 2 with five items reads "3/5", and with
    // none just "3".
    const count = total || items.length
    return count ? `${index + 1}/${count}` : `${index + 1}`
  })
  const readingCtxLabel = computed(() => (readingCtx.value ? readingLabel(readingCtx.value) : ''))
  const readingItemTitle = computed(() => {
    const { index = -1, items = [] } = readingCtx.value ?? {}
    return getCurrentRecordTitle() || (items[index]?.title ?? '')
  })
  const readingReturnLocation = computed(() =>
    readingCtx.value && readingActive.value ? readingReturnRoute(readingCtx.value) : null,
  )
  const recordsMenuText = computed(() => {
    if (!readingReturnLocation.value) return translate('gui.menu.records')
    return readingCtx.value?.source === 'collection'
      ? translate('gui.menu.backToBook', { title: readingCtxLabel.value })
      : translate('gui.menu.backToList')
  })

  return {
    readingActive,
    readingPosText,
    readingCtxLabel,
    readingItemTitle,
    readingReturnLocation,
    recordsMenuText,
  }
}
