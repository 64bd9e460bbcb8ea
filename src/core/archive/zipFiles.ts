/*
 * Lists a zip archive from its end record and central directory, and leaves the content of a file
 * unread until its `unpack` is called. The source must therefore stay readable after the listing
 * is done. Errors from listing and unpacking reach the caller as `ArchiveError`.
 */
import { crc32InTurns } from '@/core/crc32'
import { errorMessage } from '@/core/errorMessage'
import { MAX_ARCHIVE_ENTRY_BYTES } from './archiveEntries'
import { ArchiveError } from './archiveError'
import { inflate, inflateInTurns } from './inflate'
import { SkinPackError } from './skinPackError'
import {
  findZipEndRecord,
  hasEncryptedEntry,
  readZipCentralDirectory,
  takeStored,
  ZIP_DEFLATED,
  ZIP_ENCRYPTED,
  ZIP_LOCAL_SIZE,
  ZIP_STORED,
  ZIP_TAIL_SIZE,
  type ZipEntry,
  zipLocalHeaderSize,
} from './zip'

/** A zip archive on disk or in memory, of which only the parts in use are read. */
export interface ZipSource {
  size: number
  /**
   * `end` is exclusive, as in `Blob.slice`.
   */
  read: (start: number, end: number) => Promise<Uint8Array<ArrayBuffer>>
}

export interface ZipFile {
  path: string
  /** Unpacked. */
  size: number
  directory: boolean
  unpack: () => Promise<Uint8Array<ArrayBuffer>>
}

/** Packed data above this is unpacked in turns with the page. */
const UNPACK_AT_ONCE = 1024 * 1024

const AES_ENCRYPTED = 99

export function zipSourceOf(file: Blob): ZipSource {
  return {
    size: file.size,
    read: async (start, end) => new Uint8Array(await file.slice(start, end).arrayBuffer()),
  }
}

export function readZipTail({ size, read }: ZipSource): Promise<Uint8Array> {
  // An archive shorter than the tail is read from 0; `Blob.slice` would count a negative start
  // from the end.
  return read(Math.max(0, size - ZIP_TAIL_SIZE), size)
}

export async function listZipFiles(source: ZipSource): Promise<ZipFile[]> {
  try {
    const { count, cdOffset, cdSize } = findZipEndRecord(await readZipTail(source))
    const directory = await source.read(cdOffset, cdOffset + cdSize)
    const entries = readZipCentralDirectory(directory, count)
    if (hasEncryptedEntry(entries)) throw new ArchiveError('encrypted')
    return entries.map((entry) => ({
      path: entry.name,
      size: entry.size,
      directory: entry.directory,
      unpack: () => unpackEntry(source, entry),
    }))
  } catch (error) {
    throw toArchiveError(error)
  }
}

async function unpackEntry(source: ZipSource, entry: ZipEntry): Promise<Uint8Array<ArrayBuffer>> {
  const { flags, method, size, offset, compressedSize, checksum } = entry
  if (flags & ZIP_ENCRYPTED || method === AES_ENCRYPTED) throw new ArchiveError('encrypted')
  // Checked on the size in the directory, before any of the entry's data is read.
  if (size > MAX_ARCHIVE_ENTRY_BYTES) throw new ArchiveError('file-too-large')
  if (method !== ZIP_STORED && method !== ZIP_DEFLATED) {
    throw new ArchiveError('bad-archive', `zip method ${method}`)
  }
  try {
    const header = await source.read(offset, offset + ZIP_LOCAL_SIZE)
    // The local header varies in length and may differ from the directory's record, so the start
    // of the data has to be worked out from the header itself.
    const start = offset + zipLocalHeaderSize(header)
    const data = await source.read(start, start + compressedSize)
    // This goes by the packed length, so a small entry that unpacks to a lot is still inflated in
    // one go.
    const unpack = data.length > UNPACK_AT_ONCE ? inflateInTurns : inflate
    const content = method === ZIP_STORED ? takeStored(data, size) : await unpack(data, size)
    // Some programs leave the checksum out.
    if (checksum && (await crc32InTurns(content)) !== checksum) {
      throw new Error('Zip data has another checksum')
    }
    return content
  } catch (error) {
    throw toArchiveError(error)
  }
}

function toArchiveError(cause: unknown): ArchiveError {
  // Keeps the code of errors thrown on purpose, such as 'encrypted' from inside the `try` of the
  // listing.
  if (cause instanceof ArchiveError) return cause
  // Zip64 is reported as too large; any other failure, a failed read included, becomes
  // 'bad-archive'.
  const isZip64 = cause instanceof SkinPackError && cause.code === 'zip64'
  const code = isZip64 ? 'too-large' : 'bad-archive'
  return new ArchiveError(code, errorMessage(cause), { cause })
}
