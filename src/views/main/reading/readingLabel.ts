/*
 * Chooses the name of a reading list by its source: collections and local books go by their own
 * title, the other two by a translated text.
 */
import { translate } from '@/locales'
import { collectionTitle } from '@/services/records/collectionTitle'
import type { ReadingContext } from '@/stores/reading/readingContext'

/** What a list that is read is called. */
export function readingLabel({ source, title, kind, query }: ReadingContext): string {
  switch (source) {
    case 'collection':
      return collectionTitle({ title, kind })
    case 'local':
      return title
    case 'uncategorized':
      return translate('gui.reading.uncategorized')
    case 'all':
      // Only this source looks at the query.
      return translate(query ? 'gui.reading.filtered' : 'gui.reading.allRecords')
  }
}
