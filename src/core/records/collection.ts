import type { GameRecord } from './gameRecord'
import { isJsonObject, textOf, trimText } from './jsonValue'

/** Where a collection was imported from. */
export interface CollectionOrigin {
  /** "cbl" for a book. */
  format: string
  fileName: string
  meta: Record<string, unknown>
}

/** A folder of records or a study notebook. */
export interface Collection {
  id: string
  title: string
  /** "folder" or "study" (a notebook of study cards); a kind of a later release is kept. */
  kind: string
  parent_id: string | null
  description: string
  author: string
  source: string
  date: string
  origin: CollectionOrigin | null
  /** The manual order of the collection's device records. */
  item_ids: string[]
  /**
   * Chosen by the client that made the collection, so that a request that arrives twice makes only one. Only the
   * owner gets it.
   */
  client_id?: string | null
  created_at?: string
  /** Also tells whether somebody else changed the order meanwhile. */
  updated_at?: string

  /** Sent by the server only. */
  type?: string
  owner_id?: string | null
  is_owner?: boolean
  /** Whoever has its link can read it. */
  is_public?: boolean
  /** The link opens the collections inside as well. */
  shares_inner?: boolean
  share_token?: string | null
  item_count?: number
  children_count?: number
  due_count?: number
  cover_image?: string | null
  /** Of a featured collection: the position that pictures it. */
  cover_fen?: string | null
  /** The server's place for author, source, date and origin. */
  meta?: CollectionMeta

  /** Device collections only: server records that they hold, and the state of their own upload. */
  cloud_items?: GameRecord[]
  cloud_id?: string
  cloud_owner?: string
  upload_client_id?: string
  account_id?: string | null
  upload_owner?: string | null
  upload_error?: string | null
}

export interface CollectionMeta {
  creator?: string
  source?: string
  date?: string
  origin?: CollectionOrigin | null
}

/** The server records that a collection of the device holds, as members of that collection alone. */
export function cloudItemsOf({ id, cloud_items = [] }: Collection): GameRecord[] {
  return cloud_items.map((item) => ({ ...item, collection_ids: [id] }))
}

/** Reads a stored or received collection without trust; null when it has no id. Unknown fields stay. */
export function normalizeCollection(value: unknown): Collection | null {
  if (!isJsonObject(value) || !isFilledText(value.id)) return null
  return {
    ...value,
    id: value.id,
    title: trimText(value.title),
    kind: isFilledText(value.kind) ? value.kind : 'folder',
    parent_id: isFilledText(value.parent_id) ? value.parent_id : null,
    description: textOf(value.description),
    author: trimText(value.author),
    source: trimText(value.source),
    date: trimText(value.date),
    origin: normalizeOrigin(value.origin),
    item_ids: Array.isArray(value.item_ids) ? value.item_ids.filter(isFilledText) : [],
  }
}

function normalizeOrigin(value: unknown): CollectionOrigin | null {
  if (!isJsonObject(value) || typeof value.format !== 'string') return null
  return {
    ...value,
    format: value.format,
    fileName: trimText(value.fileName),
    meta: isJsonObject(value.meta) ? { ...value.meta } : {},
  }
}

function isFilledText(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}
