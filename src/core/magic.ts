/** Whether a file's bytes hold an ASCII text at a place; a file that ends before it doesn't. */
export function hasMagic(bytes: Uint8Array, magic: string, at = 0): boolean {
  if (at + magic.length > bytes.length) return false
  for (let index = 0; index < magic.length; index++) {
    if (bytes[at + index] !== magic.charCodeAt(index)) return false
  }
  return true
}

export function writeMagic(bytes: Uint8Array, magic: string): void {
  for (let index = 0; index < magic.length; index++) bytes[index] = magic.charCodeAt(index)
}
