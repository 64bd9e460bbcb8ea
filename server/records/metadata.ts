import { LONGEST_META } from '@/core/records/recordLimits'
import { type Fields, tooLong } from '../http/fields'

/** The free metadata of a record or a collection as JSON text; null where the request has none. */
export function readMetadata(fields: Fields): string | null {
  const meta = fields.object('meta')
  const text = meta && JSON.stringify(meta)
  if (text && text.length > LONGEST_META) throw tooLong('meta')
  return text
}
