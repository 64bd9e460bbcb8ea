import { awaitTexts } from '@/locales/fetchTexts'
import { requestBuiltInPictures } from '@/board/skins/builtInPictures'
import { readStoredText } from '@/services/keyValueStorage'
import { SETTINGS_KEY } from '@/services/storedSettings'
import { firstLanguage } from '@/stores/settings/languages'

/**
 * In a release this runs before the application's other scripts have arrived, so that what these need
 * first is on its way with them.
 */
export const firstTexts = awaitTexts(firstLanguage())
requestBuiltInPictures()

// Who was here before may have chosen another place for the board, and a link may lead to another screen.
if (readStoredText(SETTINGS_KEY) !== null || /^#\/./.test(location.hash)) {
  document.querySelector('.start-up-board')?.remove()
}
