/*
 * Gives unpacked content a MIME type chosen by its file name alone; the bytes are never looked at.
 */
import { fileExtension } from './paths'

const types = new Map([
  ['png', 'image/png'],
  ['apng', 'image/apng'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['jfif', 'image/jpeg'],
  ['webp', 'image/webp'],
  ['bmp', 'image/bmp'],
  ['dib', 'image/bmp'],
  ['gif', 'image/gif'],
  ['avif', 'image/avif'],
  ['svg', 'image/svg+xml'],
  ['zip', 'application/zip'],
  ['txt', 'text/plain'],
  ['pgn', 'application/x-chess-pgn'],
  ['json', 'application/json'],
])

/** A file's content under the type that its name tells. */
export function typedBlob(content: Blob | Uint8Array<ArrayBuffer>, name: string): Blob {
  // `fileExtension` returns lower case, so `A.PNG` finds `png`; a name without a listed extension
  // gets the general binary type.
  return new Blob([content], { type: types.get(fileExtension(name)) ?? 'application/octet-stream' })
}
