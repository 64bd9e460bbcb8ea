/**
 * Sorts out what a paste means for the board. The picture is looked up in the clipboard first,
 * then the kind of element that has the paste decides whether that element keeps it. The other
 * helpers stand by themselves: one asks for a confirmation when moves are at stake, one names a
 * picture that has no name.
 */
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
  // A plain field can't hold a picture, so it gets the paste only when there is text for it.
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
  // A nameless image/jpeg becomes board.jpg; image/png isn't in the map and ends as board.png,
  // like an unknown type.
  return name || `board.${EXTENSIONS.get(type.toLowerCase()) ?? 'png'}`
}

function findImage({ items, files }: DataTransfer): File | undefined {
  const isImage = ({ type }: { type: string }) => /^image\//i.test(type)
  // An item may answer null for its file, so the first real one is taken before the plain file
  // list is tried.
  const inItems = [...items]
    .filter((item) => item.kind === 'file' && isImage(item))
    .map((item) => item.getAsFile())
    .find((file) => file !== null)
  return inItems ?? [...files].find(isImage)
}
