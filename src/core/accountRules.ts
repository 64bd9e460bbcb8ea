export type AccountKind = 'phone' | 'email'

export const SHORTEST_PASSWORD = 6
export const NICKNAME_LENGTH = { least: 2, most: 16 } as const

const PHONE = /^1\d{10}$/
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** What a name to sign in with is; null when it is neither. */
export function accountKind(account: string): AccountKind | null {
  if (PHONE.test(account)) return 'phone'
  return EMAIL.test(account) ? 'email' : null
}
