import { i18n } from './index'

/**
 * Addresses of whoever runs this installation, to be filled in before building. While one is
 * empty, the application leaves out the line or link that needs it.
 */
export const siteLinks = {
  /** Number of the QQ group that the Chinese texts name. */
  qqGroup: '',
  /** Invite link of the community that the other texts name. */
  communityInvite: '',
  /** A previous edition of this site that can open a position. */
  previousEdition: '',
  /** Home page of the library that reads and writes game records. */
  recordLibrary: '',
  /** Host of a service that shares installation packages, each behind a page of its own. */
  packagePages: '',
}

/** Where the previous edition opens a position; "" without one. */
export function previousEditionUrl(fen: string): string {
  return siteLinks.previousEdition && `${siteLinks.previousEdition}#/${encodeURI(fen)}`
}

/** Registrations of this site that its country wants to be seen, each with the address of the register. */
export const siteFilings: readonly { text: string; url: string }[] = []

/** What follows `settings.welcomeToJoin` and `gui.qqGroupInfo` in the current language. */
export function communityContact(): string {
  const chinese = i18n.global.locale.value.startsWith('zh')
  return chinese ? siteLinks.qqGroup : siteLinks.communityInvite
}
