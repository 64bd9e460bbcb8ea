import { deleteFirst } from '../collections/deleteCollection'
import type { Connection, Database } from '../database/database'
import { sql } from '../database/sql'
import { deleteManyRecords } from '../records/deleteRecords'
import type { Viewer } from './signIns'
import type { User } from './users'

/** Empties the library slice by slice, and then all at once deletes what is left. */
export async function deleteAccount(database: Database, viewer: Viewer, user: User) {
  await deleteManyRecords(database, viewer, sql`true`)
  for (let isDone = false; !isDone;) {
    isDone = await database.transaction(async (connection) => {
      const own = await connection.rows<{ id: string }>(
        sql`SELECT id FROM collections WHERE owner_id = ${user.id}`,
      )
      const ids = own.map((collection) => collection.id)
      return deleteFirst(connection, viewer, ids)
    })
  }
  await database.transaction((connection) => deleteRest(connection, user))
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
