/** A larger picture is scaled down before it is recognised. */
export const MAX_IMAGE_SIDE = 1920

const EXTENSIONS: ReadonlyMap<string, string> = new Map([
  ['image/jpeg', 'jpg'],
  ['image/jpg', 'jpg'],
  ['image/webp', 'webp'],
  ['image/gif', 'gif'],
  ['image/bmp', 'bmp'],
])

type PasteChoice = { action: 'ignore' } | { action: 'recognize'; file: File }

/** Tells a picture that is meant for the board from whatever else is pasted into the page. */
export function classifyPasteEvent({
  target,
  clipboardData,
}: Pick<ClipboardEvent, 'target' | 'clipboardData'>): PasteChoice {
  const file = clipboardData && findImage(clipboardData)
  const kind = editableKind(target)
  if (!file || kind === 'contenteditable' || kind === 'select') return { action: 'ignore' }
  if (kind === 'text' && clipboardData.getData('text/plain').trim()) return { action: 'ignore' }
  return { action: 'recognize', file }
}

export function editableKind(element: unknown): 'contenteditable' | 'text' | 'select' | null {
  if (!(element instanceof HTMLElement)) return null
  if (element.isContentEditable) return 'contenteditable'
  if (element.matches('input, textarea')) return 'text'
  return element.matches('select') ? 'select' : null
}

export function needsPasteConfirm(source: string, boardHasMoves: boolean): boolean {
  return source === 'paste' && boardHasMoves
}

export function pastedImageName({ name = '', type }: { name?: string; type: string }): string {
  return name || `board.${EXTENSIONS.get(type.toLowerCase()) ?? 'png'}`
}

/** Whether a picture can be sent as it is. Its first 64 KB tell. */
export function isPreparedJpeg(head: Uint8Array): boolean {
  const size = readJpegSize(head)
  return size !== null && Math.max(size.width, size.height) <= MAX_IMAGE_SIDE
}

export function readJpegSize(bytes: Uint8Array): { width: number; height: number } | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (bytes.length < 4 || view.getUint16(0) !== 0xffd8) return null
  let at = 2
  while (at + 4 <= bytes.length) {
    if (bytes[at] !== 0xff) return null
    const marker = bytes[at + 1]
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

function findImage({ items, files }: DataTransfer): File | undefined {
  const isImage = ({ type }: { type: string }) => /^image\//i.test(type)
  const inItems = [...items]
    .filter((item) => item.kind === 'file' && isImage(item))
    .map((item) => item.getAsFile())
    .find((file) => file !== null)
  return inItems ?? [...files].find(isImage)
}
