/*
 * Checks, for folders and notebooks alike, which message key a deletion preview leads to, and that
 * this key has a complete text. Both kinds run through the same table of previews.
 */
import { expect, test } from 'vitest'
import { translate } from '@/locales'
import { type DeletionPreview, deletionMessage } from './deletionMessage'

// The count of collections includes the deleted one, so 4 means three children. Notebooks ignore
// children. The last row leaves its third column out and gets the default of the callback.
test.each<[preview: DeletionPreview | null, folder: string, notebook?: string]>([
  [null, 'collection.keep', 'study.keep'],
  ['loading', 'collection.counting', 'study.counting'],
  ['failed', 'countFailed', 'countFailed'],
  [{ collections: 1, records: 0, kept: 2 }, 'collection.empty', 'study.empty'],
  [{ collections: 4, records: 0, kept: 0 }, 'collection.emptyChildren', 'study.empty'],
  [{ collections: 1, records: 5, kept: 0 }, 'collection.withRecords', 'study.withRecords'],
  [{ collections: 2, records: 5, kept: 0 }, 'collection.withRecordsChildren', 'study.withRecords'],
  [{ collections: 2, records: 5, kept: 1 }, 'collection.withRecordsKeptChildren'],
])('tells what a deletion takes: %o', (preview, folder, notebook = 'study.withRecordsKept') => {
  for (const [isStudy, expected] of [[false, folder] as const, [true, notebook] as const]) {
    const { key, counts } = deletionMessage(isStudy, preview)
    expect(key).toBe(expected)
    const text = translate(`recordsUi.deleteDialog.${key}`, { ...counts, place: '' })
    // A key without a text would show its own path, and a count without a value would leave a
    // brace.
    expect(text).not.toMatch(/recordsUi|\{/)
  }
})
