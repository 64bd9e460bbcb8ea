/*
 * Writes the featured collections to the database when their content differs from what was last
 * published. A hash of the content decides whether there is work. The tree of collections is then
 * flattened into three lists of rows, which replace the earlier ones by insert, update and delete.
 * Everything happens in one transaction under a lock, with the hash stored last. Rows without an
 * owner are treated as belonging to this code, so any such collection or record that isn't in the
 * lists gets deleted.
 */
import { createHash } from 'node:crypto'
import { isMoveText } from '@/core/board/moves'
import { RECORD_CONTENT_VERSION } from '@/core/records/gameRecord'
import { summarizeRecord } from '@/core/records/recordSummary'
import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import { stepList2nodeList, stepListToNode } from '@/core/kestrune/notation/moveLists'
import type { Connection, Database } from '../database/database'
import { sql } from '../database/sql'
import type { FeaturedCollection, FeaturedGame } from './featuredCollection'
import { featuredCollections } from './featuredCollections'

/** Any number that no other program uses as a lock in the same database. */
const PUBLISHING_LOCK = 20_260_909

/** The first of the times by which featured collections are kept in order. */
const FIRST_TIME = Date.UTC(2026, 8, 8)

/** The featured collections as rows of the database's tables. */
type Rows = ReturnType<typeof toRows>

/**
 * Brings the featured collections in the database to their present texts; a start that finds them there
 * has nothing to do. Their ids come from their titles, so that links and reading lists survive a new
 * release.
 */
export async function publishFeatured(database: Database) {
  const edition = editionOf(featuredCollections)
  await database.transaction(async (connection) => {
    // Held until the transaction ends. Of two servers that start together, the second waits here
    // and looks for the edition only after the first is done.
    await connection.rows(sql`SELECT pg_advisory_xact_lock(${PUBLISHING_LOCK})`)
    const published = await connection.rows(
      sql`SELECT edition FROM featured_edition WHERE edition = ${edition}`,
    )
    if (published.length > 0) return
    const rows = toRows(featuredCollections)
    // Collections and records come before the places, which refer to the ids of both.
    await publishCollections(connection, rows)
    await publishRecords(connection, rows)
    await publishPlaces(connection, rows)
    // Leaves a single row, the current edition. Since it is written in the same transaction, a
    // failed attempt leaves no mark and the next start tries again.
    await connection.rows(sql`DELETE FROM featured_edition`)
    await connection.rows(sql`INSERT INTO featured_edition (edition) VALUES (${edition})`)
  })
}

/** One game as it is kept stands for the form of all: when that changes, they are published anew. */
function editionOf(collections: readonly FeaturedCollection[]): string {
  // The sample makes the hash change with the stored form too, for instance with the content
  // version, even when no text did. The first collection must therefore have a game of its own.
  const sample = toRecord(collections[0].games[0])
  return createHash('sha256')
    .update(JSON.stringify([sample, collections]))
    .digest('hex')
}

function toRows(tops: readonly FeaturedCollection[]) {
  const collections: object[] = []
  const records: object[] = []
  const places: object[] = []
  const add = (collection: FeaturedCollection, parentId: string | null, name: string) => {
    const { title, description, games, chapters = [] } = collection
    const id = idOf(name)
    // The number of rows so far gives each collection its own millisecond, parents before their
    // chapters: the first top gets +0, the second +1 and its first chapter +2.
    const time = new Date(FIRST_TIME + collections.length)
    const cover_fen = toRecord(firstGame(collection)).cover_fen
    collections.push({ id, parent_id: parentId, title, description, meta: { cover_fen }, time })
    for (const [place, game] of games.entries()) {
      // Without a key the id hangs on the titles of the collection and the game, so changing
      // either makes a new record. With a key the game can be renamed or moved and keeps its id.
      const recordId = idOf(game.key ?? `${title}: ${game.title}`)
      records.push({ id: recordId, ...toRecord(game) })
      places.push({ collection_id: id, record_id: recordId, place })
    }
    // A chapter's id comes from its whole path, so equal chapter titles under different parents
    // don't clash, but renaming a parent changes the ids of its chapters.
    for (const chapter of chapters) add(chapter, id, `${name} / ${chapter.title}`)
  }
  for (const top of tops) add(top, null, top.title)
  return { collections, records, places }
}

