import { detectBrowserLanguage, isSupportedLanguage } from '@/stores/settings/languages'

/** The application's language where it has been chosen, else one that the platform's own tells. */
export function loginPageLanguage(chosen: string | null, platformLanguage: string): string {
  if (isSupportedLanguage(chosen)) return chosen
  if (isSupportedLanguage(platformLanguage)) return platformLanguage
  return detectBrowserLanguage(platformLanguage.split('-')[0])
}
