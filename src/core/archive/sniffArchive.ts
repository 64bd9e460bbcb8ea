import { readU16 } from '@/core/littleEndian'
import type { ArchiveKind } from './archiveName'

/** So many bytes from the start of a file are enough. */
export const ARCHIVE_SNIFF_BYTES = 64

export interface ArchiveSniff {
  kind: ArchiveKind | null
  /** One of several files over which the archive is spread. */
  volume: boolean
  /** Not even the names can be read without the password. */
  encryptedHeaders: boolean
}

const SEVEN_ZIP = [0x37, 0x7a, 0xbc, 0xaf, 0x27, 0x1c]
const RAR_5 = [0x52, 0x61, 0x72, 0x21, 0x1a, 0x07, 0x01, 0x00]
const RAR_4 = [0x52, 0x61, 0x72, 0x21, 0x1a, 0x07, 0x00]

/** Tells an archive by its first bytes. */
export function sniffArchive(bytes: Uint8Array): ArchiveSniff {
  const startsWith = (signature: readonly number[]) =>
    signature.every((byte, index) => bytes[index] === byte)
  const found = (kind: ArchiveKind | null, volume = false, encryptedHeaders = false) => ({
    kind,
    volume,
    encryptedHeaders,
  })

  if (startsWith([0x50, 0x4b, 7, 8])) return found('zip', true)
  if (startsWith([0x50, 0x4b, 3, 4]) || startsWith([0x50, 0x4b, 5, 6])) return found('zip')
  if (startsWith(SEVEN_ZIP)) return found('7z')
  if (startsWith(RAR_5)) return found('rar', ...readRar5Header(bytes))
  if (startsWith(RAR_4)) return found('rar', ...readRar4Header(bytes))
  return found(null)
}

type RarMarks = [volume: boolean, encryptedHeaders: boolean]

/** The main header's flags, if it is the first one. */
function readRar4Header(bytes: Uint8Array): RarMarks {
  const MAIN_HEADER = 115
  if (bytes.length < 12 || bytes[9] !== MAIN_HEADER) return [false, false]
  const flags = readU16(bytes, 10)
  return [(flags & 1) > 0, (flags & 128) > 0]
}

/** Behind the signature and a checksum stand numbers of seven bits a byte, low bits first. */
function readRar5Header(bytes: Uint8Array): RarMarks {
  const MAIN_HEADER = 1
  const ENCRYPTION_HEADER = 4
  const numbers = readNumbers(bytes.subarray(12))
  const next = () => numbers.next().value ?? 0

  next()
  const type = next()
  if (type !== MAIN_HEADER) return [false, type === ENCRYPTION_HEADER]
  const headerFlags = next()
  if (headerFlags & 1) next()
  if (headerFlags & 2) next()
  return [(next() & 1) > 0, false]
}

function* readNumbers(bytes: Uint8Array): Generator<number, void> {
  const MAX_LENGTH = 10
  let value = 0
  let length = 0
  for (const byte of bytes) {
    value += (byte & 127) * 2 ** (7 * length)
    length += 1
    if (length > MAX_LENGTH) return
    if (byte & 128) continue
    yield value
    value = 0
    length = 0
  }
}
