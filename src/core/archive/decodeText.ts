import { decodeUnmarkedText } from './zipName'

/** A text file of any system. */
export function decodeText(bytes: Uint8Array): string {
  const encoding = markedEncoding(bytes)
  return encoding ? new TextDecoder(encoding).decode(bytes) : decodeUnmarkedText(bytes)
}

function markedEncoding([first, second, third, fourth]: Uint8Array): string | null {
  if (first === 0xff && second === 0xfe) return 'utf-16le'
  if (first === 0xfe && second === 0xff) return 'utf-16be'
  if (first === 0xef && second === 0xbb && third === 0xbf) return 'utf-8'
  // Some programs leave the mark out; Latin letters then have a zero behind each.
  return first && second === 0 && fourth === 0 ? 'utf-16le' : null
}
