import { awaitTexts } from '@/locales/fetchTexts'
import { readStoredSettings } from '@/services/storedSettings'
import { loginPageLanguage } from './loginPageLanguage'

const language = loginPageLanguage(readStoredSettings('ui_settings').language, navigator.language)

/** In a release this runs ahead of the page's scripts, so that the texts are on their way with them. */
export const firstTexts = awaitTexts(language)
