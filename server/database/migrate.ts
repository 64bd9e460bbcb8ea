import { type Database, firstRow } from './database'
import { schemaSteps } from './schema'
import { sql } from './sql'

/** Any number that no other program uses as a lock in the same database. */
const MIGRATION_LOCK = 20_260_908

/** Brings the database to the present schema. Servers that start together do it one after another. */
export async function migrate(database: Database) {
  await database.transaction(async (connection) => {
    await connection.rows(sql`SELECT pg_advisory_xact_lock(${MIGRATION_LOCK})`)
    await connection.script(
      'CREATE TABLE IF NOT EXISTS schema_steps (step integer PRIMARY KEY, made_at timestamptz NOT NULL DEFAULT now())',
    )
    const made = await firstRow<{ steps: number }>(
      connection,
      sql`SELECT count(*)::integer AS steps FROM schema_steps`,
    )
    for (const [step, statements] of schemaSteps.entries()) {
      if (step < (made?.steps ?? 0)) continue
      await connection.script(statements)
      await connection.rows(sql`INSERT INTO schema_steps (step) VALUES (${step})`)
    }
  })
}
