import { fetchTexts } from '@/locales/fetchTexts'
import { firstLanguage } from '@/stores/settings/languages'

/** In a release this runs ahead of the application's scripts, so that the texts are on their way with them. */
export const firstTexts = fetchTexts(firstLanguage())
