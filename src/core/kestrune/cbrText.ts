import { readU16 } from '@/core/littleEndian'
import { unitsToText } from './codeUnits'

/** Reads UTF-16 up to a zero unit or so many bytes. */
export function readStr_CBR(bytes: Uint8Array, offset: number, maxBytes: number): string {
  const field = bytes.subarray(offset, offset + maxBytes)
  const units = new Uint16Array(field.length >> 1)
  let count = 0
  for (; count < units.length; count++) {
    units[count] = readU16(field, 2 * count)
    if (units[count] === 0) break
  }
  return unitsToText(units.subarray(0, count))
}

/** Writes UTF-16 without a closing zero unit; 0 bytes mean no limit. A surrogate pair stays whole. */
export function writeStr_CBR(
  bytes: Uint8Array,
  text: string,
  offset: number,
  maxBytes = 0,
): Uint8Array {
  const fitting = maxBytes > 0 ? text.slice(0, maxBytes >> 1) : text
  const isCut = fitting.length < text.length
  const whole = isCut ? fitting.replace(/[\ud800-\udbff]$/, '') : fitting
  for (let index = 0; index < whole.length; index++) {
    const unit = whole.charCodeAt(index)
    bytes[offset + 2 * index] = unit & 255
    bytes[offset + 2 * index + 1] = unit >> 8
  }
  return bytes
}
