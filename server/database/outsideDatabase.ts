import { Pool, type PoolClient } from 'pg'
import type { Connection, Database } from './database'
import { type SqlText, toStatement } from './sql'

export function openOutsideDatabase(url: string): Database {
  const pool = new Pool({ connectionString: url })
  // A database that restarts drops idle connections; the pool opens others when it needs them.
  pool.on('error', (error) => console.error(`[database] connection lost: ${error.message}`))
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
