import { isJsonObject } from './jsonValue'

export const RECORD_CONTENT_VERSION = 2

/** What a saved game holds. Saved state is compared as JSON text, so the order of the fields counts. */
export interface RecordContent {
  v: number
  /** The whole move tree as DhtmlXQ text. */
  moveTree: string
  /** The node that was shown, and how the board was turned. */
  ptr: RecordPointer
  /** Analysis of the tree. It belongs to the tree text beside it and is checked against that when read. */
  analysis?: unknown
  /** The order of alternatives, where it differs from the text's. */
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

/** "link" is readable by whoever has the share token. */
export type RecordVisibility = 'private' | 'link' | 'public'

/** Free metadata; `variant` "jieqi" marks a game of covered pieces. */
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
  /** Counts the server's writes; an update names the version that it builds on. */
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

  /** Study cards: the position, and the game in which it arose. */
  fen?: string
  origin_record_id?: string | null
  origin_path?: string
  origin_ply?: number | null

  /** List rows of the server: the collections that hold the record, and when a card is asked again. */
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

/** What a record is made from or changed by. An unknown player or result may come as null. */
export type RecordFields = Partial<Omit<GameRecord, DescriptionField>> &
  Partial<Record<DescriptionField, string | null>> & {
    /** The device id of an uploaded record, so that an upload that comes twice makes one record. */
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
  /** A random text, another one for each save. */
  save_mark?: string
  /** Each `save_mark` that was sent since the last answer. */
  after_marks?: readonly string[]
}

/** Where something new is kept: on this device or on the server. */
export type RecordDestination = 'local' | 'cloud'

/** The record as lists carry it. */
export function withoutContent(record: GameRecord): GameRecord {
  return { ...record, content: undefined }
}
