import type { Connection } from '../database/database'
import { sql } from '../database/sql'
import type { User } from './users'

/** What a message says stays useful, so it stays behind with nothing that tells whose it was. */
export async function deleteAccount(connection: Connection, { id, email, phone }: User) {
  // Nothing comes to the account from here on.
  await connection.rows(sql`SELECT id FROM users WHERE id = ${id} FOR UPDATE`)
  await connection.rows(sql`UPDATE feedback SET contact = '' WHERE user_id = ${id}`)
  await connection.rows(sql`DELETE FROM client_events WHERE strpos(event, ${id}) > 0`)
  for (const name of [id, email, phone]) {
    if (!name) continue
    await connection.rows(sql`DELETE FROM codes WHERE address = ${name}`)
    // The whole name: that of "ann@" ends that of "joann@", whose limits must stay.
    await connection.rows(
      sql`DELETE FROM allowances WHERE strpos(name || ',', ${`: ${name},`}) > 0`,
    )
  }
  await connection.rows(sql`DELETE FROM users WHERE id = ${id}`)
}
