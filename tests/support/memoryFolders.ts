/*
 * Plays a device's folder access over a map of paths that the caller owns. Listing derives the
 * folders from those paths, while reading and writing share a count of writes per path, which
 * serves as the revision.
 */
import type { NativeFolderAccess, NativeFolderEntry } from '@/services/platform/adapter'

/** One open folder of a device, "root", in memory. Its files are known by their paths. */
export function memoryFolders(files: Map<string, Uint8Array>): NativeFolderAccess {
  const roots = [{ id: 'root', name: 'Games' }]
  const written = new Map<string, number>()
  const revisionOf = (path: string) => String(written.get(path) ?? 0)

  return {
    roots: async () => ({ items: [...roots] }),
    pick: async () => roots[0],
    forget: async () => void roots.pop(),
    async list({ path }) {
      // With the slash, "a" doesn't match "ab/c"; an empty path gets none, so it matches
      // everything.
      const start = path && `${path}/`
      const items = new Map<string, NativeFolderEntry>()
      for (const [file, { length: size }] of files) {
        if (!file.startsWith(start)) continue
        const [name, ...rest] = file.slice(start.length).split('/')
        const directory = rest.length > 0
        items.set(name, { name, path: start + name, directory, modified: 0, size })
      }
      return { items: [...items.values()] }
    },
    async read({ path }) {
      const bytes = files.get(path)
      if (!bytes) throw new Error(`no file ${path}`)
      return { bytes, revision: revisionOf(path) }
    },
    async write({ path, bytes, revision }) {
      // A path not written here yet stands at "0": writing with "0" gives "1", and a second write
      // with "0" conflicts.
      if (revision !== revisionOf(path)) throw Object.assign(new Error(), { code: 'CONFLICT' })
      files.set(path, bytes)
      written.set(path, Number(revision) + 1)
      return { revision: revisionOf(path) }
    },
  }
}
