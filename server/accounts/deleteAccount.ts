import { deleteManyCollections } from '../collections/deleteCollection'
import type { Connection, Database } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { deleteManyRecords } from '../records/deleteRecords'
import type { Viewer } from './signIns'
import type { User } from './users'

/** Empties the library slice by slice, and then all at once deletes what is left. */
export async function deleteAccount(database: Database, viewer: Viewer, user: User) {
  const records = await idsOf(database, sql`SELECT id FROM records WHERE owner_id = ${user.id}`)
  await deleteManyRecords(database, viewer, records)
  const collections = await idsOf(
    database,
    sql`SELECT id FROM collections WHERE owner_id = ${user.id}`,
  )
  await deleteManyCollections(database, viewer, collections)
  await database.transaction((connection) => deleteRest(connection, user))
}

async function idsOf(database: Database, statement: SqlText): Promise<string[]> {
  return (await database.rows<{ id: string }>(statement)).map((row) => row.id)
}

/** What a message says stays useful, so it stays behind with nothing that tells whose it was. */
async function deleteRest(connection: Connection, { id, email, phone }: User) {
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
