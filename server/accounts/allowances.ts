import { type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** How often something may be done, and the seconds after which the count starts anew. */
const ALLOWANCES = {
  'code to an address': { most: 1, seconds: 50 },
  'codes to an address': { most: 10, seconds: DAY },
  'codes to an address for one stranger': { most: 4, seconds: DAY },
  'codes for a client': { most: 200, seconds: HOUR },
  'code tries for a client': { most: 200, seconds: HOUR },
  'sign-in to an account': { most: 20, seconds: 15 * MINUTE },
  'sign-in to an account by one stranger': { most: 8, seconds: 15 * MINUTE },
  'sign-ins of a client': { most: 200, seconds: 15 * MINUTE },
  'captchas for a client': { most: 300, seconds: HOUR },
  'exports of a user': { most: 300, seconds: HOUR },
  'events of a client': { most: 600, seconds: HOUR },
  'feedback of a client': { most: 20, seconds: HOUR },
  'pictures of a client': { most: 200, seconds: HOUR },
} satisfies Record<string, { most: number; seconds: number }>

export type Allowance = keyof typeof ALLOWANCES

/** Counts one use, in the database, so that all servers of an application count together. */
export async function countUse(
  database: Database,
  allowance: Allowance,
  who: string,
): Promise<{ used: number; isExceeded: boolean }> {
  const { most, seconds } = ALLOWANCES[allowance]
  const name = `${allowance}: ${who}`
  // Without a write: each waits for the disk, and a flood would keep everybody else waiting too.
  const exceeded = await firstRow<{ used: number }>(
    database,
    sql`SELECT used FROM allowances WHERE name = ${name} AND used > ${most} AND ends_at > now()`,
  )
  if (exceeded) return { used: exceeded.used, isExceeded: true }
  const row = await firstRow<{ used: number }>(
    database,
    sql`INSERT INTO allowances (name, used, ends_at)
        VALUES (${name}, 1, now() + make_interval(secs => ${seconds}))
        ON CONFLICT (name) DO UPDATE SET
          used = CASE WHEN allowances.ends_at > now() THEN allowances.used + 1 ELSE 1 END,
          ends_at = CASE WHEN allowances.ends_at > now() THEN allowances.ends_at
                         ELSE excluded.ends_at END
        RETURNING used`,
  )
  const used = row?.used ?? 0
  return { used, isExceeded: used > most }
}

export async function spend(database: Database, allowance: Allowance, who: string) {
  const { isExceeded } = await countUse(database, allowance, who)
  if (isExceeded) throw new Refusal('tooManyTries')
}

export async function resetUses(database: Database, allowance: Allowance, who: string) {
  await database.rows(sql`DELETE FROM allowances WHERE name = ${`${allowance}: ${who}`}`)
}

/** Never below nothing: the count may have begun anew since, and would allow more each time. */
export async function takeBackUse(database: Database, allowance: Allowance, who: string) {
  await database.rows(
    sql`UPDATE allowances SET used = used - 1
        WHERE name = ${`${allowance}: ${who}`} AND used > 0`,
  )
}
