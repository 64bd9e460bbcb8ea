import type { GameRecord } from '@/core/records/gameRecord'

export interface SortOption {
  value: string
  labelKey: string
}

/** What record lists can be sorted by. A collection has its manual order besides. */
export const RECORD_SORT_OPTIONS: readonly SortOption[] = [
  { value: 'created_at_desc', labelKey: 'recordsUi.sort.createdDesc' },
  { value: 'created_at_asc', labelKey: 'recordsUi.sort.createdAsc' },
  { value: 'updated_at_desc', labelKey: 'recordsUi.sort.updatedDesc' },
  { value: 'title_asc', labelKey: 'recordsUi.sort.titleAsc' },
  { value: 'title_desc', labelKey: 'recordsUi.sort.titleDesc' },
]

/** Answering a card changes it, so study notebooks aren't sorted by the last change. */
export const STUDY_SORT_OPTIONS = RECORD_SORT_OPTIONS.filter(
  ({ value }) => value !== 'updated_at_desc',
)

export const DEFAULT_STUDY_SORT = 'created_at_desc'

export function isStudySort(value: unknown): value is string {
  return STUDY_SORT_OPTIONS.some((option) => option.value === value)
}

type Compare = (a: GameRecord, b: GameRecord) => number

/** Orders records as the server does, so that records of both places can be shown as one list. */
export function recordSortComparator(sort: string): Compare {
  const direction = sort.endsWith('_asc') ? 1 : -1
  const keyOf = sort.startsWith('title_') ? titleKey : dateKey(sort.startsWith('updated_at_'))
  return (a, b) => direction * compare(keyOf(a), keyOf(b)) || compare(a.id, b.id)
}

const titleKey = ({ title }: GameRecord) => (title ?? '').toLowerCase()

const dateKey = (isLastChange: boolean) => (record: GameRecord) =>
  Date.parse((isLastChange && record.updated_at) || record.created_at) || 0

function compare<Key extends string | number>(a: Key, b: Key): number {
  if (a === b) return 0
  return a < b ? -1 : 1
}
