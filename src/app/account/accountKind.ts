export type AccountKind = 'phone' | 'email'

const PHONE = /^1\d{10}$/
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** What a name to sign in with is; null when it is neither. */
export function accountKind(account: string): AccountKind | null {
  if (PHONE.test(account)) return 'phone'
  return EMAIL.test(account) ? 'email' : null
}
