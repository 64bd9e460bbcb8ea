/*
 * Builds the record objects that the device stores, and touches no file. One function fills a new
 * record from defaults, the other lays a patch over a stored one. In both, the fixed values are
 * spread last, so neither fields nor patch can change the id, the creation time, ownership or
 * privacy.
 */
import type {
  GameRecord,
  RecordDescription,
  RecordFields,
  RecordPatch,
} from '@/core/records/gameRecord'

const NO_DESCRIPTION = { title: '', red_player: '', black_player: '', result: '' }

/** No device record is shared: that takes the server. */
const OWN_AND_PRIVATE = { is_owner: true, visibility: 'private', share_token: null } as const

export function newLocalRecord({ collection_id, ...fields }: RecordFields, id: string): GameRecord {
  if (!fields.content?.moveTree) throw new Error('Missing record content')
  const now = new Date().toISOString()
  return {
    kind: 'game',
    tags: [],
    version: 0,
    meta: {},
    cover_fen: '',
    move_count: 0,
    ...fields,
    ...describe(fields, NO_DESCRIPTION),
    ...OWN_AND_PRIVATE,
    id,
    collection_ids: collection_id ? [collection_id] : [],
    created_at: now,
    updated_at: now,
  }
}

export function changeLocalRecord(current: GameRecord, patch: RecordPatch): GameRecord {
  return {
    ...current,
    ...patch,
    ...describe(patch, current),
    ...OWN_AND_PRIVATE,
    id: current.id,
    created_at: current.created_at,
    updated_at: new Date().toISOString(),
  }
}

function describe(fields: RecordFields, current: RecordDescription): RecordDescription {
  // Undefined keeps the current text and null empties it: `red_player: null` gives '', a patch
  // without `red_player` leaves the name.
  const text = (name: keyof RecordDescription) =>
    fields[name] === undefined ? current[name] : (fields[name] ?? '')
  return {
    title: text('title'),
    red_player: text('red_player'),
    black_player: text('black_player'),
    result: text('result'),
  }
}
