const OFFSET_BASIS = 2_166_136_261
const PRIME = 16_777_619

/** 32-bit FNV-1a over the text's UTF-16 units, low byte first, as 8 hexadecimal digits. */
export function fnv1aHex(text: string): string {
  let hash = OFFSET_BASIS
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    hash = Math.imul(hash ^ (unit & 0xff), PRIME)
    hash = Math.imul(hash ^ (unit >>> 8), PRIME)
  }
  return (hash >>> 0).toString(16).padStart(8, '0')
}
