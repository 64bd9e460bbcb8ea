import type { DeletionCounts } from '@/services/records/collectionsApi'

/** What a deletion with records would take, as far as it is known. */
export type DeletionPreview = DeletionCounts | 'loading' | 'failed'

/** The text that tells what goes and what stays, with what it names. */
export function deletionMessage(
  isStudy: boolean,
  /** null while the records stay. */
  preview: DeletionPreview | null,
): { key: string; counts?: Record<string, number> } {
  if (preview === 'failed') return { key: 'countFailed' }
  const branch = isStudy ? 'study' : 'collection'
  if (preview === null) return { key: `${branch}.keep` }
  if (preview === 'loading') return { key: `${branch}.counting` }

  const { collections = 1, records = 0, kept = 0 } = preview
  const children = isStudy ? 0 : Math.max(0, collections - 1)
  const taken = records > 0 ? (kept > 0 ? 'withRecordsKept' : 'withRecords') : 'empty'
  return {
    key: `${branch}.${taken}${children > 0 ? 'Children' : ''}`,
    counts: { children, records, kept },
  }
}
