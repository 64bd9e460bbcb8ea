/*
 * Puts the texts of all features together into one tree for each language. The message modules
 * hold their texts as rows for several languages, from which textsOf takes one language and
 * textsByLocale gives all of them by locale. The main texts and those of eight further features
 * are also exported separately, and withFeatures joins them into the catalogue.
 */
import type { Language } from '@/core/languages'
import { archiveImport } from './messages/archiveImport'
import { auth } from './messages/auth'
import { boardGuard } from './messages/boardGuard'
import { boardUi } from './messages/boardUi'
import { feedback } from './messages/feedback'
import { analysisScreen } from './messages/gui/analysisScreen'
import { appUpdate } from './messages/gui/appUpdate'
import { boardStates } from './messages/gui/boardStates'
import { desktopEngine } from './messages/gui/desktopEngine'
import { engineLoading } from './messages/gui/engineLoading'
import { gameAnalysis } from './messages/gui/gameAnalysis'
import { menuAndTour } from './messages/gui/menuAndTour'
import { movePanel } from './messages/gui/movePanel'
import { moveReview } from './messages/gui/moveReview'
import { openingBook } from './messages/gui/openingBook'
import { recordSharing } from './messages/gui/recordSharing'
import { saveImportExport } from './messages/gui/saveImportExport'
import { jieqiUi } from './messages/jieqiUi'
import { library } from './messages/library'
import { liveRecognition } from './messages/liveRecognition'
import { localSkin } from './messages/localSkin'
import { privacyUi } from './messages/privacyUi'
import { profile } from './messages/profile'
import { records } from './messages/records'
import { recordsUi } from './messages/recordsUi'
import { saveGame } from './messages/saveGame'
import { screenCapture } from './messages/screenCapture'
import { settings } from './messages/settings'
import { shellUi } from './messages/shellUi'
import { skinBrowser } from './messages/skinBrowser'
import { study } from './messages/study'
import { updates } from './messages/updates'
import { type MessageTexts, textsByLocale, textsOf } from './rows'

/**
 * These parts share one level, so a key has to be unique among all of them: where two have the
 * same, the later one wins silently.
 */
const gui = {
  ...analysisScreen,
  ...desktopEngine,
  ...engineLoading,
  ...openingBook,
  ...recordSharing,
  ...gameAnalysis,
  ...moveReview,
  ...movePanel,
  ...menuAndTour,
  ...saveImportExport,
  ...boardStates,
  ...appUpdate,
}

/**
 * The names here are the first part of a text's key: 'records.delete' is looked up under records,
 * 'gui.pgnMainLineOnly' under gui. Renaming one breaks each key that begins with it.
 */
const mainRows = {
  gui,
  records,
  study,
  settings,
  localSkin,
  skinBrowser,
  profile,
  auth,
  saveGame,
  screenCapture,
  updates,
  archiveImport,
  feedback,
}

export const messagesZhCN = textsOf(mainRows, 'zh-CN')
export const messagesZhTW = textsOf(mainRows, 'zh-TW')
export const messagesEnUS = textsOf(mainRows, 'en-US')
export const messagesViVN = textsOf(mainRows, 'vi-VN')

/**
 * Unlike the main texts, each of these holds every language, so a locale has to be picked before
 * use.
 */
export const libraryMessages = textsByLocale(library)
export const boardGuardMessages = textsByLocale(boardGuard)
export const recordsUiMessages = textsByLocale(recordsUi)
export const boardUiMessages = textsByLocale(boardUi)
export const jieqiUiMessages = textsByLocale(jieqiUi)
export const shellUiMessages = textsByLocale(shellUi)
export const privacyUiMessages = textsByLocale(privacyUi)
export const liveRecognitionMessages = textsByLocale(liveRecognition)

/**
 * Both arguments must mean the same language. The types can't tell one language's texts from
 * another's, so a mix-up would compile and show two languages side by side. The features come
 * after the main texts and would replace a main entry of the same name.
 */
const withFeatures = (main: MessageTexts, locale: Language): MessageTexts => ({
  ...main,
  library: libraryMessages[locale],
  boardGuard: boardGuardMessages[locale],
  recordsUi: recordsUiMessages[locale],
  boardUi: boardUiMessages[locale],
  jieqiUi: jieqiUiMessages[locale],
  shellUi: shellUiMessages[locale],
  privacyUi: privacyUiMessages[locale],
  liveRecognition: liveRecognitionMessages[locale],
})

/** Every text of the application, by language. */
export const catalogue: Record<Language, MessageTexts> = {
  'zh-CN': withFeatures(messagesZhCN, 'zh-CN'),
  'zh-TW': withFeatures(messagesZhTW, 'zh-TW'),
  'en-US': withFeatures(messagesEnUS, 'en-US'),
  'vi-VN': withFeatures(messagesViVN, 'vi-VN'),
}
