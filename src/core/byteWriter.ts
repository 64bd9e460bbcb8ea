/*
 * Each write first reserves room, then stores at `used`, then moves `used` on. Only `reserve`
 * replaces the buffer, which is usually longer than what was written.
 */
import { writeU32 } from './littleEndian'

/** Bytes that grow at their end. Every value is taken modulo 256. */
export class ByteWriter {
  private buffer: Uint8Array<ArrayBuffer>
  private used = 0

  constructor(start = new Uint8Array()) {
    this.buffer = new Uint8Array(Math.max(1024, start.length * 2))
    this.writeBytes(start)
  }

  get length(): number {
    return this.used
  }

  writeByte(value: number): void {
    // A typed array silently drops a store past its end, so room comes first.
    this.reserve(1)
    this.buffer[this.used] = value
    this.used += 1
  }

  writeU32(value: number): void {
    this.reserve(4)
    writeU32(this.buffer, this.used, value)
    this.used += 4
  }

  writeBytes(bytes: ArrayLike<number>): void {
    this.reserve(bytes.length)
    this.buffer.set(bytes, this.used)
    this.used += bytes.length
  }

  toBytes(): Uint8Array<ArrayBuffer> {
    // A copy without the spare room: later writes don't change it.
    return this.buffer.slice(0, this.used)
  }

  private reserve(count: number): void {
    const needed = this.used + count
    if (needed <= this.buffer.length) return
    // At least doubling keeps copies few: byte 1025 takes a buffer from 1024 to 2048.
    const larger = new Uint8Array(Math.max(needed, this.buffer.length * 2))
    larger.set(this.buffer.subarray(0, this.used))
    this.buffer = larger
  }
}
