import { existsSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { PGlite, type PGliteOptions, type Transaction, types } from '@electric-sql/pglite'
import { pg_freespacemap } from '@electric-sql/pglite/contrib/pg_freespacemap'
import { errorMessage } from '@/core/errorMessage'
import { Refusal } from '../http/reply'
import type { Connection, Database } from './database'
import { FlushedFiles, flush, flushTree } from './flushedFiles'
import { holdFolder } from './folderHold'
import { hasRoom } from './room'
import { type SqlText, sql, toStatement } from './sql'

const OPTIONS: PGliteOptions = {
  extensions: { pg_freespacemap },
  // The library's own way with bytes keeps everybody waiting for half a second with each picture.
  serializers: { [types.BYTEA]: (bytes) => `\\x${Buffer.from(bytes).toString('hex')}` },
  parsers: { [types.BYTEA]: (text) => Buffer.from(text.slice(2), 'hex') },
}

/** No other version can read the files. A library with another needs a way over for those that exist. */
const POSTGRES_VERSION = '18'

/** "-F" is PostgreSQL's switch for not waiting for the disk. */
const START_PARAMS = [
  ...PGlite.defaultStartParams.filter((param) => param !== '-F'),
  '-c',
  'wal_sync_method=fsync',
  // A checkpoint leaves a log. Some of it is kept, to be written over.
  '-c',
  'min_wal_size=32MB',
  '-c',
  'max_wal_size=32MB',
]

/** PostgreSQL doesn't start without them, and many a backup leaves out what is empty. */
const EMPTY_FOLDERS = [
  'pg_commit_ts',
  'pg_dynshmem',
  'pg_logical/mappings',
  'pg_logical/snapshots',
  'pg_notify',
  'pg_replslot',
  'pg_serial',
  'pg_snapshots',
  'pg_stat',
  'pg_stat_tmp',
  'pg_tblspc',
  'pg_twophase',
]

/** Each has 16 MB, and two entries are folders. */
const MOST_LOG_ENTRIES = 6

const openFiles = (files: string, options: PGliteOptions = {}) =>
  PGlite.create({ ...options, fs: new FlushedFiles(files), startParams: START_PARAMS })

/** A PostgreSQL of our own whose files lie in the data folder. One process at a time may open it. */
export async function openEmbeddedDatabase(dataFolder: string): Promise<Database> {
  const release = await holdFolder(dataFolder)
  try {
    const files = join(dataFolder, 'database')
    if (!existsSync(files)) await createFiles(files)
    const database = databaseOver(await openFound(files))
    return {
      ...database,
      reclaim: () => reclaimWithRoom(dataFolder, database),
      async transaction(work) {
        const result = await database.transaction(async (connection) => {
          // Many requests may have been let in while there was room for one.
          if (!(await hasRoom(dataFolder, 'change'))) throw new Refusal('diskFull')
          return work(connection)
        })
        await tidyAfter(dataFolder, database)
        return result
      },
      async close() {
        await database.close()
        await release()
      },
    }
  } catch (error) {
    await release()
    throw error
  }
}

/**
 * Another process does that for a PostgreSQL outside. Here the log would grow until the next tidying, and
 * by as much as is deleted: on a disk that is nearly full each deletion makes room at once.
 */
async function tidyAfter(dataFolder: string, database: Database) {
  try {
    if (!(await hasRoom(dataFolder, 'content'))) return await reclaimWithRoom(dataFolder, database)
    const entries = await readdir(join(dataFolder, 'database', 'pg_wal'))
    if (entries.length > MOST_LOG_ENTRIES) await database.script('CHECKPOINT')
  } catch (error) {
    // What was changed is confirmed all the same.
    console.error(`[database] tidying after a change failed: ${error}`)
  }
}

async function reclaimWithRoom(dataFolder: string, database: Database) {
  // Shortening the log may make room enough, and needs none.
  await database.script('CHECKPOINT')
  const [{ data_checksums }] = await database.rows<{ data_checksums: string }>(
    sql`SHOW data_checksums`,
  )
  const need = data_checksums === 'on' ? 'content' : 'change'
  if (await hasRoom(dataFolder, need)) await database.reclaim()
}

/** Left to itself the library ends with words that help nobody. */
async function openFound(files: string): Promise<PGlite> {
  checkVersion(files)
  for (const folder of EMPTY_FOLDERS) mkdirSync(join(files, folder), { recursive: true })
  const causes: string[] = []
  const onStderr = (line: string) => {
    const cause = /(?:FATAL|PANIC|DETAIL): +(.+)/.exec(line)?.[1]
    if (cause) causes.push(cause)
    return false
  }
  try {
    return await openFiles(files, { ...OPTIONS, onStderr })
  } catch (error) {
    const cause = causes.join('. ') || errorMessage(error)
    throw new Error(
      `the database in ${files} can't be opened: ${cause}\nIf it is damaged, put your last backup of ${dirname(files)} in its place.`,
      { cause: error },
    )
  }
}

function checkVersion(files: string) {
  const found = readFileSync(join(files, 'PG_VERSION'), 'utf8').trim()
  if (found === POSTGRES_VERSION) return
  throw new Error(
    `the data in ${files} was written by another version of Qivora (PostgreSQL ${found}, and this one reads ${POSTGRES_VERSION}). Start the version that wrote it.`,
  )
}

/** For tests: gone when it is closed. */
export async function openMemoryDatabase(): Promise<Database> {
  return databaseOver(await PGlite.create(OPTIONS))
}

/** Under another name until they are whole: a start that is cut short leaves nothing half made. */
async function createFiles(files: string) {
  const unfinished = `${files}.new`
  rmSync(unfinished, { recursive: true, force: true })
  // With checksums, tidying up after a change writes as much to the log as the change itself.
  const fresh = await openFiles(unfinished, { initDbStartParams: ['--no-data-checksums'] })
  await fresh.close()
  await flushTree(unfinished)
  renameSync(unfinished, files)
  await flush(dirname(files))
}

function databaseOver(engine: PGlite): Database {
  const connection = connectionOver(engine)
  return {
    ...connection,
    transaction: (work) => engine.transaction((inner) => work(connectionOver(inner))),
    reclaim: () => reclaim(connection),
    close: () => engine.close(),
  }
}

/**
 * What PostgreSQL leaves to processes that don't exist here: room for new rows, an end of the log of changes, and
 * counts of what tables hold. Without these it sorts a whole library for the first page of a list. Table by table,
 * so that requests get in between.
 */
async function reclaim(connection: Connection) {
  const tables = await connection.rows<{ statement: string }>(
    sql`SELECT format('VACUUM (ANALYZE %s) %I', is_changed::text, relname) AS statement
        FROM pg_stat_user_tables t, LATERAL (
          SELECT n_mod_since_analyze > 50 + n_live_tup / 10 OR NOT EXISTS (
            SELECT FROM pg_stats WHERE tablename = relname AND schemaname = t.schemaname
          ) AS is_changed) counted
        WHERE schemaname = current_schema()`,
  )
  for (const { statement } of tables) {
    await connection.script(statement)
    await setImmediate()
  }
  await connection.script('CHECKPOINT')
}

function connectionOver(engine: PGlite | Transaction): Connection {
  return {
    async rows<Row extends object>(statement: SqlText) {
      const { text, values } = toStatement(statement)
      const { rows } = await engine.query<Row>(text, values).catch(endWithoutLog)
      return rows
    },
    async script(text) {
      await engine.exec(text).catch(endWithoutLog)
    },
  }
}

/**
 * Where the log can't go on, the next statement never ends, and with it nothing else in this process.
 * What was confirmed is safe, and there after the next start.
 */
function endWithoutLog(error: Error): never {
  if (!error.message.includes('"pg_wal/')) throw error
  console.error(`[database] the server ends, since its database can't go on: ${error.message}`)
  process.exit(1)
}
