import { adoptFen } from '@/core/board/position'
import type { CblBook, CblGame } from '@/core/formats/cblBook'
import type { KestruneInfo } from '@/core/kestrune/info'
import { defaultFen } from '@/core/kestrune/position/position'
import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import { collectionFromCblInfo } from '@/core/records/bookCollection'
import {
  type GameRecord,
  RECORD_CONTENT_VERSION,
  type RecordFields,
} from '@/core/records/gameRecord'
import { infoToRecord } from '@/core/records/fileInfo'
import { LONGEST_DESCRIPTION, LONGEST_META, LONGEST_TEXT } from '@/core/records/recordLimits'
import type { PlainMoveNode } from '@/core/types'
import { translate } from '@/locales'

type Description = Pick<GameRecord, 'title' | 'red_player' | 'black_player' | 'result' | 'meta'>

/** What is known of a game from a file, in texts that the server takes. */
export function describeImport(
  info: KestruneInfo | null,
  fileName: string,
  fallbackTitle = '',
): Description {
  const described = info && infoToRecord(info, fileName)
  const { red_player: red = '', black_player: black = '', result = '' } = described ?? {}
  const players = red && black && `${red} vs ${black}`
  return {
    title: cutTitle(described?.title || players || fallbackTitle),
    red_player: cutTitle(red),
    black_player: cutTitle(black),
    result: cutTitle(result),
    meta: fitMeta(described?.meta ?? (fileName ? { source_file: fileName } : {})),
  }
}

/** The library record of a game from a file. */
export function buildImportRecord(
  node: PlainMoveNode,
  info: KestruneInfo | null,
  fileName: string,
  fallbackTitle = '',
): RecordFields {
  const { title, red_player, black_player, result, meta } = describeImport(
    info,
    fileName,
    fallbackTitle,
  )
  const fen = adoptFen(node.fen || defaultFen)
  return {
    kind: 'game',
    source: 'import',
    title: title || translate('saveGame.untitled'),
    red_player: red_player || null,
    black_player: black_player || null,
    result: result || null,
    tags: [],
    meta,
    content: {
      v: RECORD_CONTENT_VERSION,
      moveTree: nodeToData_DhtmlXQ({ ...node, fen }),
      ptr: { fen, move: '', flipBoard: false, flipHorizontal: false },
    },
  }
}

/** A game without a title is named by its place in the book. */
export function bookGameRecord(
  { node, info }: CblGame & { node: PlainMoveNode },
  place: number,
  book: CblBook,
  fileName: string,
): RecordFields {
  const title = info.title?.trim() || numberedTitle(book, place, fileName)
  return buildImportRecord(node, { ...info, title }, fileName)
}

export function numberedTitle(book: CblBook, place: number, fileName: string): string {
  const name = bookTitle(book, fileName) || translate('recordsUi.import.bookFallback')
  return translate('recordsUi.import.bookGameTitle', { book: name, n: place })
}

export function bookTitle({ info }: CblBook, fileName: string): string {
  return collectionFromCblInfo(info, fileName).title
}

/** The collection that a book becomes. */
export function bookCollectionFields({ info }: CblBook, fileName: string) {
  const fields = collectionFromCblInfo(info, fileName, translate('recordsUi.import.bookFallback'))
  const { author, source, date, origin } = fields
  return {
    ...fields,
    title: cutTitle(fields.title),
    description: fields.description.slice(0, LONGEST_DESCRIPTION),
    author: cutTitle(author),
    source: cutTitle(source),
    date: cutTitle(date),
    // Its texts stand in the metadata beside these.
    origin: { ...origin, meta: fitMeta(origin.meta, LONGEST_META / 2) },
  }
}

/** Macs name files with letters and their marks apart, which no search for the whole letter finds. */
export function cutTitle(title: string): string {
  return title.normalize().slice(0, LONGEST_TEXT)
}

/** Long texts in it lose their ends until the whole fits. */
function fitMeta(meta: Record<string, unknown>, longest = LONGEST_META): Record<string, unknown> {
  let fitting = meta
  for (let most = longest; JSON.stringify(fitting).length > longest; most = Math.floor(most / 2)) {
    fitting = Object.fromEntries(
      Object.entries(meta).map(([key, value]) => [
        key,
        typeof value === 'string' ? value.slice(0, most) : value,
      ]),
    )
    if (most === 0) break
  }
  return fitting
}
