export const LEGAL_PAGES = {
  agreement: '/legal/agreement.html',
  privacy: '/legal/privacy.html',
  privacyByLocale: new Map([
    ['zh-TW', '/legal/privacy-zh-TW.html'],
    ['en-US', '/legal/privacy-en.html'],
    ['vi-VN', '/legal/privacy-vi.html'],
  ]),
}

/** The agreement has all languages on one page, which begins with simplified Chinese. */
const AGREEMENT_PARTS = new Map([
  ['zh-TW', '#zh-TW'],
  ['en-US', '#en'],
  ['vi-VN', '#vi'],
])

export function legalPageUrl(kind: 'privacy' | 'agreement', locale: string): string {
  if (kind === 'agreement') return LEGAL_PAGES.agreement + (AGREEMENT_PARTS.get(locale) ?? '')
  return LEGAL_PAGES.privacyByLocale.get(locale) ?? LEGAL_PAGES.privacy
}
