import { type RecordContent, isRecordContent } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { OPEN_RECORD_KEY } from '@/services/boardTexts'
import { readKeptJson, readKeptText } from '@/services/keptBoards'
import type { KeptBoard } from '../saving/useKeptBoard'
import { type RecordInfo, readRecordInfo } from './recordInfo'

/** The record on the board as this device keeps it: neither the network nor the end of the page takes it away. */
export interface StoredCloudRecord {
  id: string
  title: string
  meta: RecordInfo | null
  content: RecordContent
  /** Something of it isn't saved yet. */
  dirty: boolean
  /** Only the engine's scores are missing there, and nobody's work. */
  scoresOnly: boolean
  /** It is saved only on purpose. */
  manual: boolean
  /** The text of the saved tree, while the board has another one. */
  baseTree: string | null
  /** The order of that tree's alternative moves, if the text alone doesn't tell it. */
  baseOrder?: unknown
  /** The account that it belongs to. */
  owner: string | null
  /** Of the saves since the last answer. The server may have got any of them. */
  saveMarks: string[]
}

/** All but the moves, which stand in the game's own text. */
export type StoredRecordInfo = Omit<StoredCloudRecord, 'content'>

/** Null for what names no record or holds no game. */
export function readStoredRecord(
  stored: unknown = readKeptJson(OPEN_RECORD_KEY),
): StoredCloudRecord | null {
  if (!isJsonObject(stored) || !isRecordContent(stored.content)) return null
  const text = (name: string) => {
    const value = stored[name]
    return typeof value === 'string' ? value : ''
  }
  const id = text('id')
  if (!id) return null
  const meta = stored.meta ? readRecordInfo(stored.meta) : null
  const { manual = Boolean(meta?.meta?.source_file) } = stored
  return {
    id,
    title: text('title'),
    meta,
    content: stored.content,
    dirty: stored.dirty === true,
    scoresOnly: stored.scoresOnly === true,
    manual: manual === true,
    baseTree: text('baseTree') || null,
    baseOrder: stored.baseOrder,
    owner: text('owner') || null,
    saveMarks: texts(stored.saveMarks),
  }
}

const texts = (value: unknown) =>
  Array.isArray(value) ? value.filter((text) => typeof text === 'string') : []

/**
 * A copy that finds no room goes, as one does that the board no longer belongs to: it would come back in the place of
 * what is on the board. Answers what the game's own text has to say of the record then.
 */
export function writeStoredRecord(
  record: StoredCloudRecord | null,
  keep: KeptBoard['keep'],
): StoredRecordInfo | null {
  if (record && keep({ [OPEN_RECORD_KEY]: JSON.stringify(record) })) return null
  if (readKeptText(OPEN_RECORD_KEY) !== null) keep({ [OPEN_RECORD_KEY]: null })
  if (!record) return null
  const { content: _content, ...info } = record
  return info
}
