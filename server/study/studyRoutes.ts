/*
 * Hands a signed-in user the positions to practise, counts those that are due and takes in the
 * answers. Each route passes through the same sign-in step, which provides the viewer whose id
 * limits the queries. Lists and counts come from the shared record queries, while planCard works
 * out the new dates that the answer route stores.
 */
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
import { type AskedCard, planCard } from './planCard'

const USUAL_LIMIT = 20
const LARGEST_LIMIT = 100
const LARGEST_OFFSET = 1_000_000
/** In seconds: longer than any card is old. */
const LONGEST_WAIT = 10 ** 10

export function studyRoutes({ database, signIns }: Services) {
  const routes = new Hono()
  const member = signedIn(signIns)

  routes.get('/due', member, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const collectionId = fields.optionalId('collection_id')
    const isCard = sql`r.kind = 'position' AND r.owner_id = ${viewer.userId}`
    // Kept apart from "all" because total_due is counted in both modes.
    const due = { collectionId, conditions: [isCard, isDue], order: dueOrder }
    const all = { collectionId, conditions: [isCard], order: readOrder(fields, null, null) }
    const asked: RecordQuery = fields.oneOf('mode', ['due', 'all']) === 'all' ? all : due
    const page = {
      limit: fields.whole('limit', LARGEST_LIMIT) ?? USUAL_LIMIT,
      offset: fields.whole('offset', LARGEST_OFFSET) ?? 0,
    }
    const ids = (await queryRecords(database, viewer, asked, page)).map((row) => row.id)
    const cards = await readRecordsById(database, viewer, ids)
    // The cards come back keyed by id, so walking the ids restores the order of the query. An id
    // without a card is skipped.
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

  routes.post('/answer', member, async (c) => {
    const fields = await Fields.ofBody(c)
    const id = fields.id('record_id')
    // Even the longest wait gives a valid date; one from before the card existed makes planCard
    // use the present time.
    const answer = {
      isCorrect: fields.flag('correct'),
      secondsAgo: fields.whole('seconds_ago', LONGEST_WAIT) ?? 0,
    }
    await database.transaction(async (connection) => {
      // The row stays locked until the transaction ends, so a second answer to the same card plans
      // from the result of the first instead of overwriting it.
      const card = await firstRow<AskedCard>(
        connection,
        sql`SELECT now() AS now, created_at, answered_at, due_at, interval_days, right_in_a_row
            FROM records
            WHERE id = ${id} AND owner_id = ${c.var.viewer.userId} AND kind = 'position'
            FOR UPDATE`,
      )
      // An unknown id, another user's record and a record of another kind all end in the same
      // refusal.
      if (!card) throw new Refusal()
      // A card with 2 right answers in a row that is due and answered right gets a streak of 3,
      // hence 7 days less 6 hours: 162 hours.
      const plan = planCard(card, answer)
      await connection.rows(
        sql`UPDATE records SET answered_at = ${plan.answered_at}, due_at = ${plan.due_at},
              interval_days = ${plan.interval_days}, right_in_a_row = ${plan.right_in_a_row}
            WHERE id = ${id}`,
      )
    })
    return success(c)
  })

  return routes
}
