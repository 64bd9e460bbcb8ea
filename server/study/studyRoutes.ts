import { Hono } from 'hono'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { signedIn } from '../http/viewer'
import { readRecordsById } from '../records/readRecords'
import {
  type RecordQuery,
  countRecords,
  dueOrder,
  isDue,
  queryRecords,
  readOrder,
} from '../records/recordQuery'
import type { Services } from '../services'

const USUAL_LIMIT = 20
const LARGEST_LIMIT = 100
const LARGEST_OFFSET = 1_000_000
/** Nobody practises at the same minute every day. */
const EARLIER = sql`interval '6 hours'`

export function studyRoutes({ database, signIns }: Services) {
  const routes = new Hono()
  const member = signedIn(signIns)

  routes.get('/due', member, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const collectionId = fields.optionalId('collection_id')
    const isCard = sql`r.kind = 'position' AND r.owner_id = ${viewer.userId}`
    const due = { collectionId, conditions: [isCard, isDue], order: dueOrder }
    const all = { collectionId, conditions: [isCard], order: readOrder(fields, null, null) }
    const asked: RecordQuery = fields.oneOf('mode', ['due', 'all']) === 'all' ? all : due
    const page = {
      limit: fields.whole('limit', LARGEST_LIMIT) ?? USUAL_LIMIT,
      offset: fields.whole('offset', LARGEST_OFFSET) ?? 0,
    }
    const ids = (await queryRecords(database, viewer, asked, page)).map((row) => row.id)
    const cards = await readRecordsById(database, viewer, ids)
    return success(c, {
      items: ids.flatMap((id) => cards.get(id) ?? []),
      total: await countRecords(database, viewer, asked),
      total_due: await countRecords(database, viewer, due),
    })
  })

  routes.get('/summary', member, async (c) => {
    const { viewer } = c.var
    const collectionId = Fields.ofQuery(c).optionalId('collection_id')
    const conditions = [sql`r.owner_id = ${viewer.userId}`, isDue]
    const query = { collectionId, conditions, order: dueOrder }
    return success(c, { due: await countRecords(database, viewer, query) })
  })

  /**
   * A right answer puts the card off by days, the longer the more of them came in a row. One that comes
   * before the card is due, from another round or device, proves nothing new.
   */
  routes.post('/answer', member, async (c) => {
    const fields = await Fields.ofBody(c)
    const isCorrect = fields.flag('correct')
    const answered = await firstRow(
      database,
      sql`WITH answer AS (
            SELECT id, ${isCorrect} AND due_at > now() AS is_early,
              CASE WHEN ${isCorrect} THEN right_in_a_row + 1 ELSE 0 END AS streak
            FROM records
            WHERE id = ${fields.id('record_id')} AND owner_id = ${c.var.viewer.userId}
              AND kind = 'position'
            FOR UPDATE
          ), plan AS (
            SELECT id, streak, (ARRAY[0, 1, 3, 7, 14, 30, 60])[LEAST(streak, 6) + 1] AS days
            FROM answer WHERE is_early IS NOT TRUE
          ), planned AS (
            UPDATE records SET right_in_a_row = streak, interval_days = days,
              due_at = now() + GREATEST(days * interval '1 day' - ${EARLIER}, interval '10 minutes')
            FROM plan WHERE records.id = plan.id
          )
          SELECT id FROM answer`,
    )
    if (!answered) throw new Refusal()
    return success(c)
  })

  return routes
}
