import { fileExtension, isJunkPath } from '@/core/archive/paths'
import { RECORD_FILE_EXTENSIONS } from '@/core/formats/recordExtensions'
import type { NativeFolderEntry } from '@/services/platform/adapter'

/** A folder may hold games that were saved as data. */
const FOLDER_EXTENSIONS: ReadonlySet<string> = new Set([...RECORD_FILE_EXTENSIONS, 'json'])

export const FILES_PAGE_SIZE = 100

/** 2 before 10. */
export const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })

/** Whether a file among others is worth a look. */
export function isRecordFileName(name: string): boolean {
  return FOLDER_EXTENSIONS.has(fileExtension(name)) && !isJunkPath(name)
}

/** What a listing shows: folders and then games, by name. */
export function filterFolderEntries(
  entries: readonly NativeFolderEntry[],
  search = '',
): NativeFolderEntry[] {
  const wanted = search.trim().toLowerCase()
  return entries
    .filter(({ name, directory }) => directory || isRecordFileName(name))
    .filter(({ name }) => name.toLowerCase().includes(wanted))
    .toSorted(
      (a, b) =>
        Number(b.directory) - Number(a.directory) ||
        byName.compare(a.name, b.name) ||
        (a.name < b.name ? -1 : 1),
    )
}

/** The page of a listing that shows a file; 0 when none does. */
export function pageOfEntry(
  entries: readonly NativeFolderEntry[],
  path: string,
  pageSize = FILES_PAGE_SIZE,
): number {
  const place = entries.findIndex((entry) => !entry.directory && entry.path === path)
  return Math.ceil((place + 1) / pageSize)
}
