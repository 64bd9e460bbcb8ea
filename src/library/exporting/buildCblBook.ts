/*
 * Turns a list of records into one book file. Each record is loaded in turn, read into a move tree
 * and added in the order given, and the collection's own details become the book's header. Records
 * that the loader can't deliver are left out.
 */
import type { CblBookInfo, CblGame } from '@/core/formats/cblBook'
import { exportCblBlob } from '@/core/formats/recordExport'
import { createBreather } from '@/core/longWork'
import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { moveTreeToPlain } from '@/core/tree/moveTreeNode'
import { ExportError } from './exportError'
import type { ExportLoader } from './exportLoader'
import { readGame } from './readGame'

interface BuildOptions {
  loader: ExportLoader
  onProgress?: (done: number, total: number) => void
}

/** The records of a collection as one book. */
export async function buildCblBook(
  collection: Collection,
  records: readonly GameRecord[],
  { loader, onProgress }: BuildOptions,
): Promise<Blob> {
  loader.plan(records.map(({ id }) => id))
  const breathe = createBreather()
  const books: CblGame[] = []
  for (const [index, { id }] of records.entries()) {
    const found = await loader.load(id)
    if (found) {
      const { root, info } = readGame(found.record)
      books.push({ node: moveTreeToPlain(root), info })
    }
    // Progress counts records that were tried, not games that were added, so it reaches the total
    // even when some are left out.
    onProgress?.(index + 1, records.length)
    await breathe()
  }
  // Covers an empty list as well as one where no record could be loaded.
  if (books.length === 0) throw new ExportError('EMPTY', 'Nothing to export')
  return exportCblBlob({ books, info: describeBook(collection) })
}

/** A collection that came from a book keeps what that book said about itself. */
function describeBook(collection: Collection): CblBookInfo {
  const { title, description, author, source, date, meta, created_at } = collection
  const header = textsOf((collection.origin ?? meta?.origin)?.meta)
  // The header comes first, so that the fields below replace its values. They are chained with ||,
  // not ??, so an empty author falls through to meta and then to the header. The modification time
  // is always now, in UTC, cut to whole seconds.
  return {
    ...header,
    name: title || '',
    remark: description || header.remark || '',
    creator: author || meta?.creator || header.creator || '',
    from: source || meta?.source || header.from || '',
    createtime: date || meta?.date || header.createtime || created_at || '',
    modifytime: new Date().toISOString().slice(0, 19).replace('T', ' '),
  }
}

function textsOf(values: Record<string, unknown> = {}): Record<string, string | undefined> {
  const texts: Record<string, string> = {}
  // Values that aren't texts are dropped, since the header's fields are used as strings.
  for (const [key, value] of Object.entries(values))
    if (typeof value === 'string') texts[key] = value
  return texts
}
