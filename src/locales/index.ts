import { Locale } from 'vant'
import enUS from 'vant/es/locale/lang/en-US'
import viVN from 'vant/es/locale/lang/vi-VN'
import zhCN from 'vant/es/locale/lang/zh-CN'
import zhTW from 'vant/es/locale/lang/zh-TW'
import { createI18n } from 'vue-i18n'
import { isSupportedLanguage } from '@/core/languages'
import { catalogue } from './catalogue'
import type { MessageTexts } from './rows'

const DEFAULT_LOCALE = 'zh-CN'

const controlTexts = {
  'zh-CN': zhCN,
  'zh-TW': zhTW,
  'en-US': enUS,
  // The kit says "Hủy bỏ" where every button of ours says "Hủy".
  'vi-VN': { ...viVN, cancel: 'Hủy' },
}

// Typed by any code, since a stored language that nobody knows is applied too and falls back.
const messages: Record<string, MessageTexts> = catalogue

export const i18n = createI18n({
  legacy: false,
  locale: DEFAULT_LOCALE,
  fallbackLocale: DEFAULT_LOCALE,
  messages,
})

export function translate(key: string, named: Record<string, unknown> = {}): string {
  return i18n.global.t(key, named)
}

/** Puts the catalogue, the control kit's own texts and the document into one language. */
export function applyLocale(code: string): void {
  i18n.global.locale.value = code
  const controls = isSupportedLanguage(code) ? code : DEFAULT_LOCALE
  Locale.use(controls, controlTexts[controls])
  if (typeof document !== 'undefined') document.documentElement.lang = controls
}
