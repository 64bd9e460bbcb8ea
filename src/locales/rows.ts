import { type Language, SUPPORTED_LANGUAGES } from '@/core/languages'

/**
 * One text in every language, in the order of `SUPPORTED_LANGUAGES`. `{name}` stands for an
 * argument, and " | " parts the singular from the plural. A brace, bar or at sign that should be
 * shown is written as `{'@'}`.
 */
export type MessageRow = readonly [zhCN: string, zhTW: string, enUS: string, viVN: string]

export interface MessageRows {
  readonly [segment: string]: MessageRow | MessageRows
}

/** The texts of one language: the shape that the message formatter reads. */
export interface MessageTexts {
  [segment: string]: string | MessageTexts
}

const isRow = (entry: MessageRow | MessageRows): entry is MessageRow => Array.isArray(entry)

export function textsOf(rows: MessageRows, locale: Language): MessageTexts {
  const column = SUPPORTED_LANGUAGES.indexOf(locale)
  const texts: MessageTexts = {}
  for (const [segment, entry] of Object.entries(rows)) {
    texts[segment] = isRow(entry) ? (entry[column] ?? '') : textsOf(entry, locale)
  }
  return texts
}

export function textsByLocale(rows: MessageRows): Record<Language, MessageTexts> {
  return {
    'zh-CN': textsOf(rows, 'zh-CN'),
    'zh-TW': textsOf(rows, 'zh-TW'),
    'en-US': textsOf(rows, 'en-US'),
    'vi-VN': textsOf(rows, 'vi-VN'),
  }
}