/** Its picture stands for the collection. */
function firstGame({ games, chapters = [] }: FeaturedCollection): FeaturedGame {
  // Goes down through first chapters until one has games. A collection with neither games nor
  // chapters makes this fail.
  return games.length > 0 ? games[0] : firstGame(chapters[0])
}

function toRecord(game: FeaturedGame) {
  const content = contentOf(game)
  const { cover_fen, move_count } = summarizeRecord({
    content,
    cover_fen: game.cover === 'start' ? game.fen : '',
    move_count: 0,
  })
  const { title, result } = game
  return { title, result, cover_fen, move_count, content: JSON.stringify(content) }
}

function contentOf({ fen, moves, notes }: FeaturedGame) {
  const names = moves.split(' ')
  // The first move decides for the whole line, so one game must not mix two notations.
  const line = isMoveText(names[0]) ? names : stepList2nodeList(names, fen).slice(1)
  return {
    v: RECORD_CONTENT_VERSION,
    moveTree: nodeToData_DhtmlXQ(stepListToNode(fen, line, notes)),
    ptr: { fen, move: '', flipBoard: false, flipHorizontal: false },
  }
}

async function publishCollections(connection: Connection, { collections }: Rows) {
  // The names in this list must match the keys of the row objects, as a key without a match is
  // ignored. The meta object arrives as its JSON text.
  const wanted = sql`json_to_recordset(${JSON.stringify(collections)}::json)
    AS wanted (id uuid, parent_id uuid, title text, description text, meta text,
      time timestamptz)`
  // A collection that exists keeps its updated_at, while created_at is set again because it
  // carries the order.
  await connection.rows(
    sql`INSERT INTO collections
          (id, kind, parent_id, title, description, meta, created_at, updated_at)
        SELECT id, 'folder', parent_id, title, description, meta, time, time FROM ${wanted}
        ON CONFLICT (id) DO UPDATE SET parent_id = excluded.parent_id, title = excluded.title,
          description = excluded.description, meta = excluded.meta, created_at = excluded.created_at`,
  )
  // Collections of users have an owner and stay untouched.
  await connection.rows(
    sql`DELETE FROM collections WHERE owner_id IS NULL AND id NOT IN (SELECT id FROM ${wanted})`,
  )
}

async function publishRecords(connection: Connection, { records }: Rows) {
  const wanted = sql`json_to_recordset(${JSON.stringify(records)}::json)
    AS wanted (id uuid, title text, result text, cover_fen text, move_count integer, content text)`
  await connection.rows(
    sql`INSERT INTO records (id, kind, title, red_player, black_player, result, tags, visibility,
          meta, cover_fen, move_count, tree_hash, source, origin_path, fen)
        SELECT id, 'game', title, '', '', result, '{}', 'public', '{}', cover_fen, move_count,
          '', '', '', '' FROM ${wanted}
        ON CONFLICT (id) DO UPDATE SET title = excluded.title, result = excluded.result,
          cover_fen = excluded.cover_fen, move_count = excluded.move_count`,
  )
  // The contents have a table of their own, keyed by the record, so they follow once the records
  // are there.
  await connection.rows(
    sql`INSERT INTO record_contents (record_id, content) SELECT id, content FROM ${wanted}
        ON CONFLICT (record_id) DO UPDATE SET content = excluded.content`,
  )
  await connection.rows(
    sql`DELETE FROM records WHERE owner_id IS NULL AND id NOT IN (SELECT id FROM ${wanted})`,
  )
}

async function publishPlaces(connection: Connection, { places }: Rows) {
  // Places are dropped and written anew, which also clears those of games that left a collection.
  // Only ownerless collections are affected: a user's own list keeps its entries.
  await connection.rows(
    sql`DELETE FROM collection_records m USING collections c
        WHERE c.id = m.collection_id AND c.owner_id IS NULL`,
  )
  // The star relies on the columns of the AS list standing in the same order as those of the
  // insert.
  await connection.rows(
    sql`INSERT INTO collection_records (collection_id, record_id, place)
        SELECT * FROM json_to_recordset(${JSON.stringify(places)}::json)
          AS wanted (collection_id uuid, record_id uuid, place integer)`,
  )
}

function idOf(name: string): string {
  const digits = createHash('sha256').update(name).digest('hex')
  // Shapes the first 32 digits of the hash into a UUID and overwrites two of them with the version
  // and variant digits. From 0123456789abcdef0123456789abcdef comes
  // 01234567-89ab-8def-8123-456789abcdef.
  return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*$/, '$1-$2-8$3-8$4-$5')
}
