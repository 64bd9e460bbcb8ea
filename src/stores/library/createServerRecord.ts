import type { GameRecord, RecordFields } from '@/core/records/gameRecord'
import { apiData } from '@/services/records/apiData'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { isSameGame } from './uploadFields'

/**
 * Makes one record for one `client_id`, however often it is sent. An earlier try whose answer got
 * lost may have brought an older state. Version 1 keeps this one from writing over what was changed on
 * the server since.
 */
export async function createServerRecord(fields: RecordFields): Promise<GameRecord> {
  const created = await apiData(gameRecordsApi.create(fields))
  if (isSameGame(created, { ...created, ...fields })) return created
  return apiData(gameRecordsApi.update({ ...fields, id: created.id, version: 1 }))
}
