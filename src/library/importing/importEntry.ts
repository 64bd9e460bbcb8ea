import { isArchiveFile } from '@/core/archive/archiveName'
import { fileExtension } from '@/core/archive/paths'
import { crc32 } from '@/core/crc32'
import type { ReadRecord } from '@/core/formats/readRecordFile'
import { byName, isRecordFileName } from '../files/folderEntries'

/** One file or text that an import brings to the library. */
export interface ImportEntry {
  /** The name of the file; "" for a text. */
  name: string
  /** The folders that it came in, outermost first. */
  directories: string[]
  file?: File
  text?: string
  /** What was read of it already. */
  parsed?: ReadRecord | null
  /** Indices of the games of a book that are imported; without them all are. */
  games?: readonly number[]
  read: () => Promise<File>
}

/** What is kept of an entry while the user signs in. */
export type StoredEntry = Pick<ImportEntry, 'name' | 'directories' | 'file' | 'text'>

/**
 * Beside the games of a folder lies a lot that nobody wants to hear of. But an archive may hold more games: it is
 * named among the files that weren't imported.
 */
export function entriesFromFiles(files: readonly File[]): ImportEntry[] {
  return files
    .filter(
      (file) => !file.webkitRelativePath || isRecordFileName(file.name) || isArchiveFile(file),
    )
    .map((file) => ({
      name: file.name,
      directories: file.webkitRelativePath.split('/').slice(0, -1).filter(Boolean),
      file,
      read: async () => file,
    }))
}

/** Entries as they were before they were stored. */
export function preparedEntries(
  stored: readonly StoredEntry[],
  parse: (text: string) => ReadRecord | null,
): ImportEntry[] {
  return stored.map((entry) => {
    const { file, text } = entry
    if (file) return { ...entry, read: async () => file }
    const read = () => Promise.reject(new Error('unreadable'))
    return { ...entry, parsed: parse(text ?? ''), read }
  })
}

export function isBookEntry({ name, parsed }: ImportEntry): boolean {
  return parsed?.type === 'cbl' || fileExtension(name) === 'cbl'
}

/** Holds the name and the list of games of a book. */
const TELLING_BYTES = 100_000

/** Tells the same files from others, whatever those are called. Books of equally many games have the same size. */
export async function sourceOf(entries: readonly ImportEntry[]): Promise<string> {
  const bytes = entries.reduce((sum, { file }) => sum + (file?.size ?? 0), 0)
  const beginning = sortEntries(entries).at(0)?.file?.slice(0, TELLING_BYTES)
  // One that can't be read any more is told with the others that failed.
  const read = await beginning?.arrayBuffer().catch(() => undefined)
  return [entries.length, bytes, crc32(new Uint8Array(read ?? []))].join()
}

/** How many levels of collections the entry makes. */
export function entryDepth(entry: ImportEntry, keepStructure: boolean): number {
  return (keepStructure ? entry.directories.length : 0) + (isBookEntry(entry) ? 1 : 0)
}

/** By path, as people sort names: a browser tells the files of a folder in the order of its disk. */
export function sortEntries(entries: readonly ImportEntry[]): ImportEntry[] {
  return entries.toSorted((a, b) =>
    comparePaths([...a.directories, a.name], [...b.directories, b.name]),
  )
}

function comparePaths(path: readonly string[], other: readonly string[]): number {
  for (const [level, name] of path.entries()) {
    const order = level < other.length ? byName.compare(name, other[level]) : 1
    if (order !== 0) return order
  }
  return path.length - other.length
}
