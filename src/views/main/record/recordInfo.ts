import type { GameRecord } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'

const VISIBILITIES = ['private', 'link', 'public'] as const

/** What is known about the game on the board besides its moves. */
export type RecordInfo = Pick<
  GameRecord,
  | 'version'
  | 'title'
  | 'red_player'
  | 'black_player'
  | 'result'
  | 'tags'
  | 'visibility'
  | 'share_token'
> &
  Partial<Pick<GameRecord, 'meta'>>

/** Takes what a record says, whether it comes from the server or was stored; fills in what it leaves out. */
export function readRecordInfo(record: unknown): RecordInfo {
  const { version, tags, visibility, share_token, meta, ...fields } = isJsonObject(record)
    ? record
    : {}
  const text = (name: string) => {
    const value = fields[name]
    return typeof value === 'string' ? value : ''
  }
  return {
    version: typeof version === 'number' ? version : 0,
    title: text('title'),
    red_player: text('red_player'),
    black_player: text('black_player'),
    result: text('result'),
    tags: Array.isArray(tags) ? tags.filter((tag) => typeof tag === 'string') : [],
    visibility: VISIBILITIES.find((name) => name === visibility) ?? 'private',
    share_token: typeof share_token === 'string' ? share_token : null,
    ...(isJsonObject(meta) && { meta: { ...meta } }),
  }
}

/** For a new record of the same game, where the old one is no more and nothing else holds it either. */
export function draftOf(info: RecordInfo | null): Partial<RecordInfo> {
  const { title, red_player, black_player, result, tags } = readRecordInfo(info)
  const { source_file: _file, ...meta } = info?.meta ?? {}
  return { title, red_player, black_player, result, tags, meta }
}

/** Games that came from elsewhere are only changed on purpose: their moves aren't saved by themselves. */
export function isManualSaveRecord({
  kind,
  source,
  meta,
}: Partial<Pick<GameRecord, 'kind' | 'source' | 'meta'>>): boolean {
  return kind !== 'position' && (source === 'import' || Boolean(meta?.source_file))
}
