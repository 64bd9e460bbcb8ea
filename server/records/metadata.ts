import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'

/** Lists carry the metadata of all their rows. A book's holds its preface. */
const LONGEST_META = 200_000

/** The free metadata of a record or a collection as JSON text; null where the request has none. */
export function readMetadata(fields: Fields): string | null {
  const meta = fields.object('meta')
  const text = meta && JSON.stringify(meta)
  if (text && text.length > LONGEST_META) throw new Refusal('tooLarge')
  return text
}
