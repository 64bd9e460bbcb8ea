import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import { isReadableCollection } from '../records/access'
import { type Page, countRecords, queryRecords, readOrder, readPage } from '../records/recordQuery'
import { presentRecords } from '../records/recordRows'
import {
  type CollectionRow,
  type PresentedCollection,
  collectionColumns,
  presentCollection,
  shortTexts,
} from './collectionRows'

export const COLLECTION_PAGE_SIZE = 50
const SLICE_BYTES = 1024 * 1024

/** The condition says which collections, and whether the viewer may see them. */
export async function readCollections(
  connection: Connection,
  viewer: Viewer | null,
  condition: SqlText,
  { page, texts }: { page?: Page; texts?: SqlText } = {},
): Promise<PresentedCollection[]> {
  const rows = await connection.rows<CollectionRow>(
    sql`SELECT ${collectionColumns(viewer, texts)} FROM collections c
        WHERE ${condition} ORDER BY c.created_at, c.id
        LIMIT ${page?.limit ?? null} OFFSET ${page?.offset ?? 0}`,
  )
  return rows.map((row) => presentCollection(viewer, row))
}

/**
 * What lies in a collection, as rows of a list: a book's thousands of chapters with their prefaces would
 * take more memory than a server has.
 */
export async function readChildren(
  connection: Connection,
  viewer: Viewer | null,
  collectionId: string,
) {
  const children = await readCollections(
    connection,
    viewer,
    sql`c.parent_id = ${collectionId} AND ${isReadableCollection(viewer)}`,
    { texts: shortTexts },
  )
  return children.map((child) => ({ ...child, meta: undefined, date: undefined }))
}

/** Any number of collections, in parts: only the prefaces of one part are in memory at a time. */
export async function* readCollectionSlices(
  connection: Connection,
  viewer: Viewer,
  condition: SqlText,
): AsyncGenerator<PresentedCollection[]> {
  const slices = await connection.rows<{ ids: string[] }>(
    sql`SELECT array_agg(id::text) AS ids FROM (
          SELECT c.id, sum(1000 + octet_length(c.meta) + octet_length(c.description))
            OVER (ORDER BY c.created_at, c.id) / ${SLICE_BYTES}::integer AS slice
          FROM collections c WHERE ${condition}) sized
        GROUP BY slice ORDER BY slice`,
  )
  for (const { ids } of slices) {
    yield await readCollections(connection, viewer, sql`c.id = ANY(${ids}::uuid[])`)
  }
}

export async function readCollection(
  connection: Connection,
  viewer: Viewer | null,
  condition: SqlText,
): Promise<PresentedCollection> {
  const [collection] = await readCollections(
    connection,
    viewer,
    sql`${condition} AND ${isReadableCollection(viewer)}`,
  )
  if (!collection) throw new Refusal()
  return collection
}

/** One page of a collection's records in their manual order. */
export async function readItems(
  connection: Connection,
  viewer: Viewer | null,
  collectionId: string,
  fields: Fields,
) {
  const query = { collectionId, conditions: [], order: readOrder(fields, collectionId, null) }
  const page = readPage(fields, COLLECTION_PAGE_SIZE)
  const rows = await queryRecords(connection, viewer, query, page)
  return {
    items: await presentRecords(connection, viewer, rows),
    total: await countRecords(connection, viewer, query),
  }
}

/** The way from the top down to a collection, as far as the viewer may see it. */
export function readBreadcrumb(
  connection: Connection,
  viewer: Viewer | null,
  collectionId: string,
): Promise<{ id: string; title: string }[]> {
  return connection.rows(
    sql`WITH RECURSIVE way AS (
          SELECT c.id, c.title, c.parent_id, 0 AS step FROM collections c
          WHERE c.id = ${collectionId}
          UNION ALL
          SELECT c.id, c.title, c.parent_id, step + 1 FROM collections c
          JOIN way ON c.id = way.parent_id WHERE ${isReadableCollection(viewer)}
        )
        SELECT id, title FROM way ORDER BY step DESC`,
  )
}
