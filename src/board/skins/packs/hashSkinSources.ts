const FNV_START = 2_166_136_261
const FNV_FACTOR = 16_777_619

/** Tells sources that were imported before. */
export async function hashSkinSources(
  sources: readonly Uint8Array<ArrayBuffer>[],
): Promise<string> {
  const bytes = new Uint8Array(await new Blob([...sources]).arrayBuffer())
  try {
    return toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)))
  } catch {
    // Pages that didn't come over a safe connection have no digest.
    return `fnv${simpleHash(bytes, FNV_START, FNV_FACTOR)}${simpleHash(bytes, FNV_FACTOR, FNV_START)}`
  }
}

function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

function simpleHash(bytes: Uint8Array, start: number, factor: number): string {
  const hash = bytes.reduce((value, byte) => Math.imul(value ^ byte, factor), start)
  return (hash >>> 0).toString(16).padStart(8, '0')
}
