import { createHmac, randomInt, timingSafeEqual } from 'node:crypto'
import { type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'
import type { Address } from './address'
import type { Asker } from './askers'

const MOST_TRIES = 5

/** A new code takes the place of the one before it that the same asker got. */
export async function makeCode(
  database: Database,
  key: Uint8Array,
  { address, id }: Asker,
): Promise<string> {
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  await database.rows(
    sql`INSERT INTO codes (address, asker, code_hash, ends_at)
        VALUES (${address.value}, ${id}, ${hashCode(key, address, code)},
          now() + interval '10 minutes')
        ON CONFLICT (address, asker) DO UPDATE SET
          code_hash = excluded.code_hash, tries = 0, others_tries = 0, ends_at = excluded.ends_at`,
  )
  return code
}

/**
 * A code opens one door once: of two requests that bring it, the second is refused. It may come from
 * another network than it was asked from, as when a phone leaves the house, but the wrong guesses of
 * others don't spoil it for who asked. Where `checkDoor` refuses, the right code stays good.
 */
export async function spendCode(
  database: Database,
  key: Uint8Array,
  { address, id }: Asker,
  code: string,
  checkDoor = async () => {},
) {
  const isAsker = sql`(asker = ${id})`
  const kept = await database.rows<{ code_hash: string }>(
    sql`UPDATE codes SET
          tries = tries + ${isAsker}::integer, others_tries = others_tries + (NOT ${isAsker})::integer
        WHERE address = ${address.value} AND ends_at > now()
          AND CASE WHEN ${isAsker} THEN tries ELSE others_tries END < ${MOST_TRIES}
        RETURNING code_hash`,
  )
  const hash = hashCode(key, address, code.trim())
  const isRight = kept.some((row) => timingSafeEqual(Buffer.from(row.code_hash), Buffer.from(hash)))
  if (!isRight) throw new Refusal('codeWrong')
  await checkDoor()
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
