export const GUID_SIZE = 16

/** A random GUID of version 4. Its first three groups are stored low byte first. */
export function randomGuidBytes(): Uint8Array {
  const bytes = crypto.getRandomValues(new Uint8Array(GUID_SIZE))
  bytes[7] = (bytes[7] & 0x0f) | 0x40
  bytes[8] = (bytes[8] & 0x3f) | 0x80
  return bytes
}

export function guidText(bytes: Uint8Array): string {
  const order = [3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15]
  const digits = order.map((at) => bytes[at].toString(16).padStart(2, '0')).join('')
  const groups = digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
  return `{${groups.toUpperCase()}}`
}
