/** Paths inside archives and folders, with "/" between their parts. */

const imageExtensions: ReadonlySet<string> = new Set(
  'png apng jpg jpeg jfif webp bmp dib gif avif svg'.split(' '),
)

export function baseName(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1)
}

export function dirName(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf('/')))
}

/** The name without its last extension, in lower case. */
export function fileStem(path: string): string {
  const name = baseName(path).toLowerCase()
  const dot = name.lastIndexOf('.')
  return dot < 0 ? name : name.slice(0, dot)
}

/** Letters and digits behind the last dot, in lower case. */
export function fileExtension(path: string): string {
  return /\.([a-z\d]+)$/.exec(path.toLowerCase())?.[1] ?? ''
}

/** Files that systems put beside the user's own, and folders. */
export function isJunkPath(path: string): boolean {
  const name = baseName(path)
  const isSystemFile = /^(?:\._.*|\.ds_store|thumbs\.db)$/i.test(name)
  return name === '' || isSystemFile || path.split('/').includes('__MACOSX')
}

export function isImagePath(path: string): boolean {
  return imageExtensions.has(fileExtension(path))
}

/** The files of each folder, without junk. Folders stand in the order of their character codes. */
export function groupFilesByDir<Entry extends { path: string }>(
  entries: readonly Entry[],
): { dir: string; files: Entry[] }[] {
  const folders = new Map<string, Entry[]>()
  for (const entry of entries) {
    if (isJunkPath(entry.path)) continue
    const dir = dirName(entry.path)
    const files = folders.get(dir)
    if (files) files.push(entry)
    else folders.set(dir, [entry])
  }
  return Array.from(folders, ([dir, files]) => ({ dir, files })).toSorted((a, b) =>
    a.dir < b.dir ? -1 : 1,
  )
}
