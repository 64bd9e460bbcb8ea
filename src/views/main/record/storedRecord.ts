import { type RecordContent, isRecordContent } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { OPEN_RECORD_KEY, readKeptJson } from '@/services/keptBoards'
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
  /** It is saved only on purpose. The four fields after this one are about such games. */
  manual?: boolean
  treeDirty?: boolean
  baseMoves?: number
  /** The text of the saved tree, while the board has another one. */
  baseTree: string | null
  /** The changes are more than moves that were tried out. */
  editDirty?: boolean
  /** The account that it belongs to. */
  owner: string | null
  /** Of the saves since the last answer. The server may have got any of them. */
  saveMarks: string[]
}

/** Null for a text that names no record or holds no game. */
export function readStoredRecord(): StoredCloudRecord | null {
  const stored = readKeptJson(OPEN_RECORD_KEY)
  if (!isJsonObject(stored) || !isRecordContent(stored.content)) return null
  const text = (name: string) => {
    const value = stored[name]
    return typeof value === 'string' ? value : ''
  }
  const flag = (name: string) => {
    const value = stored[name]
    return typeof value === 'boolean' ? value : undefined
  }
  const id = text('id')
  if (!id) return null
  return {
    id,
    title: text('title'),
    meta: stored.meta ? readRecordInfo(stored.meta) : null,
    content: stored.content,
    dirty: flag('dirty') ?? false,
    scoresOnly: flag('scoresOnly') ?? false,
    manual: flag('manual'),
    treeDirty: flag('treeDirty'),
    baseMoves: typeof stored.baseMoves === 'number' ? stored.baseMoves : undefined,
    baseTree: text('baseTree') || null,
    editDirty: flag('editDirty'),
    owner: text('owner') || null,
    saveMarks: texts(stored.saveMarks),
  }
}

const texts = (value: unknown) =>
  Array.isArray(value) ? value.filter((text) => typeof text === 'string') : []

/**
 * Answers whether the device keeps it. A copy that finds no room goes: an older one in its place would
 * come back, perhaps as another game.
 */
export function writeStoredRecord(record: StoredCloudRecord, keep: KeptBoard['keep']): boolean {
  if (keep({ [OPEN_RECORD_KEY]: JSON.stringify(record) })) return true
  keep({ [OPEN_RECORD_KEY]: null })
  return false
}
