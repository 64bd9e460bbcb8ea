export const LEGAL_PAGES = {
  agreement: '/legal/agreement.html',
  privacy: '/legal/privacy.html',
  privacyByLocale: new Map([
    ['zh-TW', '/legal/privacy-zh-TW.html'],
    ['en-US', '/legal/privacy-en.html'],
    ['vi-VN', '/legal/privacy-vi.html'],
  ]),
}

/** The agreement exists in one language only. */
export function legalPageUrl(kind: 'privacy' | 'agreement', locale: string): string {
  if (kind === 'agreement') return LEGAL_PAGES.agreement
  return LEGAL_PAGES.privacyByLocale.get(locale) ?? LEGAL_PAGES.privacy
}
