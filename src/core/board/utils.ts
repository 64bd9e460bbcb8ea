const ID_CHARACTERS = 'abcdefghijklmnopqrstuvwxyz0123456789'

const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** The current local time, such as "2026-02-03 09:05:00". */
function getTimeStr(): string {
  const now = new Date()
  const date = [now.getFullYear(), twoDigits(now.getMonth() + 1), twoDigits(now.getDate())]
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits)
  return `${date.join('-')} ${time.join(':')}`
}

const isBetween = (byte: number | undefined, low: number, high: number): boolean =>
  byte !== undefined && byte >= low && byte <= high

/** The range of a sequence's second byte, narrowed so that overlong forms and surrogates fail. */
function secondByteRange(lead: number): [low: number, high: number] {
  if (lead === 0xe0) return [0xa0, 0xbf]
  if (lead === 0xed) return [0x80, 0x9f]
  if (lead === 0xf0) return [0x90, 0xbf]
  if (lead === 0xf4) return [0x80, 0x8f]
  return [0x80, 0xbf]
}

/** Length of the UTF-8 sequence that a byte begins; 0 when none may begin with it. */
function sequenceLength(lead: number): number {
  const isText = isBetween(lead, 0x20, 0x7e) || lead === 9 || lead === 10 || lead === 13
  if (isText) return 1
  if (isBetween(lead, 0xc2, 0xdf)) return 2
  if (isBetween(lead, 0xe0, 0xef)) return 3
  if (isBetween(lead, 0xf0, 0xf4)) return 4
  return 0
}

/** Strict test for UTF-8 text: one control byte or one broken sequence makes the answer false. */
export function looksLikeUtf8(bytes: Uint8Array): boolean {
  let position = 0
  while (position < bytes.length) {
    const lead = bytes[position]
    const length = sequenceLength(lead)
    if (length === 0) return false
    if (length > 1 && !isBetween(bytes[position + 1], ...secondByteRange(lead))) return false
    for (let next = 2; next < length; next++) {
      if (!isBetween(bytes[position + next], 0x80, 0xbf)) return false
    }
    position += length
  }
  return true
}

async function readBinary(file: Blob): Promise<{ content: ArrayBuffer; type: 'binary' }> {
  return { content: await file.arrayBuffer(), type: 'binary' }
}

/** Reads UTF-8 and GBK text files alike: records from older programs come in GBK. */
async function readTextFile(file: Blob): Promise<string> {
  let bytes: Uint8Array
  try {
    bytes = new Uint8Array(await file.arrayBuffer())
  } catch (error) {
    console.error(`File could not be read: ${error instanceof DOMException ? error.code : error}`)
    throw error
  }
  // Old programs end a file with a control byte, which says nothing about the characters before it.
  const characters = bytes.filter((byte) => byte >= 0x20 && byte !== 0x7f)
  const encoding = looksLikeUtf8(characters) ? 'utf-8' : 'gb2312'
  console.log(`Detected encoding: ${encoding}`)
  return new TextDecoder(encoding).decode(bytes)
}

/** Unique enough for the nodes of a tree; nothing secret may depend on it. */
function getRandomId(length: number): string {
  let id = ''
  while (id.length < length) {
    id += ID_CHARACTERS.charAt(Math.floor(Math.random() * ID_CHARACTERS.length))
  }
  return id
}

export const Utils = {
  name: 'Utils',
  getTimeStr,
  readBinary,
  readTextFile,
  getRandomId,
} as const
