/*
 * Brings a typed phone number or e-mail address into the one form used for lookups, and names the
 * column that holds it.
 */
import { type AccountKind, accountKind } from '@/core/accountRules'
import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'

/** What an account is found by, and where its codes go. */
export interface Address {
  kind: AccountKind
  value: string
}

const LONGEST_ADDRESS = 254

export function readAddress(kind: AccountKind, text: string): Address {
  const value = text.trim().toLowerCase()
  // An e-mail address sent to a phone route is refused here too.
  if (value.length > LONGEST_ADDRESS || accountKind(value) !== kind) {
    throw new Refusal('accountInvalid')
  }
  return { kind, value }
}

export function addressColumn({ kind }: Address): SqlText {
  return kind === 'email' ? sql`email` : sql`phone`
}
