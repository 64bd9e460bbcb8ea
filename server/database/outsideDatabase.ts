import { Client, Pool, type PoolClient } from 'pg'
import { errorMessage } from '@/core/errorMessage'
import type { Connection, Database } from './database'
import { type SqlText, toStatement } from './sql'

/** Somebody waits at the terminal for the start. */
const LONGEST_WAIT_MS = 10_000

/** Fails in words where nothing answers, or the database refuses this user. */
export async function reachOutsideDatabase(url: string) {
  const client = new Client({ connectionString: url, connectionTimeoutMillis: LONGEST_WAIT_MS })
  try {
    await client.connect()
    await client.end()
  } catch (error) {
    throw new Error(`the database can't be reached: ${errorMessage(error)}`, { cause: error })
  }
}

export function openOutsideDatabase(url: string): Database {
  const pool = new Pool({ connectionString: url })
  // A database that restarts drops idle connections; the pool opens others when it needs them.
  pool.on('error', (error) => console.error(`[database] connection lost: ${error.message}`))
  // One that drops within a transaction fails the next statement, and so the request. Unheard, the
  // event would end the process.
  pool.on('connect', (client) => client.on('error', () => {}))
  return {
    ...connectionOver(pool),
    async transaction(work) {
      const client = await pool.connect()
      try {
        await client.query('BEGIN')
        const result = await work(connectionOver(client))
        await client.query('COMMIT')
        client.release()
        return result
      } catch (error) {
        await rollBack(client)
        throw error
      }
    },
    // PostgreSQL runs a process of its own for that.
    reclaim: async () => {},
    close: () => pool.end(),
  }
}

function connectionOver(client: Pool | PoolClient): Connection {
  return {
    async rows<Row extends object>(statement: SqlText) {
      const { text, values } = toStatement(statement)
      const { rows } = await client.query<Row & Record<string, unknown>>(text, values)
      return rows
    },
    async script(text) {
      await client.query(text)
    },
  }
}

/** A connection that can't even roll back is broken, and leaves the pool for good. */
async function rollBack(client: PoolClient) {
  try {
    await client.query('ROLLBACK')
    client.release()
  } catch {
    client.release(true)
  }
}
