/*
 * Reads and writes the basic fields of version 2 data: numbers, GBK texts with a length in front,
 * and times of fixed width. The reader records each text by field name together with its raw
 * bytes. Given that record, the writer copies the raw bytes wherever the value is still the same,
 * so padding and broken characters survive a rewrite. Field names must therefore agree between
 * reading and writing, and be unique within one book or game.
 */
import { ByteWriter } from '@/core/byteWriter'
import { GBK2UTF8, iconv2GBK, readGbkText } from '@/core/kestrune/binary/gbk'
import { readU32 } from '@/core/littleEndian'

const TIME_SIZE = 19
const SPACE = 0x20

interface StoredText {
  value: string
  bytes: Uint8Array
}

/** The texts of a book or game under their fields' names, with the bytes that held them. */
export type StoredTexts = ReadonlyMap<string, StoredText>

export class CblV2Reader {
  private readonly storedTexts = new Map<string, StoredText>()
  private at = 0

  constructor(private readonly bytes: Uint8Array) {}

  get texts(): StoredTexts {
    return this.storedTexts
  }

  /**
   * Returns a view, not a copy, so the result shares memory with the input. All other reads go
   * through here and get their bounds check from it.
   */
  take(count: number): Uint8Array {
    const start = this.at
    this.at += count
    if (this.at > this.bytes.length) throw new Error('Truncated CBL v2 data')
    return this.bytes.subarray(start, this.at)
  }

  takeRest(): Uint8Array {
    return this.take(this.bytes.length - this.at)
  }

  readByte(): number {
    return this.take(1)[0]
  }

  readU32(): number {
    return readU32(this.take(4), 0)
  }

  readText(name: string): string {
    // Taken before the length is read, so the stored bytes include the length and can be copied
    // back whole.
    const start = this.at
    const value = readGbkText(this.take(this.readU32()))
    this.storedTexts.set(name, { value, bytes: this.bytes.subarray(start, this.at) })
    return value
  }

  readTime(name: string): string {
    const bytes = this.take(TIME_SIZE)
    // The value loses its padding, while the stored bytes keep all 19.
    const value = readGbkText(bytes).trimEnd()
    this.storedTexts.set(name, { value, bytes })
    return value
  }
}

/** Writes fields one after another. A text that hasn't changed keeps the bytes that it had. */
export class CblV2FieldWriter {
  private readonly out = new ByteWriter()

  constructor(private readonly stored?: StoredTexts) {}

  writeByte(value: number): void {
    this.out.writeByte(value)
  }

  writeU32(value: number): void {
    if (!Number.isInteger(value) || value < 0 || value > 0xffffffff) {
      throw new Error('Invalid CBL v2 integer')
    }
    this.out.writeU32(value)
  }

  writeBytes(bytes: Uint8Array): void {
    this.out.writeBytes(bytes)
  }

  writeText(name: string, value = ''): void {
    if (this.copyStored(name, value)) return
    const bytes = strictGbk(value)
    this.out.writeU32(bytes.length)
    this.out.writeBytes(bytes)
  }

  writeTime(name: string, value = ''): void {
    if (this.copyStored(name, value)) return
    const bytes = strictGbk(value)
    if (bytes.length > TIME_SIZE) throw new Error('CBL v2 timestamp exceeds 19 bytes')
    const field = new Uint8Array(TIME_SIZE).fill(SPACE)
    field.set(bytes)
    this.out.writeBytes(field)
  }

  toBytes(): Uint8Array<ArrayBuffer> {
    return this.out.toBytes()
  }

  private copyStored(name: string, value: string): boolean {
    const stored = this.stored?.get(name)
    // A field without a stored text gives undefined here, which differs from any string, so it is
    // encoded anew.
    if (stored?.value !== value) return false
    this.out.writeBytes(stored.bytes)
    return true
  }
}

/** Books keep each comment on one line. */
export function splitLines(text: string): string {
  return text.replaceAll('||', '\r\n')
}

/**
 * A comment that itself contains `||` will come back with a line break there.
 */
export function joinLines(text: string): string {
  return text.replace(/\r\n|\r|\n/g, '||')
}

export function strictGbk(text: string): Uint8Array {
  const bytes = iconv2GBK(text)
  // Converting back shows whether a character was lost or replaced.
  if (GBK2UTF8(bytes) !== text) throw new Error('CBL v2 text is not representable in GBK')
  return bytes
}
