/*
 * Turns the loosely typed header of a CBL book into the fields of a collection. The header is
 * first reduced to seven known texts; the visible fields are trimmed from these, while the origin
 * keeps them as read, including the creator's mail address, which has no field of its own.
 */
import type { CollectionOrigin } from './collection'
import { isJsonObject, textOf, trimText } from './jsonValue'

const HEADER_KEYS = [
  'name',
  'from',
  'creator',
  'creatoremail',
  'createtime',
  'modifytime',
  'remark',
] as const

type BookHeader = Record<(typeof HEADER_KEYS)[number], string>

export interface BookCollectionFields {
  title: string
  description: string
  author: string
  source: string
  date: string
  origin: CollectionOrigin
}

/** The collection that an imported CBL book becomes. */
export function collectionFromCblInfo(
  info: unknown,
  fileName: string,
  fallbackTitle = '',
): BookCollectionFields {
  const header = readHeader(info)
  // Either kind of slash ends the folder part. Without one, -1 + 1 = 0 keeps the whole name.
  const baseName = fileName.slice(
    Math.max(fileName.lastIndexOf('/'), fileName.lastIndexOf('\\')) + 1,
  )
  return {
    title: header.name.trim() || stemOf(baseName) || fallbackTitle,
    description: header.remark.trim(),
    author: header.creator.trim(),
    source: header.from.trim(),
    date: header.createtime.trim() || header.modifytime.trim(),
    origin: { format: 'cbl', fileName: baseName, meta: header },
  }
}

function readHeader(info: unknown): BookHeader {
  const fields = isJsonObject(info) ? info : {}
  const text = (key: keyof BookHeader) => textOf(fields[key])
  return {
    name: text('name'),
    from: text('from'),
    creator: text('creator'),
    creatoremail: text('creatoremail'),
    createtime: text('createtime'),
    modifytime: text('modifytime'),
    remark: text('remark'),
  }
}

function stemOf(baseName: string): string {
  const dot = baseName.lastIndexOf('.')
  // A dot in first place starts no extension: ".cbl" stays whole, while "a.b.cbl" becomes "a.b".
  return trimText(dot > 0 ? baseName.slice(0, dot) : baseName)
}
