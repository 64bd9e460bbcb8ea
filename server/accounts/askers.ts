import { createHmac } from 'node:crypto'
import type { Context } from 'hono'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Services } from '../services'
import { type Address, addressColumn } from './address'

/**
 * Who wants into an account. A client from whose network it was used before has codes and limits of
 * its own, so that strangers can't lock the owner out. All strangers share theirs: counted one by one,
 * enough of them would get in.
 */
export interface Asker {
  address: Address
  /** The first sign-in from there, which stays the same after further ones; empty for strangers. */
  signInId: string
}

export async function findAsker(
  c: Context,
  { database, secrets, addressOf }: Services,
  address: Address,
): Promise<Asker> {
  const earlier = await firstRow<{ id: string }>(
    database,
    sql`SELECT sign_ins.id FROM sign_ins JOIN users ON users.id = user_id
        WHERE ${addressColumn(address)} = ${address.value}
          AND network_hash = ${hashNetwork(secrets.networks, addressOf(c))}
        ORDER BY sign_ins.created_at, sign_ins.id LIMIT 1`,
  )
  return { address, signInId: earlier?.id ?? '' }
}

/** By what the tries of an asker are counted. */
export function askerName({ address, signInId }: Asker): string {
  return signInId ? `${address.value}, known by ${signInId}` : address.value
}

/** Keyed: there are so few network addresses that a plain hash would tell each. */
export function hashNetwork(key: Uint8Array, networkAddress: string): string {
  return createHmac('sha256', key).update(networkAddress).digest('hex')
}
