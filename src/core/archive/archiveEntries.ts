import { RECORD_FILE_EXTENSIONS } from '@/core/formats/recordExtensions'
import { ArchiveError } from './archiveError'
import { archiveBaseName } from './archiveName'
import { baseName, dirName, fileExtension, groupFilesByDir } from './paths'
import { detectSkinPackFormat } from './skinPackFormat'

/** For the archive file, and for everything in it when unpacked. */
export const MAX_ARCHIVE_BYTES = 200 * 1024 * 1024
export const MAX_ARCHIVE_ENTRIES = 5000
/** Unpacked. */
export const MAX_ARCHIVE_ENTRY_BYTES = 50 * 1024 * 1024

interface Entry {
  path: string
  /** Unpacked. */
  size: number
}

export interface ArchiveContents<Kept> {
  kind: 'both' | 'records' | 'skins' | 'none'
  records: Kept[]
  /** The number of folders that hold a skin. */
  skinGroups: number
}

/** The files of an archive under clean paths. Those whose path can't be trusted are left out. */
export function prepareArchiveEntries<Listed extends Entry & { directory?: boolean }>(
  entries: readonly Listed[],
): { entries: Listed[]; dropped: number } {
  const files = entries.filter(({ path, directory }) => !directory && !path.endsWith('/'))
  checkArchiveLimits(files)
  const kept: Listed[] = []
  for (const file of files) {
    const path = sanitizeArchivePath(file.path)
    if (path !== null) kept.push({ ...file, path })
  }
  return { entries: kept, dropped: files.length - kept.length }
}

/** What passes this can be unpacked without filling the memory. */
export function checkArchiveLimits(entries: readonly Pick<Entry, 'size'>[]): void {
  if (entries.length > MAX_ARCHIVE_ENTRIES) throw new ArchiveError('too-many')
  const sizes = entries.map(({ size }) => size || 0)
  if (sizes.some((size) => size > MAX_ARCHIVE_ENTRY_BYTES)) throw new ArchiveError('file-too-large')
  const total = sizes.reduce((sum, size) => sum + size, 0)
  if (total > MAX_ARCHIVE_BYTES) throw new ArchiveError('too-large')
}

/** A path below the archive's folder; null for one that leads out of it, and for hidden and system files. */
export function sanitizeArchivePath(path: string): string | null {
  const whole = path.replaceAll('\\', '/')
  if (/^(?:\/|[a-z]:)/i.test(whole)) return null
  const parts = whole.split('/').filter((part) => part !== '' && part !== '.')
  const isRefused = parts.some((part) => part.startsWith('.') || part === '__MACOSX')
  const isSystemFile = /^(?:thumbs\.db|desktop\.ini)$/i.test(parts.at(-1) ?? '')
  return parts.length === 0 || isRefused || isSystemFile ? null : parts.join('/')
}

/** Tells games from skins. A text file beside skins describes them, unless there are games as well. */
export function classifyArchiveEntries<Kept extends Entry>(
  entries: readonly Kept[],
): ArchiveContents<Kept> {
  const skinFolders = new Set(
    groupFilesByDir(entries)
      .filter(({ files }) => detectSkinPackFormat(files.map(({ path }) => path)))
      .map(({ dir }) => dir),
  )
  const candidates = entries.filter(
    ({ path }) =>
      RECORD_FILE_EXTENSIONS.includes(fileExtension(path)) && !skinFolders.has(dirName(path)),
  )
  const areNotes = skinFolders.size > 0 && candidates.every(({ path }) => isTextFile(path))
  const records = areNotes ? [] : candidates
  return { kind: nameKind(records.length, skinFolders.size), records, skinGroups: skinFolders.size }
}

/** The folders of each record, from one named after the archive; an outer folder of that name isn't doubled. */
export function recordEntryDirectories<Kept extends Pick<Entry, 'path'>>(
  records: readonly Kept[],
  archiveName: string,
): { record: Kept; name: string; directories: string[] }[] {
  const root = archiveBaseName(archiveName)
  const folders = records.map(({ path }) => dirName(path).split('/').filter(Boolean))
  const [outer = ''] = folders.at(0) ?? []
  const isRoot = outer.trim().toLowerCase() === root.toLowerCase()
  const isDoubled = isRoot && folders.every(([first]) => first === outer)
  return records.map((record, index) => ({
    record,
    name: baseName(record.path),
    directories: [root, ...folders[index].slice(isDoubled ? 1 : 0)],
  }))
}

export function skinEntryPath(archiveName: string, path: string): string {
  return `${archiveBaseName(archiveName)}/${path}`
}

function isTextFile(path: string): boolean {
  return fileExtension(path) === 'txt'
}

function nameKind(records: number, skins: number): ArchiveContents<never>['kind'] {
  if (records > 0) return skins > 0 ? 'both' : 'records'
  return skins > 0 ? 'skins' : 'none'
}
