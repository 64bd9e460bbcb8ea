import { decodeText } from '@/core/decodeText'

const ID_CHARACTERS = 'abcdefghijklmnopqrstuvwxyz0123456789'

const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** The current local time, such as "2026-02-03 09:05:00". */
function getTimeStr(): string {
  const now = new Date()
  const date = [now.getFullYear(), twoDigits(now.getMonth() + 1), twoDigits(now.getDate())]
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits)
  return `${date.join('-')} ${time.join(':')}`
}

async function readBinary(file: Blob): Promise<{ content: ArrayBuffer; type: 'binary' }> {
  return { content: await file.arrayBuffer(), type: 'binary' }
}

/** Reads text files of any system. */
async function readTextFile(file: Blob): Promise<string> {
  try {
    return decodeText(new Uint8Array(await file.arrayBuffer()))
  } catch (error) {
    console.error(`File could not be read: ${error instanceof DOMException ? error.code : error}`)
    throw error
  }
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
