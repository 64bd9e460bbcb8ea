import { ByteWriter } from '@/core/byteWriter'
import { crc32 } from '@/core/crc32'
import { encodingOf, SURE_UTF8 } from '@/core/decodeText'
import { readU16, readU32 } from '@/core/littleEndian'
import { inflate } from './inflate'
import { SkinPackError } from './skinPackError'

/** One file of an archive, as the archive's directory lists it. */
export interface ZipEntry {
  name: string
  flags: number
  method: number
  /** Of the unpacked data. */
  checksum: number
  compressedSize: number
  /** Unpacked. */
  size: number
  /** Where the local header begins, in front of the file's data. */
  offset: number
  directory: boolean
}

export interface ZipEndRecord {
  count: number
  cdOffset: number
  cdSize: number
}

const END_SIGNATURE = 0x06054b50
const CENTRAL_SIGNATURE = 0x02014b50
const LOCAL_SIGNATURE = 0x04034b50
const END_SIZE = 22
const CENTRAL_SIZE = 46

export const ZIP_LOCAL_SIZE = 30

/** The end record and the longest comment behind it. */
export const ZIP_TAIL_SIZE = END_SIZE + 0xffff

/** Unpacked, for files that are read from an archive in memory. */
export const ZIP_ENTRY_MAX = 64 * 1024 * 1024

export const ZIP_ENCRYPTED = 1
/** The name is UTF-8; old programs write it in their system's own encoding. */
const ZIP_UTF8_NAME = 0x800
/** The mark of a field that repeats the name: its version, a checksum, the name. */
const UNICODE_NAME = 0x7075
const LINE_END = 0x0a
export const ZIP_STORED = 0
export const ZIP_DEFLATED = 8

/** Where the end record begins; -1 when there is none. */
function findZipEnd(bytes: Uint8Array): number {
  let at = bytes.length - END_SIZE
  while (at >= 0 && readU32(bytes, at) !== END_SIGNATURE) at -= 1
  return Math.max(at, -1)
}

export const hasZipEnd = (tail: Uint8Array): boolean => findZipEnd(tail) >= 0

export const startsLikeZip = (head: Uint8Array): boolean =>
  head.length >= ZIP_LOCAL_SIZE && readU32(head, 0) === LOCAL_SIGNATURE

export function findZipEndRecord(bytes: Uint8Array): ZipEndRecord {
  const at = findZipEnd(bytes)
  if (at < 0) throw new SkinPackError('not-zip', '不是 zip 压缩包')
  const count = readU16(bytes, at + 10)
  const cdSize = readU32(bytes, at + 12)
  const cdOffset = readU32(bytes, at + 16)
  if (count === 0xffff || cdSize === 0xffffffff || cdOffset === 0xffffffff) {
    throw new SkinPackError('zip64', '不支持 ZIP64 压缩包')
  }
  return { count, cdOffset, cdSize }
}

export function readZipCentralDirectory(bytes: Uint8Array, count: number): ZipEntry[] {
  const names: EntryName[] = []
  const entries: Omit<ZipEntry, 'name' | 'directory'>[] = []
  for (let at = 0; entries.length < count;) {
    if (at + CENTRAL_SIZE > bytes.length || readU32(bytes, at) !== CENTRAL_SIGNATURE) {
      throw new SkinPackError('bad-zip', '压缩包目录损坏')
    }
    const flags = readU16(bytes, at + 8)
    const nameEnd = at + CENTRAL_SIZE + readU16(bytes, at + 28)
    const extraEnd = nameEnd + readU16(bytes, at + 30)
    names.push({
      bytes: bytes.subarray(at + CENTRAL_SIZE, nameEnd),
      isUtf8: Boolean(flags & ZIP_UTF8_NAME),
      extra: bytes.subarray(nameEnd, extraEnd),
    })
    entries.push({
      flags,
      method: readU16(bytes, at + 10),
      checksum: readU32(bytes, at + 16),
      compressedSize: readU32(bytes, at + 20),
      size: readU32(bytes, at + 24),
      offset: readU32(bytes, at + 42),
    })
    at = extraEnd + readU16(bytes, at + 32)
  }
  return decodeNames(names).map((name, index) => ({
    ...entries[index],
    name,
    directory: name.endsWith('/'),
  }))
}

