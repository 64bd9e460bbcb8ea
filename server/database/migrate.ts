import { type Connection, type Database, firstRow } from './database'
import { schemaSteps } from './schema'
import { sql } from './sql'

/** Any number that no other program uses as a lock in the same database. */
const MIGRATION_LOCK = 20_260_908

/** Of a record, a change may note some ten pages in the log. */
const RECORDS_OF_SLICE = 1000
const BEFORE_ALL_IDS = '00000000-0000-0000-0000-000000000000'

/** The number of steps that are made, and the record that the next one has come to. */
interface Progress {
  made: number
  lastId: string
}

/**
 * Brings the database to the present schema. Servers that start together take turns, and one that is cut short
 * leaves the steps that are whole.
 */
export async function migrate(database: Database) {
  let progress: Progress = { made: 0, lastId: BEFORE_ALL_IDS }
  while (progress.made < schemaSteps.length) {
    progress = await database.transaction((connection) => goOn(connection, progress))
  }
}

async function goOn(connection: Connection, progress: Progress): Promise<Progress> {
  const made = await countSteps(connection)
  const step = schemaSteps.at(made)
  if (!step) return { made, lastId: BEFORE_ALL_IDS }
  if (typeof step === 'string') {
    await connection.script(step)
  } else {
    const firstId = made === progress.made ? progress.lastId : BEFORE_ALL_IDS
    const lastId = await endOfSlice(connection, firstId)
    if (lastId) {
      await connection.rows(step(sql`id > ${firstId} AND id <= ${lastId}`))
      return { made, lastId }
    }
  }
  await connection.rows(sql`INSERT INTO schema_steps (step) VALUES (${made})`)
  return { made: made + 1, lastId: BEFORE_ALL_IDS }
}

async function countSteps(connection: Connection): Promise<number> {
  await connection.rows(sql`SELECT pg_advisory_xact_lock(${MIGRATION_LOCK})`)
  await connection.script(
    'CREATE TABLE IF NOT EXISTS schema_steps (step integer PRIMARY KEY, made_at timestamptz NOT NULL DEFAULT now())',
  )
  const made = await firstRow<{ steps: number }>(
    connection,
    sql`SELECT count(*)::integer AS steps FROM schema_steps`,
  )
  return made?.steps ?? 0
}

async function endOfSlice(connection: Connection, firstId: string): Promise<string | undefined> {
  const slice = await connection.rows<{ id: string }>(
    sql`SELECT id FROM records WHERE id > ${firstId} ORDER BY id LIMIT ${RECORDS_OF_SLICE}`,
  )
  return slice.at(-1)?.id
}
