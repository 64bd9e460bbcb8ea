import { createHash } from 'node:crypto'
import { RECORD_CONTENT_VERSION } from '@/core/records/gameRecord'
import { summarizeRecord } from '@/core/records/recordSummary'
import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import { stepList2nodeList, stepListToNode } from '@/core/kestrune/notation/moveLists'
import type { Connection, Database } from '../database/database'
import { sql } from '../database/sql'
import { type FeaturedGame, featuredCollections } from './featuredCollections'

/** Any number that no other program uses as a lock in the same database. */
const PUBLISHING_LOCK = 20_260_909

/** The first of the times by which featured collections and their games are kept in order. */
const FIRST_TIME = Date.UTC(2026, 8, 8)

/**
 * Brings the featured collections in the database to their present texts. Their ids come from their
 * titles, so that links and reading lists survive a new release.
 */
export async function publishFeatured(database: Database) {
  await database.transaction(async (connection) => {
    await connection.rows(sql`SELECT pg_advisory_xact_lock(${PUBLISHING_LOCK})`)
    const collectionIds: string[] = []
    const recordIds: string[] = []
    for (const [index, { title, description, games }] of featuredCollections.entries()) {
      const id = idOf(title)
      const time = new Date(FIRST_TIME + index)
      collectionIds.push(id)
      await connection.rows(
        sql`INSERT INTO collections (id, kind, title, description, created_at, updated_at)
            VALUES (${id}, 'folder', ${title}, ${description}, ${time}, ${time})
            ON CONFLICT (id) DO UPDATE SET
              description = excluded.description, created_at = excluded.created_at`,
      )
      for (const [place, game] of games.entries()) {
        const recordId = idOf(`${title}: ${game.title}`)
        recordIds.push(recordId)
        await publishGame(connection, recordId, game)
        await connection.rows(
          sql`INSERT INTO collection_records (collection_id, record_id, place)
              VALUES (${id}, ${recordId}, ${place})
              ON CONFLICT (collection_id, record_id) DO UPDATE SET place = excluded.place`,
        )
      }
    }
    await connection.rows(
      sql`DELETE FROM collections WHERE owner_id IS NULL AND id <> ALL(${collectionIds}::uuid[])`,
    )
    await connection.rows(
      sql`DELETE FROM records WHERE owner_id IS NULL AND id <> ALL(${recordIds}::uuid[])`,
    )
  })
}

async function publishGame(connection: Connection, id: string, game: FeaturedGame) {
  const content = contentOf(game)
  const cover = game.cover === 'start' ? game.fen : ''
  const { cover_fen = '', move_count = 0 } = summarizeRecord({
    content,
    cover_fen: cover,
    move_count: 0,
  })
  await connection.rows(
    sql`INSERT INTO records (id, kind, title, red_player, black_player, result, tags, visibility,
          meta, cover_fen, move_count, tree_hash, source, origin_path, fen)
        VALUES (${id}, 'game', ${game.title}, '', '', ${game.result}, '{}', 'public', '{}',
          ${cover_fen}, ${move_count}, '', '', '', '')
        ON CONFLICT (id) DO UPDATE SET result = excluded.result, cover_fen = excluded.cover_fen,
          move_count = excluded.move_count`,
  )
  await connection.rows(
    sql`INSERT INTO record_contents (record_id, content) VALUES (${id}, ${JSON.stringify(content)})
        ON CONFLICT (record_id) DO UPDATE SET content = excluded.content`,
  )
}

function contentOf({ fen, moves, comment }: FeaturedGame) {
  const line = stepList2nodeList(moves.split(' '), fen).slice(1)
  return {
    v: RECORD_CONTENT_VERSION,
    moveTree: nodeToData_DhtmlXQ(stepListToNode(fen, line, [comment])),
    ptr: { fen, move: '', flipBoard: false, flipHorizontal: false },
  }
}

function idOf(title: string): string {
  const digits = createHash('sha256').update(title).digest('hex')
  return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, '$1-$2-8$3-8$4-$5')
}
