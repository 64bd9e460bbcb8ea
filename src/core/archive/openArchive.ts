import {
  checkArchiveLimits,
  MAX_ARCHIVE_BYTES,
  prepareArchiveEntries,
  skinEntryPath,
} from './archiveEntries'
import { ArchiveError } from './archiveError'
import { archiveBaseName, isSplitVolumeName } from './archiveName'
import { dirName, fileExtension } from './paths'
import { ARCHIVE_SNIFF_BYTES, sniffArchive } from './sniffArchive'
import { typedBlob } from './typedBlob'
import { zipHasSplitMarker } from './zip'
import { listZipFiles, readZipTail, type ZipFile, zipSourceOf } from './zipFiles'

export interface ArchiveEntry {
  path: string
  /** Unpacked. */
  size: number
  read: () => Promise<Blob>
}

export interface OpenedArchive {
  kind: 'zip'
  name: string
  entries: ArchiveEntry[]
  /** The paths of archives in it that can't be read. */
  unread: string[]
  /** Fetches what the entries need before they are read one by one. */
  prefetch: () => Promise<void>
  close: () => void
}

/** Opens a zip archive; other kinds are known and refused. Throws an `ArchiveError`. */
export async function openArchive(file: File): Promise<OpenedArchive> {
  if (file.size > MAX_ARCHIVE_BYTES) throw new ArchiveError('too-large')
  if (isSplitVolumeName(file.name)) throw new ArchiveError('split')
  const source = zipSourceOf(file)
  checkSignature(await source.read(0, ARCHIVE_SNIFF_BYTES))
  if (zipHasSplitMarker(await readZipTail(source))) throw new ArchiveError('split')

  const { entries } = prepareArchiveEntries(await listZipFiles(source))
  const unread: string[] = []
  const files = await expandNestedZips(entries, unread)
  return {
    kind: 'zip',
    name: file.name || 'archive.zip',
    entries: files.map(({ path, size, unpack }) => ({
      path,
      size,
      read: async () => typedBlob(await unpack(), path),
    })),
    unread,
    // A zip archive is read from its file whenever an entry is.
    prefetch: async () => {},
    close: () => {},
  }
}

/** The entries as files to look for skins in, below a folder named after the archive. */
export function skinFilesOf({ name, entries }: OpenedArchive): ArchiveEntry[] {
  return entries.map((entry) => ({ ...entry, path: skinEntryPath(name, entry.path) }))
}

function checkSignature(start: Uint8Array): void {
  const { kind, volume, encryptedHeaders } = sniffArchive(start)
  if (!kind) throw new ArchiveError('bad-archive', 'unknown archive signature')
  if (volume) throw new ArchiveError('split')
  if (encryptedHeaders) throw new ArchiveError('encrypted')
  if (kind !== 'zip') throw new ArchiveError('web-unsupported')
}

/** Puts the files of each inner archive in its place, one level deep, and notes the paths of the `unread` ones. */
async function expandNestedZips(files: readonly ZipFile[], unread: string[]): Promise<ZipFile[]> {
  const expanded: ZipFile[] = []
  for (const file of files) {
    if (fileExtension(file.path) !== 'zip') {
      expanded.push(file)
      continue
    }
    const folder = [dirName(file.path), archiveBaseName(file.path)].filter(Boolean).join('/')
    const { entries } = prepareArchiveEntries(await listNestedZip(file, unread))
    for (const entry of entries) expanded.push({ ...entry, path: `${folder}/${entry.path}` })
    checkArchiveLimits(expanded)
  }
  return expanded
}

/** An inner archive that can't be read doesn't keep the others from being imported. */
async function listNestedZip({ path, unpack }: ZipFile, unread: string[]): Promise<ZipFile[]> {
  try {
    const bytes = await unpack()
    return await listZipFiles({
      size: bytes.length,
      read: async (start, end) => bytes.subarray(start, end),
    })
  } catch (error) {
    console.warn('[archive] 包里的压缩包读不了', path, error)
    unread.push(path)
    return []
  }
}
