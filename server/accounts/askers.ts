import type { Context } from 'hono'
import { type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Services } from '../services'
import { type Address, addressColumn } from './address'
import { type Allowance, countUse, resetUses, takeBackUse } from './allowances'
import { hashNetwork } from './hashNetwork'

/**
 * Somebody who wants to sign in to an account. A client from a network where the account was used before has limits
 * of its own, so that strangers can't lock the owner out.
 */
export interface Asker {
  address: Address
  isStranger: boolean
  /** The first sign-in from there, which stays the same after further ones; of strangers the network. */
  id: string
}

export async function findAsker(
  c: Context,
  { database, secrets, addressOf }: Services,
  address: Address,
): Promise<Asker> {
  const network = hashNetwork(secrets.networks, addressOf(c))
  const earlier = await firstRow<{ id: string }>(
    database,
    sql`SELECT sign_ins.id FROM sign_ins JOIN users ON users.id = user_id
        WHERE ${addressColumn(address)} = ${address.value} AND network_hash = ${network}
        ORDER BY sign_ins.created_at, sign_ins.id LIMIT 1`,
  )
  return { address, isStranger: !earlier, id: earlier?.id ?? network }
}

/** By what an asker's own uses of an account are counted. */
export function askerName({ address, id }: Asker): string {
  return `${address.value}, by ${id}`
}

/**
 * Strangers share what an account allows: counted one by one, enough of them would get in. A single one may
 * use up only a part of it, or the owner couldn't sign in on a new network.
 */
const PARTS = {
  'codes to an address': 'codes to an address for one stranger',
  'sign-in to an account': 'sign-in to an account by one stranger',
} satisfies Partial<Record<Allowance, Allowance>>

type Shared = keyof typeof PARTS

export async function countShared(database: Database, allowance: Shared, asker: Asker) {
  const [part, whole = part] = usesOf(allowance, asker)
  const count = await countUse(database, ...part)
  return count.isExceeded || whole === part ? count : countUse(database, ...whole)
}

export async function resetShared(database: Database, allowance: Shared, asker: Asker) {
  for (const use of usesOf(allowance, asker)) await resetUses(database, ...use)
}

export async function takeBackShared(database: Database, allowance: Shared, asker: Asker) {
  for (const use of usesOf(allowance, asker)) await takeBackUse(database, ...use)
}

/** The allowances that one try uses up, each with the name by which it is counted. */
function usesOf(allowance: Shared, asker: Asker): [Allowance, string][] {
  const own = askerName(asker)
  if (!asker.isStranger) return [[allowance, own]]
  return [
    [PARTS[allowance], own],
    [allowance, asker.address.value],
  ]
}
