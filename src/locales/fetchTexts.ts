import type { Language } from '@/core/languages'
import { includedTexts, languageFiles } from './languageFiles'
import type { MessageTexts } from './rows'

export interface LanguageTexts {
  language: Language
  texts: MessageTexts
}

const RETRY_MS = 2000

const requests = new Map<Language, Promise<LanguageTexts>>()

/** The texts of a language, which are fetched once. After a failure they can be asked for again. */
export function fetchTexts(language: Language): Promise<LanguageTexts> {
  const known = requests.get(language)
  if (known) return known
  const request = requestTexts(language)
  requests.set(language, request)
  request.catch(() => requests.delete(language))
  return request
}

/** The server has the file no more: asking again is in vain. */
export class MissingTextsError extends Error {
  override name = 'MissingTextsError'
}

/** For a page that has nothing to show without its texts: asks until they come, or are gone for good. */
export async function awaitTexts(language: Language): Promise<LanguageTexts> {
  for (;;) {
    try {
      return await fetchTexts(language)
    } catch (error) {
      if (error instanceof MissingTextsError) throw error
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    }
  }
}

async function requestTexts(language: Language): Promise<LanguageTexts> {
  const included = includedTexts[language]
  if (included) return { language, texts: included }
  const reply = await fetch(languageFiles[language] ?? '')
  if (reply.status === 404) throw new MissingTextsError(`There are no texts in ${language}`)
  if (!reply.ok) throw new Error(`The texts in ${language} didn't come: ${reply.status}`)
  return { language, texts: await reply.json() }
}
