import { type Language, isSupportedLanguage, languageFor } from '@/core/languages'

/** The application's language where it has been chosen, else one that the platform's own tells. */
export function loginPageLanguage(chosen: unknown, platformLanguage: string): Language {
  if (isSupportedLanguage(chosen)) return chosen
  if (isSupportedLanguage(platformLanguage)) return platformLanguage
  return languageFor(platformLanguage.split('-')[0] ?? '')
}
