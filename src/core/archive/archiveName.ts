import { fileExtension } from './paths'

const ARCHIVE_TYPES: ReadonlySet<string> = new Set([
  'application/zip',
  'application/x-zip-compressed',
  'application/x-zip',
  'application/vnd.rar',
  'application/x-rar-compressed',
  'application/x-rar',
  'application/x-7z-compressed',
])

export type ArchiveKind = 'zip' | 'rar' | '7z'

/** The kind of archive that a file name promises. */
export function archiveExtension(name: string): ArchiveKind | null {
  const extension = fileExtension(name)
  return extension === 'zip' || extension === 'rar' || extension === '7z' ? extension : null
}

/** Some systems hand over files without a telling name, but with a type. */
export function isArchiveFile({ name, type }: Pick<File, 'name' | 'type'>): boolean {
  const [mainType] = type.toLowerCase().split(';')
  return archiveExtension(name) !== null || ARCHIVE_TYPES.has(mainType.trim())
}

/** One file of a set over which an archive is spread: x.z01, x.r00, x.7z.001, x.part1.rar. */
export function isSplitVolumeName(name: string): boolean {
  return /\.(?:[zr]\d{2}|(?:zip|rar|7z)\.\d{3}|part\d+\.rar)$/.test(name.toLowerCase())
}

/** What to call an archive: its file's name without folders and ending. */
export function archiveBaseName(name: string): string {
  const file = name.slice(Math.max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1)
  return file.replace(/\.(?:zip|rar|7z)$/i, '').trim() || file.trim() || 'archive'
}
