import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'

/** What an account is found by, and where its codes go. */
export interface Address {
  kind: 'email' | 'phone'
  value: string
}

const FORMS = {
  email: /^[^\s@]+@[^\s@]+\.[^\s@]+$/,
  phone: /^1\d{10}$/,
}

const LONGEST_ADDRESS = 254

export function readAddress(kind: Address['kind'], text: string): Address {
  const value = text.trim().toLowerCase()
  if (value.length > LONGEST_ADDRESS || !FORMS[kind].test(value)) {
    throw new Refusal('accountInvalid')
  }
  return { kind, value }
}

export function addressColumn({ kind }: Address): SqlText {
  return kind === 'email' ? sql`email` : sql`phone`
}
