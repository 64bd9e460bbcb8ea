import { readU32, writeU32 } from '@/core/littleEndian'
import { writeStr_CBR } from '@/core/kestrune/binary/cbr'

/** The file: this header, a directory of equal entries, then one payload of whole blocks an entry. */
export const HEADER_SIZE = 66_624
export const VERSION = 16
export const BOOK_ID = 20
export const CAPACITY = 60

export const ENTRY_SIZE = 276
export const BLOCK_SIZE = 4096

const MAX_FILE_SIZE = 0x7fffffff

/** In an entry's flags; an entry with neither the first nor the last is empty. */
export const IS_ATTACHMENT = 1
export const IS_CHANGED = 2
export const IS_GAME = 4

/** What other programs give a game that they write. */
export const NEW_GAME = 7

const entryField = { flags: 0, order: 4, blocks: 8, length: 12 }
export const gameEntry = { id: 20, idSize: 80, title: 100, titleSize: 128 }
export const attachmentEntry = { name: 20, nameSize: 256 }

/** A directory entry with its payload; the blocks may reach beyond the payload's end. */
export interface CblSlot {
  entry: Uint8Array
  payload: Uint8Array
}

export function readEntry(bytes: Uint8Array) {
  return {
    flags: readU32(bytes, entryField.flags),
    order: readU32(bytes, entryField.order),
    blocks: readU32(bytes, entryField.blocks),
    length: readU32(bytes, entryField.length),
  }
}

/** A copy of an entry that describes another payload. */
export function changeEntry(
  bytes: Uint8Array,
  { flags, order, payload }: { flags: number; order: number; payload: Uint8Array },
): Uint8Array {
  const changed = bytes.slice()
  writeU32(changed, entryField.flags, flags)
  writeU32(changed, entryField.order, order)
  writeU32(changed, entryField.blocks, Math.ceil(payload.length / BLOCK_SIZE))
  writeU32(changed, entryField.length, payload.length)
  return changed
}

/** A zero unit always ends the text, and a surrogate pair stays whole. */
export function writeUtf16Field(bytes: Uint8Array, offset: number, width: number, text: string) {
  bytes.fill(0, offset, offset + width)
  writeStr_CBR(bytes, text.split('\0', 1)[0], offset, width - 2)
}

export function assembleCblV3(
  header: Uint8Array,
  slots: readonly CblSlot[],
): Uint8Array<ArrayBuffer> {
  const directorySize = readU32(header, CAPACITY) * ENTRY_SIZE
  const blocks = slots.reduce((sum, slot) => sum + readEntry(slot.entry).blocks, 0)
  const size = HEADER_SIZE + directorySize + blocks * BLOCK_SIZE
  if (size > MAX_FILE_SIZE) throw new Error('CBL exceeds 2 GB')

  const file = new Uint8Array(size)
  file.set(header)
  let at = HEADER_SIZE + directorySize
  for (const [index, { entry, payload }] of slots.entries()) {
    file.set(entry, HEADER_SIZE + index * ENTRY_SIZE)
    file.set(payload, at)
    at += readEntry(entry).blocks * BLOCK_SIZE
  }
  return file
}
