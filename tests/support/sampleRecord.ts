import type { GameRecord } from '@/core/records/gameRecord'

/** A record of the server about which nothing is known but what is given. */
export function sampleRecord(fields: Partial<GameRecord> = {}): GameRecord {
  return {
    id: 'record',
    kind: 'game',
    title: '',
    red_player: '',
    black_player: '',
    result: '',
    tags: [],
    visibility: 'private',
    share_token: null,
    is_owner: true,
    version: 1,
    meta: {},
    created_at: '2026-01-01T00:00:00.000Z',
    updated_at: '2026-01-01T00:00:00.000Z',
    cover_fen: '',
    move_count: 0,
    ...fields,
  }
}