/** How many bytes stand in front of a file's data, from the beginning of its local header. */
export function zipLocalHeaderSize(bytes: Uint8Array): number {
  if (bytes.length < ZIP_LOCAL_SIZE || readU32(bytes, 0) !== LOCAL_SIGNATURE) {
    throw new SkinPackError('bad-zip', '压缩包条目损坏')
  }
  return ZIP_LOCAL_SIZE + readU16(bytes, 26) + readU16(bytes, 28)
}

export function inflateZipEntry(
  data: Uint8Array<ArrayBuffer>,
  { flags, method, size }: ZipEntry,
): Uint8Array<ArrayBuffer> {
  if (flags & ZIP_ENCRYPTED) throw new SkinPackError('encrypted', '压缩包有密码')
  if (size > ZIP_ENTRY_MAX) throw new SkinPackError('too-large', '文件太大')
  if (method !== ZIP_STORED && method !== ZIP_DEFLATED) {
    throw new SkinPackError('zip-method', '不支持的压缩方式')
  }
  try {
    return method === ZIP_STORED ? takeStored(data, size) : inflate(data, size)
  } catch (cause) {
    throw new SkinPackError('bad-zip', '压缩包条目损坏', { cause })
  }
}

export function takeStored(data: Uint8Array<ArrayBuffer>, size: number): Uint8Array<ArrayBuffer> {
  if (data.length < size) throw new Error('Stored data is shorter than its size')
  return data.subarray(0, size)
}

/** Lists an archive that is in memory. */
export function listZipEntries(bytes: Uint8Array): ZipEntry[] {
  const { count, cdOffset, cdSize } = findZipEndRecord(bytes.subarray(-ZIP_TAIL_SIZE))
  return readZipCentralDirectory(bytes.subarray(cdOffset, cdOffset + cdSize), count)
}

export function readZipEntry(
  bytes: Uint8Array<ArrayBuffer>,
  entry: ZipEntry,
): Uint8Array<ArrayBuffer> {
  const header = bytes.subarray(entry.offset, entry.offset + ZIP_LOCAL_SIZE)
  const start = entry.offset + zipLocalHeaderSize(header)
  return inflateZipEntry(bytes.subarray(start, start + entry.compressedSize), entry)
}

/** Whether the archive goes on in other files: its end record, in these last bytes, names another disk. */
export function zipHasSplitMarker(tail: Uint8Array): boolean {
  const at = findZipEnd(tail)
  return at >= 0 && (readU16(tail, at + 4) !== 0 || readU16(tail, at + 6) !== 0)
}

export function hasEncryptedEntry(entries: readonly ZipEntry[]): boolean {
  return entries.some(({ flags }) => flags & ZIP_ENCRYPTED)
}

interface EntryName {
  bytes: Uint8Array
  isUtf8: boolean
  /** Fields that a program may have added, each with its own mark and length. */
  extra: Uint8Array
}

/** A short name may fit two encodings, and then has the one that the others share. */
function decodeNames(names: readonly EntryName[]): string[] {
  const untold = new ByteWriter()
  for (const { bytes } of names.filter(({ isUtf8 }) => !isUtf8)) {
    untold.writeBytes(bytes)
    untold.writeByte(LINE_END)
  }
  const shared = encodingOf(untold.toBytes())
  return names.map(({ bytes, isUtf8, extra }) => {
    const repeated = findUnicodeName(extra, bytes)
    const asUtf8 = new TextDecoder().decode(repeated ?? bytes)
    const isTold = isUtf8 || repeated !== null || SURE_UTF8.test(asUtf8)
    const encoding = shared === 'utf-8' && asUtf8.includes('\ufffd') ? 'gbk' : shared
    const name = isTold ? asUtf8 : new TextDecoder(encoding).decode(bytes)
    return name.replaceAll('\\', '/')
  })
}

/** Some programs repeat a name in UTF-8, with the checksum of the first: another program may have changed that since. */
function findUnicodeName(extra: Uint8Array, name: Uint8Array): Uint8Array | null {
  for (let at = 0; at + 4 <= extra.length;) {
    const end = at + 4 + readU16(extra, at + 2)
    const isName = readU16(extra, at) === UNICODE_NAME && end <= extra.length
    if (isName && readU32(extra, at + 5) === crc32(name)) return extra.subarray(at + 9, end)
    at = end
  }
  return null
}
