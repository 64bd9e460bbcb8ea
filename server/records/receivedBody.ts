import { createHash } from 'node:crypto'
import { type RecordKind, isRecordContent } from '@/core/records/gameRecord'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { LARGEST_CONTENT } from '@/core/records/recordLimits'
import { readMainLine } from '@/core/records/recordSummary'
import { Fields, parseObject, tooLong } from '../http/fields'
import { Refusal } from '../http/reply'

const MOST_NEW_RECORDS = 1000

/** All that is needed of a game, so that its content need not be read again. */
export interface ReceivedGame {
  /** As it is stored. */
  content: string
  moveCount: number
  endFen: string
  pointerFen: string
  /** What tells an equal game, for each kind of record. */
  treeHashes: Record<RecordKind, string>
}

export interface ReceivedRecord {
  /** All but the game. */
  values: JsonObject
  game: ReceivedGame | null
}

export interface ReceivedBody extends ReceivedRecord {
  /** Filled only in a request with several records. */
  records: ReceivedRecord[]
}

/** The body of a request that brings games. */
export function readBody(text: string): ReceivedBody {
  const { records, ...values } = parseObject(text)
  const list: unknown = records ?? []
  if (!Array.isArray(list)) throw new Refusal()
  if (list.length > MOST_NEW_RECORDS) throw tooLong('records')
  return { ...readRecord(values), records: list.map(readRecord) }
}

function readRecord(record: unknown): ReceivedRecord {
  if (!isJsonObject(record)) throw new Refusal()
  const { content, ...values } = record
  return { values, game: content === undefined ? null : readContent(record) }
}

function readContent(record: JsonObject): ReceivedGame {
  const content = new Fields(record).object('content')
  if (!isRecordContent(content)) throw new Refusal()
  const text = JSON.stringify(content)
  if (Buffer.byteLength(text) > LARGEST_CONTENT) throw tooLong('content')
  const tree = withUsualForm(content.moveTree)
  const hash = (kind: RecordKind) => createHash('sha256').update(`${kind}\n${tree}`).digest('hex')
  return {
    content: text,
    ...readMainLine(content.moveTree),
    pointerFen: content.ptr.fen,
    treeHashes: { game: hash('game'), position: hash('position') },
  }
}

/**
 * The board leaves out the counters of a start position, and files of other formats bring their own. The lines of their
 * notes may end as on Windows or on an old Mac. A game that was exported comes back as the same one.
 */
function withUsualForm(moveTree: string): string {
  return moveTree
    .replace(/\r\r?(?=\n|\|\|)/g, '')
    .replaceAll('\r', '||')
    .replace(/(\[DhtmlXQ_fen\][^\s[\]]+ [wb])[^[\]]*/, '$1 - - 0 1')
}
