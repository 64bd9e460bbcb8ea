import type {
  GameRecord,
  RecordDescription,
  RecordKind,
  RecordVisibility,
} from '@/core/records/gameRecord'
import type { JsonObject } from '@/core/records/jsonValue'
import { MOST_TAGS } from '@/core/records/recordLimits'
import { chooseCover } from '@/core/records/recordSummary'
import { isId, storable } from '../http/fields'
import { Refusal } from '../http/reply'
import { readMetadata } from './metadata'
import type { RecordFields } from './receiveRecords'

export const RECORD_KINDS: readonly RecordKind[] = ['game', 'position']
export const VISIBILITIES: readonly RecordVisibility[] = ['private', 'link', 'public']

/** Every move of a long game, written out. */
const LONGEST_PATH = 50_000
const LAST_PLY = 1_000_000
/** Several times what any position takes. */
const LONGEST_POSITION = 1000

/** A game as it is stored, with what lists show of it and what tells an equal one. */
export interface StoredGame {
  content: string
  cover_fen: string
  move_count: number
  tree_hash: string
}

/** A record as it goes into the database. */
export interface NewRecord
  extends StoredGame, RecordDescription, Pick<GameRecord, 'kind' | 'tags' | 'visibility'> {
  client_id: string | null
  collection_id: string | null
  meta: string
  source: string
  origin_record_id: string | null
  origin_path: string
  origin_ply: number | null
  fen: string
}

export function readNewRecord(fields: RecordFields): NewRecord {
  const kind = fields.oneOf('kind', RECORD_KINDS) ?? 'game'
  const meta = fields.object('meta') ?? {}
  // A card made from a game of the device names a game that the server doesn't know.
  const origin = fields.text('origin_record_id')
  return {
    ...readGame(fields, kind, meta),
    client_id: fields.text('client_id') || null,
    collection_id: fields.optionalId('collection_id'),
    kind,
    title: fields.text('title'),
    red_player: fields.text('red_player'),
    black_player: fields.text('black_player'),
    result: fields.text('result'),
    tags: fields.texts('tags', MOST_TAGS),
    visibility: fields.oneOf('visibility', VISIBILITIES) ?? 'private',
    meta: readMetadata(fields) ?? '{}',
    source: fields.text('source'),
    origin_record_id: isId(origin) ? origin : null,
    origin_path: fields.text('origin_path', LONGEST_PATH),
    origin_ply: fields.whole('origin_ply', LAST_PLY),
    fen: fields.text('fen'),
  }
}

export function readGame(fields: RecordFields, kind: RecordKind, meta: JsonObject): StoredGame {
  const { game } = fields
  if (!game) throw new Refusal()
  const cover_fen = fields.text('cover_fen')
  const cover = chooseCover({ cover_fen, meta }, game.pointerFen, game.endFen)
  // The pointer of a game of covered pieces becomes its cover, whatever stands there.
  if (cover.length > LONGEST_POSITION) throw new Refusal()
  return {
    content: game.content,
    cover_fen: storable(cover),
    move_count: game.moveCount,
    tree_hash: game.treeHashes[kind],
  }
}
