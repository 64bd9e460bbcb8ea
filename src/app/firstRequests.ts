import { awaitTexts } from '@/locales/fetchTexts'
import { requestBuiltInPictures } from '@/board/skins/builtInPictures'
import { firstLanguage } from '@/stores/settings/languages'

/**
 * In a release this runs before the application's other scripts have arrived, so that what these need
 * first is on its way with them.
 */
export const firstTexts = awaitTexts(firstLanguage())
requestBuiltInPictures()
