const IS_UTF8 = 0x800

/** The name of a file in a zip archive: old programs wrote it in their system's own encoding. */
export function decodeZipName(bytes: Uint8Array, flags: number): string {
  if (flags & IS_UTF8) return new TextDecoder().decode(bytes)
  return decodeUnmarkedText(bytes)
}

/** Text that doesn't tell its encoding: UTF-8 where it is valid, else GBK, else a character a byte. */
export function decodeUnmarkedText(bytes: Uint8Array): string {
  for (const encoding of ['utf-8', 'gbk']) {
    try {
      return new TextDecoder(encoding, { fatal: true }).decode(bytes)
    } catch {
      // The next encoding may fit.
    }
  }
  return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
}
