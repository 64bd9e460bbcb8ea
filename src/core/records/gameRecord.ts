import { isJsonObject } from './jsonValue'

export const RECORD_CONTENT_VERSION = 2

/** A game as it is saved. Keep the order of the fields: saved games are compared as JSON text. */
export interface RecordContent {
  v: number
  /** The whole move tree as DhtmlXQ text. */
  moveTree: string
  /** The node that was shown, and how the board was turned. */
  ptr: RecordPointer
  /** Analysis of the tree. It fits only the text in `moveTree`, which is checked when both are read. */
  analysis?: unknown
  /** The order of alternative moves, if it isn't the order in `moveTree`. */
  order?: unknown
}

export interface RecordPointer {
  fen: string
  move: string
  flipBoard: boolean
  flipHorizontal: boolean
}

/** Whether a stored or received value can be opened as a game. */
export function isRecordContent(value: unknown): value is RecordContent {
  return (
    isJsonObject(value) &&
    typeof value.v === 'number' &&
    typeof value.moveTree === 'string' &&
    isJsonObject(value.ptr) &&
    typeof value.ptr.fen === 'string'
  )
}

/** "position" is a study card. */
export type RecordKind = 'game' | 'position'

/** "link": everybody who has the share token can read the record. */
export type RecordVisibility = 'private' | 'link' | 'public'

/** More facts about the game, under any names. `variant` is "jieqi" for a game with covered pieces. */
export type RecordMeta = Record<string, unknown>

/** One stored game or study card. Ids of device records start with "local-"; all others are the server's. */
export interface GameRecord {
  id: string
  kind: RecordKind
  title: string
  red_player: string
  black_player: string
  result: string
  tags: string[]
  visibility: RecordVisibility
  share_token: string | null
  is_owner: boolean
  /** Rises with each change on the server. An update names the version that it changes. */
  version: number
  meta: RecordMeta
  /** Absent in lists. */
  content?: RecordContent
  /** ISO-8601 in UTC with milliseconds, as are all times of a record. */
  created_at: string
  updated_at: string
  cover_fen: string
  /** Moves on the main line. */
  move_count: number
  collection_ids?: string[]

  /** Where the record came from, such as "import". */
  source?: string
  /** The record of another user that this one was copied from. */
  source_record_id?: string | null

  /** Study cards: the position, and the game that it comes from. */
  fen?: string
  origin_record_id?: string | null
  origin_path?: string
  origin_ply?: number | null

  /** Only in lists from the server: the collections that hold the record, and when a card is asked again. */
  collections?: { title: string; kind: string }[]
  due_at?: string | null
  study?: { interval_days: number } | null

  /** Device records: the account that the record belongs to, and the state of its upload. */
  account_id?: string | null
  upload_owner?: string | null
  upload_cloud_id?: string
  upload_version?: number
  uploaded_id?: string
  upload_error?: string | null
}

/** What people write about a game. */
type DescriptionField = 'title' | 'red_player' | 'black_player' | 'result'

export type RecordDescription = Pick<GameRecord, DescriptionField>

/** The fields of a new record, or those that a change sets. null means an unknown player or result. */
export type RecordFields = Partial<Omit<GameRecord, DescriptionField>> &
  Partial<Record<DescriptionField, string | null>> & {
    /** The record's id on the device that uploads it. An upload that arrives twice makes only one record. */
    client_id?: string
    /** Where a new record is filed. */
    collection_id?: string | null
  }

export type RecordPatch = RecordFields & { id: string }

/**
 * A change that goes to the server. Its answer may never come, because the page goes away or the
 * connection breaks. So the page marks what it saves, and names the marks in its next save: the server
 * may have got any of them, or none.
 */
export type ServerRecordPatch = RecordPatch & {
  /** A random text, new for each save. */
  save_mark?: string
  /** Each `save_mark` that was sent since the last answer. */
  after_marks?: readonly string[]
}

/** Where something new is kept: on this device or on the server. */
export type RecordDestination = 'local' | 'cloud'

/** The record without its game, as lists hold it. */
export function withoutContent(record: GameRecord): GameRecord {
  return { ...record, content: undefined }
}
