export type AccountKind = 'phone' | 'email'

export const SHORTEST_PASSWORD = 6
export const NICKNAME_LENGTH = { least: 2, most: 16 } as const

/** Letters of any script with their marks, digits and the underscore. */
const NICKNAME = /^[\p{L}\p{M}\p{N}_]+$/u

const PHONE = /^1\d{10}$/
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/
/** Mail programs leave these out: one mailbox would have any number of addresses with them. */
const LEFT_OUT_IN_MAIL = /[()<>"\p{Default_Ignorable_Code_Point}]|\.$/u

/** Lengths count as screens count them. */
export function isNickname(text: string): boolean {
  const nickname = text.trim()
  const { least, most } = NICKNAME_LENGTH
  return nickname.length >= least && nickname.length <= most && NICKNAME.test(nickname)
}

/** What a name to sign in with is; null when it is neither. */
export function accountKind(account: string): AccountKind | null {
  if (PHONE.test(account)) return 'phone'
  return isEmail(account) ? 'email' : null
}

/** Full-width letters and their like are read as the plain ones on the way to the mailbox. */
function isEmail(account: string): boolean {
  return (
    EMAIL.test(account) && !LEFT_OUT_IN_MAIL.test(account) && account === account.normalize('NFKC')
  )
}
