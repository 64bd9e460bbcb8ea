import { Hono } from 'hono'
import { countUse } from '../accounts/allowances'
import { sql } from '../database/sql'
import { limitBody } from '../http/bodyLimit'
import { Fields } from '../http/fields'
import { success } from '../http/reply'
import type { Services } from '../services'

/** Clients keep their events below 6 KiB. */
const LARGEST_EVENT = 8 * 1024

/** What a client asks for itself rather than for its user. */
export function clientRoutes({ database, addressOf }: Services) {
  const routes = new Hono()

  routes.get('/health', async (c) => {
    const isWell = await database.rows(sql`SELECT 1`).then(
      () => true,
      () => false,
    )
    return isWell ? success(c) : c.json({ code: 1, msg: '', data: null }, 503)
  })

  /** Told in passing, often by a page that goes away: nobody reads the answer. */
  routes.post('/client-events', limitBody(LARGEST_EVENT), async (c) => {
    const fields = await Fields.ofBody(c)
    const { isExceeded } = await countUse(database, 'events of a client', addressOf(c))
    if (isExceeded) return success(c)
    await database.rows(
      sql`INSERT INTO client_events (type, client_ref, event)
          VALUES (${fields.text('type')}, ${fields.text('clientRef')}, ${await c.req.text()})`,
    )
    return success(c)
  })

  /** Installation packages are offered by who publishes them; this server has none. */
  routes.get('/client/update-link', (c) =>
    success(c, { url: null, source: null, reason: 'no_package' }),
  )

  return routes
}
