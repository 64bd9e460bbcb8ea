import { createHmac, randomInt, timingSafeEqual } from 'node:crypto'
import { type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'
import type { Address } from './address'

const MOST_TRIES = 5

/** A new code takes the place of the one before it. */
export async function makeCode(
  database: Database,
  key: Uint8Array,
  address: Address,
): Promise<string> {
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  await database.rows(
    sql`INSERT INTO codes (address, code_hash, ends_at)
        VALUES (${address.value}, ${hashCode(key, address, code)}, now() + interval '10 minutes')
        ON CONFLICT (address) DO UPDATE SET
          code_hash = excluded.code_hash, tries = 0, ends_at = excluded.ends_at`,
  )
  return code
}

/** A code opens one door once: of two requests that bring it, the second is refused. */
export async function spendCode(
  database: Database,
  key: Uint8Array,
  address: Address,
  code: string,
) {
  const kept = await firstRow<{ code_hash: string }>(
    database,
    sql`UPDATE codes SET tries = tries + 1
        WHERE address = ${address.value} AND tries < ${MOST_TRIES} AND ends_at > now()
        RETURNING code_hash`,
  )
  const hash = hashCode(key, address, code.trim())
  if (!kept || !timingSafeEqual(Buffer.from(kept.code_hash), Buffer.from(hash))) {
    throw new Refusal('codeWrong')
  }
  const spent = await firstRow(
    database,
    sql`DELETE FROM codes WHERE address = ${address.value} AND code_hash = ${hash}
        RETURNING address`,
  )
  if (!spent) throw new Refusal('codeWrong')
}

/** Keyed: six digits would be guessed from a plain hash at once. */
function hashCode(key: Uint8Array, address: Address, code: string): string {
  return createHmac('sha256', key).update(`${address.value} ${code}`).digest('hex')
}
