/** A larger picture is scaled down before it is recognised. */
export const MAX_IMAGE_SIDE = 1920

/** Whether a picture can be sent as it is. Its first 64 KB tell. */
export function isPreparedJpeg(head: Uint8Array): boolean {
  const size = readJpegSize(head)
  return size !== null && Math.max(size.width, size.height) <= MAX_IMAGE_SIDE
}

/** What a JPEG says of itself, before it is unpacked; it stands in the first 64 KB. */
export function readJpegSize(bytes: Uint8Array): { width: number; height: number } | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (bytes.length < 4 || view.getUint16(0) !== 0xffd8) return null
  let at = 2
  while (at + 4 <= bytes.length) {
    const marker = bytes[at + 1]
    // A zero marks nothing. A decoder goes on right behind it, and may find another size there.
    if (bytes[at] !== 0xff || marker === 0) return null
    if (marker === 0xff) {
      at += 1
    } else if (hasNoLength(marker)) {
      at += 2
    } else if (marker === 0xd9 || marker === 0xda) {
      return null
    } else if (isFrameHeader(marker)) {
      if (at + 9 > bytes.length) return null
      const size = { height: view.getUint16(at + 5), width: view.getUint16(at + 7) }
      return size.width && size.height ? size : null
    } else {
      const length = view.getUint16(at + 2)
      if (length < 2) return null
      at += 2 + length
    }
  }
  return null
}

const hasNoLength = (marker: number) =>
  marker === 0x01 || marker === 0xd8 || (marker >= 0xd0 && marker <= 0xd7)

/** Among the frame headers stand three markers for other tables. */
const isFrameHeader = (marker: number) =>
  marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
